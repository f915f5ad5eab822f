// No client can end the server or make it hold much.
#include <gtest/gtest.h>

#include <functional>

#include "tests/server/small_world.h"

namespace {

using Links = std::vector<std::unique_ptr<GameLink>>;

std::string times(int count, const std::string& text) {
  std::string all;
  while (count-- > 0) all += text;
  return all;
}

struct Attack {
  const char* name;
  int links;
  std::function<std::string(const Config&)> bytes;  // that each link sends, reading nothing
  bool web = true;
};

const std::string kGet = "GET /drovantica/mobile/a.zip HTTP/1.1\r\nHost: 127.0.0.1\r\n";
const std::string kPost = "POST /quillora/user/profile.php HTTP/1.1\r\nHost: 127.0.0.1\r\n";

const Attack kAttacks[] = {
    {"ranges", 1, [](auto&) { return kGet + "Range: bytes=" + times(60, "0-,") + "0-\r\n\r\n"; }},
    {"pipelined", 1, [](auto&) { return times(60, kGet + "\r\n"); }},
    {"downloads", 60, [](auto&) { return kGet + "\r\n"; }},
    {"unfinishedBodies", 150,
     [](auto&) { return kPost + "Content-Length: 1000000\r\n\r\n" + std::string(999999, 'x'); }},
    {"endlessChunks", 1,
     [](auto&) {
       return kPost + "Transfer-Encoding: chunked\r\n\r\n" +
              times(100, "100000\r\n" + std::string(1 << 20, 'x') + "\r\n");
     }},
    {"deepJson", 1,
     [](auto&) { return kPost + "Content-Length: 800005\r\n\r\ndata=" + base::toBase64(std::string(600000, '[')); }},
    {"unfinishedPackets", 40,
     [](auto& c) {
       return net::PacketCodec(c.socket.key, c.socket.iv).encode(70000, std::string(4000000, 'x')).substr(0, 3900000);
     },
     false},
};

class Memory : public testing::TestWithParam<Attack> {};

TEST_P(Memory, StaysSmall) {
  SmallWorld world;
  world.write("archives/a.zip", std::string(5 << 20, 'a'));
  const ServerProcess server(world);
  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn());
  const int64_t before = server.mostMegabytes();

  const Attack& attack = GetParam();
  const std::string bytes = attack.bytes(world.config);
  Links links;
  for (int i = 0; i < attack.links; ++i) {
    links.push_back(std::make_unique<GameLink>(attack.web ? server.webPort() : server.gamePort(), world.config));
    links.back()->sendBytes(bytes);
  }
  for (int round = 0; round < 100; ++round) ASSERT_EQ(1000000, p.coins());  // the links get their turns meanwhile
  EXPECT_EQ(size_t{5 << 20}, p.get("/drovantica/mobile/a.zip").size());
  EXPECT_EQ(1, p.connect());
  EXPECT_LT(server.mostMegabytes() - before, 60);
}

INSTANTIATE_TEST_SUITE_P(Attacks, Memory, testing::ValuesIn(kAttacks),
                         [](const auto& info) { return info.param.name; });

}  // namespace
