// Strangers, cheats and nonsense: refused, logged without secrets, harmless to everybody else.
#include <gtest/gtest.h>
#include <sys/fsuid.h>

#include <functional>
#include <random>

#include "tests/server/small_world.h"

namespace {

TEST(Refusal, OfWebRequests) {
  SmallWorld world;
  Listening server(world);
  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn());
  const std::string good = signedForm(object({{"userid", p.id}}), world.config);
  std::string turned = good;
  turned[30] = turned[30] == 'A' ? 'B' : 'A';
  const struct {
    std::string path, body;
    int status;
  } cases[] = {
      {"/user/profile.php", good, 200},
      {"/user/profile.php", turned, 403},
      {"/user/profile.php", good.substr(0, 40), 403},
      {"/user/profile.php", "", 403},
      {"/user/profile.php", "signed_request=", 403},
      {"/user/profile.php", signedForm(object({{"userid", "4711"}}), world.config), 403},
      {"/user/profile.php", signedForm(object({{"userid", "1000001 OR 1=1"}}), world.config), 403},
      {"/user/profile.php", signedForm(object(), world.config), 403},
      {"/user/inbox.php", "data=" + base::toBase64(object({{"userid", p.id}, {"code", "0"}}).text()), 403},
      {"/DVSend.php", "userid=1&msg=help", 403},
      {"/hlimit/slot/spin.php?sessid=phone", "signed_request=AAAA", 401},
      {"/hlimit/login/login.php?sessid=tablet", "signed_request=AAAA", 401},
      {"/hlimit/other.php", "", 404},
  };
  for (const auto& c : cases) {
    p.post(c.path, c.body);
    EXPECT_EQ(c.status, p.status) << c.path << " " << c.body;
  }
  const std::string log(150000, 'x');  // long lines are no reason to refuse
  p.post("/user/profile.php", signedForm(object({{"userid", p.id}, {"log", log}}), world.config));
  EXPECT_EQ(200, p.status);
}

// A page in the player's browser reaches the server too, and may have given our address a name of its own.
TEST(Refusal, OfOtherWebPages) {
  SmallWorld world;
  Listening server(world);
  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn());
  httplib::Client browser("127.0.0.1", server.host.webPort());
  const std::string port = ":" + std::to_string(server.host.webPort());
  const struct {
    const char* header;
    std::string value;
    int status;
  } cases[] = {{"Origin", "https://example.com", 403},
               {"Origin", "null", 403},
               {"Host", "example.com" + port, 403},
               {"Host", "localhost" + port, 200}};
  for (const auto& c : cases) {
    const int64_t before = p.coins();
    const Json turn = object({{"userid", p.id}, {"req", "dailyspin"}, {"kind", 2}});
    const httplib::Headers headers{{c.header, c.value}};
    const auto answer =
        browser.Post("/quillora/user/dailyspin2.php", headers, signedForm(turn, world.config), "text/plain");
    ASSERT_TRUE(answer);
    EXPECT_EQ(c.status, answer->status) << c.value;
    EXPECT_EQ(c.status == 403, before == p.coins()) << c.value;
  }
}

// They reach 127.0.0.1 too, and the key that signs is no secret.
TEST(Refusal, OfOtherUsersOfTheComputer) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can be somebody else";
  SmallWorld world;
  Listening server(world);
  constexpr uid_t kNobody = 65534;
  for (const uid_t user : {kNobody, uid_t{0}}) {
    setfsuid(user);  // whose sockets this thread makes
    Player p = server.player("phone");
    EXPECT_EQ(user == 0, p.signIn());
    EXPECT_EQ(user == 0 ? 1 : -1, p.connect());
  }
}

