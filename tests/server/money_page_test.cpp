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

TEST_F(MoneyPage, WhoIsNotSignedInChangesNothingInTheLobbyEither) {
  const auto lastVisit = [&] {
    auto r = server.core().database.select("SELECT time FROM last_visit WHERE user = ?", id);
    return r.next() ? r.number(0) : 0;
  };
  const std::string guest = std::exchange(id, "55");
  web("/DVMobile.php", object({{"kind", 0}, {"accessToken", "fb-55"}, {"device_id", "phone"}}));
  id = guest;
  const int64_t before = lastVisit();
  world.now += 100;
  EXPECT_TRUE(jsonw::getObject(web("/api/mobile_info.php", object()), "profile"));
  EXPECT_EQ(before, lastVisit());
  signIn("phone");
  world.now += 100;
  web("/api/mobile_info.php", object());
  EXPECT_EQ(before + 200, lastVisit());
}

TEST_F(MoneyPage, TheLobbyToldOnceIsToldAgainToTheSameRequest) {
  server.web({"POST", "/quillora/DVSend.php", {}, "userid=" + id + "&msg=help"});
  const auto reply = [&](const char* ts) {
    return jsonw::getObject(web("/api/mobile_info.php", object({{"ts", ts}})), "reply") != nullptr;
  };
  EXPECT_TRUE(reply("1"));
  EXPECT_TRUE(reply("1"));
  EXPECT_FALSE(reply("2"));
}

TEST(SignIn, LastsThroughRestsRestartsAndASecondDevice) {
  SmallWorld world;
  std::optional<Listening> server(std::in_place, world);
  Player phone = server->player("phone"), tablet = server->player("tablet"), guest = server->player("tablet");
  const auto served = [&](Player& p) {
    p.moveTo(server->host.webPort(), server->host.gamePort());
    p.web("/user/timebonus_v2.php");
    return p.status == 200;
  };
  for (Player* p : {&phone, &tablet}) {
    p->id = "5005";
    ASSERT_TRUE(p->signIn(object({{"kind", 0}, {"device_id", p->device}, {"accessToken", "fb-5005"}})));
    ASSERT_EQ(1, p->connect());
    p->link.reset();  // back in the lobby
  }
  for (int rest = 0; rest < 3; ++rest) {
    world.now += 5 * 86400;
    EXPECT_TRUE(served(phone) && served(tablet));
    server.emplace(world);
  }
  ASSERT_TRUE(served(phone));
  guest.moveTo(server->host.webPort(), server->host.gamePort());
  ASSERT_TRUE(guest.signIn());
  EXPECT_TRUE(served(phone) && served(guest));
}

}  // namespace
