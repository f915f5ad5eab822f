// A peer that knows the keys and sends what it likes, in pieces of any size: to the client and to the server.
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <stdexcept>

#include "base/cipher.h"
#include "net/net_crypto.h"
#include "net/net_response.h"
#include "tests/net/keys.h"

namespace {

using net::PacketHeader;

// Right CRCs, which no fuzzer finds by itself.
void sign(std::string& stream) {
  for (size_t at = 0; at + PacketHeader::kSize <= stream.size();) {
    PacketHeader header = PacketHeader::read(stream.data() + at);
    if (!header.sound(net::PacketCodec::kMaxBody)) return;
    const size_t size = PacketHeader::kSize + static_cast<size_t>(header.bodyLength);
    if (size > stream.size() - at) return;
    header.crc = base::crc32({stream.data() + at + 8, size - 8});
    header.write(stream.data() + at);
    at += size;
  }
}

void read(NetResponse& answer) {
  try {
    std::string text;
    answer.getString(text, 60);
    answer.getULongLong();
    answer.getRawByte(answer.getInt());
  } catch (const std::logic_error&) {
  }
}

void client(std::string_view bytes, size_t piece) {
  NetCrypto::getInstance()->resetAesKey();
  NetResponse answer;
  while (!bytes.empty()) {
    const size_t n = std::min({piece, static_cast<size_t>(answer.getRemainingSize()), bytes.size()});
    if (!answer.putBytes(bytes.data(), static_cast<int>(n))) return;
    bytes.remove_prefix(n);
    if (!answer.isComplete()) continue;
    if (!answer.isCompress()) read(answer);
    while (answer.hasNextPacket()) read(answer);
    answer.clear();
  }
}

void server(std::string_view bytes, size_t piece) {
  net::PacketCodec codec = serverCodec();
  std::vector<net::Packet> got;
  for (; !bytes.empty(); bytes.remove_prefix(std::min(piece, bytes.size()))) {
    if (!codec.decode(bytes.substr(0, piece), got)) break;
  }
  // What was accepted is a packet that we could have sent.
  net::PacketCodec out = serverCodec(), back = serverCodec();
  for (const net::Packet& p : got) {
    std::vector<net::Packet> again;
    if (!back.decode(out.encode(p.protocol, p.data), again) || again.size() != 1 || again[0].data != p.data)
      std::abort();
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const Config& config = settings();
  if (size < 17) return 0;
  const size_t piece = data[0] + size_t{1};
  std::string stream(reinterpret_cast<const char*>(data + 1), (size - 1) / 16 * 16);
  sign(stream);
  net::SocketCipher cipher(config.socket.key, config.socket.iv);
  cipher.encrypt(stream.data(), stream.data(), static_cast<int>(stream.size()));
  client(stream, piece);
  server(stream, piece);
  return 0;
}