TEST(Refusal, NoNumberIsTooLargeOrTooSmall) {
  SmallWorld world;
  Listening server(world);
  Player p = server.player("phone");
  for (const int64_t number : {INT64_MAX, INT64_MIN}) {
    ASSERT_TRUE(p.signIn(object({{"kind", 2}, {"device_id", "phone"}, {"config_ver", number}})));
    ASSERT_EQ(1, p.connect());
    p.link->send(static_cast<int>(number > 0 ? INT32_MAX : INT32_MIN), "");
    EXPECT_FALSE(p.link->receive());
    for (const char* path :
         {"/event/AchievementEvent.php", "/event/bingo/bingo.v1.php", "/event/luckyvault/claim.php", "/www2/reward.php",
          "/user/dailyspin2.php", "/user/inbox.php", "/user/luckyball2.php", "/user/merge.php"}) {
      Json request = object({{"req", "dailyspin"}, {"reward_type", "bigwin"}});
      for (const char* member : {"addme", "bigwincoin", "fbid", "friends", "gem", "giftid", "groupid", "id", "job",
                                 "kind", "shareid", "state", "ts", "turnseq", "vault_no"})
        request.add(member, number);
      p.web(path, request);
      EXPECT_EQ(200, p.status) << path;
    }
  }
}

TEST(Refusal, OfControlAndWishesAsTheGameIsShipped) {
  SmallWorld world;
  world.config = Config::config();
  Listening server(world);
  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn());
  p.control("set?user=" + p.id + "&coin=0");
  EXPECT_EQ(404, p.status);
  ASSERT_EQ(1, p.connect());
  EXPECT_EQ(1000000u, p.answeredCoins);
  const Json spin = object({{"req", "spin"}, {"kind", 8}, {"bet", 10}, {"line", 3}, {"debug", "jackpot"}});
  const jsonw::Document answer = p.ask(spin);
  EXPECT_EQ(1, jsonw::GetInt(answer, "retcode"));
  EXPECT_LT(paysOf(answer), 100000);
}

TEST(Refusal, WhatIsNotServedIsLogged) {
  SmallWorld world;
  Listening server(world);
  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn());
  p.web("/user/location.php");
  EXPECT_EQ(std::string::npos, world.log().find("not served"));
  p.web("/signed.php");
  p.post("/data.php", "data=" + base::toBase64("{}"));
  p.post("/hlimit/slot.php", "");
  p.get("/quillora/site.php");
  for (const std::string path : {"/signed.php", "/data.php", "/hlimit/slot.php", "/site.php"}) {
    EXPECT_NE(std::string::npos, world.log().find("not served: /quillora" + path)) << path;
  }
}

TEST(Refusal, OfSocketLogins) {
  SmallWorld world;
  Listening server(world);
  Player owner = server.player("phone");
  ASSERT_TRUE(owner.signIn());
  const struct {
    std::string device, id, token;
    int result;
  } cases[] = {{"tablet", owner.id, owner.token, 3}, {"phone", owner.id, "", 3},
               {"phone", owner.id, "guess", 3},      {"phone", "1000002", owner.token, 3},
               {"phone", "", owner.token, 3},        {"phone", owner.id, owner.token, 1}};
  for (const auto& c : cases) {
    Player thief = server.player(c.device);
    thief.id = c.id;
    thief.token = c.token;
    EXPECT_EQ(c.result, thief.connect()) << c.device << " " << c.id << " " << c.token;
  }
  EXPECT_EQ(std::string::npos, world.log().find(owner.token));
}

TEST(Refusal, OfForeignDevicesOnHttpMachines) {
  SmallWorld world;
  Listening server(world);
  Player owner = server.player("phone"), thief = server.player("tablet");
  ASSERT_TRUE(owner.signIn() && thief.signIn());
  thief.id = owner.id;
  thief.slot("/login/login.php", "login");
  EXPECT_EQ(401, thief.status);
}

TEST(Refusal, OfBets) {
  SmallWorld world;
  Listening server(world);
  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn());
  ASSERT_EQ(1, p.connect());
  const struct {
    int kind;
    int64_t bet, line;
  } cases[] = {{8, 11, 3},  {8, -100, 3}, {8, 0, 3},    {8, 100, 2},    {8, 100, -3},
               {8, 100, 0}, {9, 100, 3},  {11, 100, 3}, {4711, 100, 3}, {8, 9223372036854775807, 3}};
  for (const auto& c : cases) {
    const Json spin = object({{"req", "spin"}, {"kind", c.kind}, {"bet", c.bet}, {"line", c.line}});
    EXPECT_EQ(0, jsonw::GetInt(p.ask(spin), "retcode", -1)) << spin.text();
  }
  p.slot("/login/login.php", "login");
  for (const int chan : {-1, 1, 2}) {  // 100 stands in the first row
    const Json spin = object({{"kind", 9}, {"chan", chan}, {"bet", 100}, {"line", 3}});
    EXPECT_EQ("no", jsonw::GetString(p.slot("/slot/spin.php", "spin", spin), "is_valid")) << chan;
  }
  p.control("set?user=" + p.id + "&coin=2999");
  EXPECT_EQ(0, jsonw::GetInt(p.ask(object({{"req", "spin"}, {"kind", 8}, {"bet", 1000}, {"line", 3}})), "retcode", -1));
  EXPECT_EQ(2999, p.coins());
}

