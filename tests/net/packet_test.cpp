// The wire format of the game socket, as both ends must produce and accept it.
#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>

#include "base/cipher.h"
#include "net/net_crypto.h"
#include "net/net_request.h"
#include "net/net_response.h"
#include "tests/net/keys.h"

using net::Packet;
using net::PacketCodec;
using net::PacketHeader;

namespace {

class Packets : public testing::Test {
 protected:
  Packets() {
    settings();
    NetCrypto::getInstance()->resetAesKey();
  }

  // Anything that a peer may send, with its own idea of a header.
  static std::string sealed(const PacketHeader& header, std::string_view body) {
    std::string packet(PacketHeader::kSize, '\0');
    header.write(packet.data());
    packet.append(body);
    packet.resize((packet.size() + 15) / 16 * 16);
    net::SocketCipher cipher(settings().socket.key, settings().socket.iv);
    EXPECT_TRUE(cipher.encrypt(packet.data(), packet.data(), static_cast<int>(packet.size())));
    return packet;
  }
  static std::string text(std::string_view json) {  // as it lies in a packet
    NetByteBuffer b;
    b.putString(std::string(json));
    return std::string(b.flip().view());
  }
  // Fed as the receive thread does it: never more than is asked for.
  static bool feed(NetResponse& answer, std::string_view& bytes, int piece = 1 << 20) {
    while (!answer.isComplete() && !bytes.empty()) {
      const int n = std::min({piece, answer.getRemainingSize(), static_cast<int>(bytes.size())});
      if (!answer.putBytes(bytes.data(), n)) return false;
      bytes.remove_prefix(n);
    }
    return answer.isComplete();
  }
};

TEST_F(Packets, ARequestHasItsKnownBytes) {
  NetRequest ping;
  ping.setProtocol(1006);
  ping.setCompress(true);  // changes nothing on the wire
  ping.putInt(1234);
  const char* cipher = "0ea40a624fa1414634f37ba110fe232dee7aa01d090bcdfed28a7df15be737da";
  EXPECT_EQ(base::toHex(ping.getByteBuffer().view()), cipher);
  EXPECT_EQ(base::toHex(ping.getByteBuffer().view()), cipher);  // finished once

  PacketCodec server = serverCodec();
  std::vector<Packet> got;
  ASSERT_TRUE(server.decode(ping.getByteBuffer().view(), got));
  ping.clear();  // the second goes on with the chain
  ping.setProtocol(1006);
  ASSERT_TRUE(server.decode(ping.getByteBuffer().view(), got));
  ASSERT_EQ(got.size(), 2u);
  EXPECT_EQ(got[0].protocol, 1006);
  EXPECT_EQ(base::toHex(got[0].data), "000004d2");
  EXPECT_EQ(got[1].data, "");
}

TEST_F(Packets, TheServerSpeaksTheSameStream) {
  EXPECT_EQ(base::toHex(serverCodec().encode(1007, "")),
            "a23eda60f42ce556fdcfdd013b84102f8e83f5655deaa9fe8d08a3fae94f9e04");

  NetByteBuffer login;
  login.putInt(1);
  login.putInt(3);
  login.putBytes("S1", 3);
  login.skip(57, true);
  login.putULongLong(1000001);
  login.putUInt(1700000000);
  login.putULongLong(1000000);
  login.putULongLong(0);
  login.flip();
  ASSERT_EQ(login.limit(), 96);

  PacketCodec server = serverCodec();
  const std::string first = server.encode(70001, login.view());
  EXPECT_EQ(base::toHex(first.substr(0, 16)), "216efec44ffc479450eef1e94da33e5d");
  EXPECT_EQ(base::toHex(first.substr(first.size() - 16)), "3e520d561752ce781eab93d8472652df");
  const std::string second = server.encode(60007, text(R"({"rep":"leave","retcode":1})"));
  EXPECT_EQ(base::toHex(second),
            "372099985093298b316fd5c229b843f537724017346d15576a3f3fd6b00a560a"
            "930a9f4d383428f9d788226be16893023a330b4fe9ff662189d100f7ce0894d8");

  const std::string stream = first + second;
  std::string_view rest = stream;
  NetResponse answer;
  ASSERT_TRUE(feed(answer, rest, 1));  // byte by byte
  EXPECT_EQ(answer.getProtocol(), 70001);
  EXPECT_EQ(answer.getInt(), 1);
  std::string id;
  answer.getString(id, 60);
  EXPECT_EQ(answer.getULongLong(), 1000001u);
  answer.clear();
  ASSERT_TRUE(feed(answer, rest));
  std::string json;
  answer.getString(json, 0);
  EXPECT_STREQ(json.c_str(), R"({"rep":"leave","retcode":1})");
  EXPECT_TRUE(rest.empty());
}

TEST_F(Packets, EverySizeArrivesInAnyPieces) {
  PacketCodec client = serverCodec(), server = serverCodec();
  std::string stream, plain(70000, '\0');
  for (size_t i = 0; i < plain.size(); ++i) plain[i] = static_cast<char>(i * 31 >> 3);
  const size_t sizes[] = {0, 1, 7, 8, 9, 24, 105, 4096, 70000};
  for (const size_t size : sizes) stream += client.encode(static_cast<int>(size), plain.substr(0, size));
  std::vector<Packet> got;
  for (size_t at = 0, piece = 1; at < stream.size(); at += piece, piece = piece * 3 % 1009)
    ASSERT_TRUE(server.decode(std::string_view(stream).substr(at, piece), got));
  ASSERT_EQ(got.size(), std::size(sizes));
  for (const Packet& p : got) EXPECT_EQ(p.data, plain.substr(0, static_cast<size_t>(p.protocol)));
}

TEST_F(Packets, BadHeadersEndTheStreamAtOnce) {
  constexpr uint32_t kOne = PacketHeader::kSingle, kMany = PacketHeader::kBundle;
  constexpr int kHuge = 0x7FFFFFFF;
  const PacketHeader cases[] = {
      {0x5992, 0, 1, 8, 0, 8},                               // magic
      {kOne, 0, 1, kHuge - 7, 0, kHuge - 7},                 // near 2^31, and still on a block's end
      {kOne, 0, 1, kHuge, 9, static_cast<int>(0x80000008)},  // the sum has wrapped round
      {kOne, 0, 1, -8, 16, 8},
      {kOne, 0, 1, 9, 0, 9},        // off the block's end: it would never be complete
      {kOne, 0, 1, 0, 8 + 16, 24},  // more pad than a block
      {kOne, 0, 1, 16, -8, 8},
      {kOne, 0, 1, 4, 8, 8},                            // data and pad are not the body
      {kOne, 0, 1, (16 << 20) + 8, 0, (16 << 20) + 8},  // above the limit
      {kMany, 0, 1, kHuge, 0, 8},                       // a bundle that unpacks to gigabytes
      {kMany, 0, 1, 100, static_cast<int>(0x80000000), 8},
  };
  for (const PacketHeader& header : cases) {
    NetCrypto::getInstance()->resetAesKey();
    const std::string bytes = sealed(header, std::string(8, '\0'));
    NetResponse answer;
    EXPECT_FALSE(answer.putBytes(bytes.data(), 32)) << header.bodyLength;
    PacketCodec server = serverCodec();
    std::vector<Packet> got;
    EXPECT_FALSE(server.decode(bytes, got)) << header.bodyLength;
    EXPECT_FALSE(server.decode(serverCodec().encode(1, ""), got));  // and it stays closed
  }
}

TEST_F(Packets, OnlyTheServerInsistsOnTheCrc) {
  const std::string bytes = sealed({PacketHeader::kSingle, 12345, 1007, 0, 8, 8}, "");
  std::vector<Packet> got;
  EXPECT_FALSE(serverCodec().decode(bytes, got));
  NetResponse answer;
  EXPECT_TRUE(answer.putBytes(bytes.data(), 32) && answer.isComplete());
}

TEST_F(Packets, ABundleIsWalkedPacketByPacket) {
  std::string content;
  for (const int protocol : {60007, 1109, 1007}) {
    const std::string data = text(std::string(200, static_cast<char>('a' + protocol % 26)));
    std::string packet(PacketHeader::kSize, '\0');
    packet.append(data).append(net::padFor(static_cast<int>(data.size())), '\0');
    net::finishPacket(packet.data(), protocol, static_cast<int>(data.size()));
    content += packet;
  }
  std::string packed(compressBound(content.size()), '\0');
  uLongf packedSize = packed.size();
  ASSERT_EQ(compress(reinterpret_cast<Bytef*>(packed.data()), &packedSize,
                     reinterpret_cast<const Bytef*>(content.data()), content.size()),
            Z_OK);
  packed.resize(packedSize);

  const int size = static_cast<int>(content.size());
  for (const std::string& body : {packed, content}) {
    const int length = static_cast<int>(body.size()), pad = net::padFor(length);
    const auto answerTo = [&](int contentSize, const std::string& sent) {
      NetCrypto::getInstance()->resetAesKey();
      const std::string bytes = sealed({PacketHeader::kBundle, 0, 0, contentSize, pad, length + pad}, sent);
      NetResponse answer;
      std::string_view rest = bytes;
      feed(answer, rest);
      return answer;
    };
    NetResponse answer = answerTo(size, body);
    ASSERT_TRUE(answer.isComplete());
    for (const int protocol : {60007, 1109, 1007}) {
      ASSERT_TRUE(answer.hasNextPacket());
      EXPECT_EQ(answer.getNextProtocol(), protocol);
      std::string read;
      answer.getString(read, 0);
      EXPECT_EQ(read, std::string(200, static_cast<char>('a' + protocol % 26)) + '\0');
    }
    EXPECT_FALSE(answer.hasNextPacket());
  }
  // A size that is not the content's, and a stream that is none.
  const int length = static_cast<int>(packed.size()), pad = net::padFor(length);
  std::string broken = packed;
  broken[10] ^= 0x55;
  const std::tuple<int, std::string> wrong[] = {{size - 1, packed}, {size + 1, packed}, {size, broken}};
  for (const auto& [stated, body] : wrong) {
    NetCrypto::getInstance()->resetAesKey();
    const std::string bytes = sealed({PacketHeader::kBundle, 0, 0, stated, pad, length + pad}, body);
    NetResponse answer;
    std::string_view rest = bytes;
    EXPECT_FALSE(feed(answer, rest));
  }
}

}  // namespace
