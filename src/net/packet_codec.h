#pragma once

// The packets of the game socket, the same in both directions: 24 bytes of header, data, zeros up to a multiple of 16,
// and all of it encrypted. `PacketCodec` is one end of a link by itself; the server keeps one per connection.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "net/socket_cipher.h"

namespace net {

// Every field big-endian. The CRC covers the four numbers behind it and the body.
struct PacketHeader {
  static constexpr int kSize = 24;
  static constexpr uint32_t kSingle = 0x5990, kBundle = 0x5991;

  uint32_t magic = kSingle, crc = 0;
  int32_t protocol = 0;
  int32_t dataLength = 0;  // of a bundle: its size once inflated
  int32_t padLength = 0;
  int32_t bodyLength = 0;  // data and pad

  static PacketHeader read(const char* bytes);
  void write(char* bytes) const;
  // Known magic, lengths that agree and end on a cipher block, none above `maxLength`.
  bool sound(int maxLength) const;
};

constexpr int padFor(int dataLength) {
  return (16 - (PacketHeader::kSize + dataLength) % 16) % 16;
}
// Fills in the header of a packet whose data and zero pad already stand behind it.
PacketHeader finishPacket(char* packet, int protocol, int dataLength);

struct Packet {
  int protocol = 0;
  std::string data{};
};

class PacketCodec {
 public:
  static constexpr int kMaxBody = 4 << 20;

  PacketCodec(std::string_view key, std::string_view iv) : cipher_(key, iv) {}

  // The bytes to send. Packets must leave in the order in which they were encoded.
  std::string encode(int protocol, std::string_view data);
  // Takes any piece of the received stream and appends the packets that it completes. False: the peer does not keep to
  // the format, close the link (packets before the fault are still in `out`).
  bool decode(std::string_view received, std::vector<Packet>& out);

 private:
  bool decrypt(std::string_view received);
  bool split(std::vector<Packet>& out);

  SocketCipher cipher_;
  std::string pending_;  // received; the first `open_` bytes are decrypted
  size_t open_ = 0;
  bool sound_ = true;
};

}  // namespace net