TEST(Refusal, FloodsDisturbNobody) {
  SmallWorld world;
  Listening server(world);
  Player p = server.player("phone"), busy = server.player("tablet");
  ASSERT_TRUE(p.signIn() && busy.signIn());
  ASSERT_EQ(1, p.connect());
  ASSERT_EQ(1, busy.connect());
  std::mt19937 random(1);
  std::vector<std::unique_ptr<GameLink>> silent;
  const auto noise = [&](size_t size) {
    std::string bytes(size, '\0');
    for (char& c : bytes) c = static_cast<char>(random());
    return bytes;
  };
  int64_t coins = 1000000;
  for (int round = 0; round < 50; ++round) {
    silent.push_back(std::make_unique<GameLink>(server.host.gamePort(), world.config));
    GameLink(server.host.gamePort(), world.config).sendBytes(noise(4000));
    GameLink(server.host.webPort(), world.config).sendBytes(noise(4000));
    GameLink(server.host.webPort(), world.config).sendBytes("POST / HTTP/1.1\r\nContent-Length: 99999999999\r\n\r\n");
    GameLink early(server.host.gamePort(), world.config);
    early.sendJson(60006, object({{"req", "spin"}, {"kind", 8}, {"bet", 100}, {"line", 3}}));
    EXPECT_FALSE(early.receive()) << "nobody plays before a login";
    for (int i = 0; i < 200; ++i) busy.link->send(1006, std::string("\0\0\x04\xd2", 4));  // never reads an answer

    const auto begin = std::chrono::steady_clock::now();
    const jsonw::Document answer =
        p.ask(object({{"req", "spin"}, {"kind", 8}, {"bet", 10}, {"line", 3}, {"debug", "lose"}}));
    coins -= 30;
    ASSERT_EQ(std::to_string(coins), jsonw::GetString(answer, "coin"));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(1));
  }
  for (const char* request : {"{}", "[1,2]", "\"spin\"", "{\"req\":\"destroy\"}", "{\"req\":\"spin\"", "\xff\xfe"}) {
    ASSERT_EQ(1, p.connect());
    p.link->sendJson(60006, Json::raw(request));
    EXPECT_FALSE(p.link->receive()) << request;
  }
  for (const std::string& request : {std::string(), std::string("\x7f\xff\xff\xff", 4), std::string(40, '\xff')}) {
    ASSERT_EQ(1, p.connect());
    p.link->send(60006, request);
    EXPECT_FALSE(p.link->receive());
  }
  EXPECT_EQ(coins, p.coins());
}

// More strangers than the server may have connections: players still come in, and who plays stays.
TEST(Refusal, ACrowdLeavesRoomForPlayers) {
  SmallWorld world;
  const ServerProcess server(world, 200);
  Player p = server.player("phone"), late = server.player("tablet");
  ASSERT_TRUE(p.signIn());
  ASSERT_EQ(1, p.connect());
  std::vector<std::unique_ptr<GameLink>> crowd;
  for (int i = 0; i < 400; ++i) {
    crowd.push_back(std::make_unique<GameLink>(i % 2 ? server.gamePort() : server.webPort(), world.config));
  }
  ASSERT_TRUE(late.signIn());
  ASSERT_EQ(1, late.connect());
  for (Player* player : {&p, &late}) {
    const Json spin = object({{"req", "spin"}, {"kind", 8}, {"bet", 10}, {"line", 3}});
    EXPECT_EQ(1, jsonw::GetInt(player->ask(spin), "retcode"));
    EXPECT_TRUE(jsonw::getArray(player->web("/user/profile.php"), "jsonUser"));
  }
}

}  // namespace
