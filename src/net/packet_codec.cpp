/*
 * Converts between packets and the encrypted byte stream. Encoding lays out header, data and pad,
 * computes the CRC over the plain bytes and encrypts last; decoding decrypts whole blocks, then
 * cuts off each packet that is complete and checks it. Both directions depend on cipher state, so
 * pieces must be handled in stream order. Incomplete input is kept between calls.
 */
#include "net/packet_codec.h"

#include <cstring>

#include "base/cipher.h"

namespace net {
namespace {

// Goes through unsigned bytes, since a negative char would spill ones into the upper bits.
uint32_t read32(const char* p) {
  const auto* b = reinterpret_cast<const unsigned char*>(p);
  return uint32_t{b[0]} << 24 | uint32_t{b[1]} << 16 | uint32_t{b[2]} << 8 | b[3];
}
void write32(char* p, uint32_t v) {
  for (int i = 0; i < 4; ++i) p[i] = static_cast<char>(v >> (24 - 8 * i));
}

constexpr int kCovered = 8;  // magic and CRC stand before what the CRC covers

}  // namespace

// Reads 24 bytes unchecked, which the caller must have; sound judges the values.
PacketHeader PacketHeader::read(const char* bytes) {
  const auto number = [bytes](int i) { return static_cast<int32_t>(read32(bytes + 4 * i)); };
  return {read32(bytes), read32(bytes + 4), number(2), number(3), number(4), number(5)};
}

void PacketHeader::write(char* bytes) const {
  const uint32_t fields[] = {magic,
                             crc,
                             static_cast<uint32_t>(protocol),
                             static_cast<uint32_t>(dataLength),
                             static_cast<uint32_t>(padLength),
                             static_cast<uint32_t>(bodyLength)};
  for (int i = 0; i < 6; ++i) write32(bytes + 4 * i, fields[i]);
}

// The ranges are tested first so that the sums below cannot overflow. A single packet with 20
// bytes of data, pad 4 and body 24 passes, as 24 + 24 = 48 ends on a block. A bundle skips the
// last comparison, because its dataLength is the inflated size.
bool PacketHeader::sound(int maxLength) const {
  for (const int32_t length : {dataLength, bodyLength}) {
    if (length < 0 || length > maxLength) return false;
  }
  if (padLength < 0 || padLength > 15 || padLength > bodyLength || (kSize + bodyLength) % 16 != 0) return false;
  return magic == kBundle || (magic == kSingle && dataLength + padLength == bodyLength);
}

PacketHeader finishPacket(char* packet, int protocol, int dataLength) {
  const int pad = padFor(dataLength);
  PacketHeader header{PacketHeader::kSingle, 0, protocol, dataLength, pad, dataLength + pad};
  // The four numbers must be in place before the CRC, which covers them. The CRC field lies
  // outside that range, so it can be filled in afterwards.
  header.write(packet);
  header.crc =
      base::crc32({packet + kCovered, static_cast<size_t>(PacketHeader::kSize - kCovered + header.bodyLength)});
  write32(packet + 4, header.crc);
  return header;
}

std::string PacketCodec::encode(int protocol, std::string_view data) {
  const int length = static_cast<int>(data.size());
  std::string packet;
  packet.reserve(PacketHeader::kSize + data.size() + 15);
  packet.append(PacketHeader::kSize, '\0').append(data).append(padFor(length), '\0');
  finishPacket(packet.data(), protocol, length);
  // An empty string reports that encryption failed.
  if (!cipher_.encrypt(packet.data(), packet.data(), static_cast<int>(packet.size()))) packet.clear();
  return packet;
}

bool PacketCodec::decode(std::string_view received, std::vector<Packet>& out) {
  // A failure is final: later calls return false without touching the cipher or the pending bytes.
  sound_ = sound_ && decrypt(received) && split(out);
  return sound_;
}

bool PacketCodec::decrypt(std::string_view received) {
  pending_.append(received);
  const size_t blocks = (pending_.size() - open_) / 16 * 16;
  // Taken after the append, which may move the string's storage.
  char* fresh = pending_.data() + open_;
  open_ += blocks;
  return blocks == 0 || cipher_.decrypt(fresh, fresh, static_cast<int>(blocks));
}

bool PacketCodec::split(std::vector<Packet>& out) {
  size_t at = 0;
  while (open_ - at >= PacketHeader::kSize) {
    const char* packet = pending_.data() + at;
    const PacketHeader header = PacketHeader::read(packet);
    // Bundles are refused here, even well-formed ones.
    if (header.magic != PacketHeader::kSingle || !header.sound(kMaxBody)) return false;
    const size_t size = PacketHeader::kSize + static_cast<size_t>(header.bodyLength);
    if (open_ - at < size) break;
    if (base::crc32({packet + kCovered, size - kCovered}) != header.crc) return false;
    // Copies the data without its pad, so the packet outlives the erase below.
    out.push_back({header.protocol, {packet + PacketHeader::kSize, static_cast<size_t>(header.dataLength)}});
    at += size;
  }
  // Removes the finished packets in one go; open_ shrinks by the same amount to keep marking the
  // end of the decrypted part.
  pending_.erase(0, at);
  open_ -= at;
  return true;
}

}  // namespace net
