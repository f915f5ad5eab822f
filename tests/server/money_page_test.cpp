// What all money pages share, shown on scratch cards: only for who is signed in, and each request once.
#include "tests/server/direct_server.h"

namespace {

class MoneyPage : public DirectServer {
 protected:
  void SetUp() override {
    DirectServer::SetUp();
    control("set", {{"gem", "1000000"}});
  }
  server::WebAnswer buy(int ts) {
    const Json request = object({{"ts", std::to_string(ts)}, {"userid", id}, {"gem", 1000}});
    return server.web({"POST", "/quillora/user/luckyball2.php", {}, signedForm(request, world.config)});
  }
  int64_t sold() { return (1000000 - jsonw::GetInt64(control("state"), "gem")) / 1000; }
};

TEST_F(MoneyPage, BooksARequestOnceHoweverLateItComesAgain) {
  const std::string first = buy(1).body;
  EXPECT_NE(first, buy(2).body);
  signIn("phone");
  EXPECT_EQ(first, buy(1).body);
  EXPECT_EQ(2, sold());
  for (int ts = 3; ts <= 100; ++ts) buy(ts);
  EXPECT_EQ(403, buy(1).status);
  EXPECT_EQ(100, sold());
}

TEST_F(MoneyPage, IsClosedWhileSomebodyElseHasTheDevice) {
  const Json other = object({{"kind", 0}, {"userid", "55"}, {"accessToken", "fb-55"}, {"device_id", "phone"}});
  server.web({"POST", "/quillora/DVMobile.php", {}, signedForm(other, world.config)});
  EXPECT_EQ(403, buy(1).status);
  signIn("phone");
  EXPECT_EQ(200, buy(1).status);
  EXPECT_EQ(1, sold());
}

TEST(SignIn, OutlastsARestartButNotALongAbsence) {
  SmallWorld world;
  std::optional<Listening> server(std::in_place, world);
  Player p = server->player("phone");
  const auto servedAfter = [&](int seconds) {
    world.now += seconds;
    p.web("/user/timebonus_v2.php");
    return p.status == 200;
  };
  ASSERT_TRUE(p.signIn());
  ASSERT_EQ(1, p.connect());
  EXPECT_TRUE(servedAfter(86400));
  server.emplace(world);
  p.moveTo(server->host.webPort(), server->host.gamePort());
  EXPECT_TRUE(servedAfter(3000));
  EXPECT_TRUE(servedAfter(3000));
  EXPECT_FALSE(servedAfter(3600));
  ASSERT_EQ(1, p.connect());
  EXPECT_TRUE(servedAfter(86400));
}

}  // namespace
