// The VIP club's months, without ports: who rises and falls when, and that nothing is paid or told twice.
#include "tests/server/direct_server.h"

namespace {

constexpr int kDay = 86400;

class Club : public DirectServer {
 protected:
  void SetUp() override {
    world.now = 1798761600;  // the first of January 2027
    DirectServer::SetUp();
    control("set", {{"level", "5"}});
  }
  jsonw::Document buy(const std::string& item, const std::string& coupon = "N", std::string order = "") {
    if (order.empty()) order = "GTEST" + std::to_string(++orders);
    ++world.now;
    const Json receipt = object({{"orderId", order}, {"productId", "com.tobrakin.quillora." + item}});
    return web(
        "/payment/paycheck_playstore.php",
        object({{"transactionid", order}, {"receipt", receipt.text()}, {"reqid", coupon}, {"ts", int64_t(world.now)}}));
  }
  void daysLater(int days) {
    world.now += days * kDay;
    id = signIn("phone");
  }
  // "class>next status news"
  std::string visit() {
    const jsonw::Document answer = web("/api/mobile_info.php", object());
    const jsonw::Value& vip = answer["vipinfo"]["vip"];
    const auto number = [&](const char* name) { return std::to_string(jsonw::GetInt64(vip, name)); };
    std::string text = number("vip_class") + ">" + number("next1_vip_class") + " " + number("next_vip_status");
    if (vip.HasMember("issue_section")) text += " class+" + number("status_bonus");
    for (const char* news : {"gem_reset", "coupon1_reset", "dropnoti"}) {
      if (vip.HasMember(news)) text += std::string(" ") + news;
    }
    return text;
  }
  int claim() { return jsonw::GetInt(web("/vip/vipreward.php", object({{"ts", ++world.now}})), "rc", 9); }
  int64_t gems() { return jsonw::GetInt64(control("state"), "gem"); }

  int orders = 0;
};

TEST_F(Club, AMemberRisesIsWarnedFallsAndComesBack) {
  const struct {
    int days;
    const char *item, *lobby;
    int64_t bonuses;  // so far
  } steps[] = {{0, nullptr, "10>10 1", 0},
               {0, "9100060", "30>30 1", 200'000},
               {0, "9100100", "30>40 2", 200'000},
               {31, nullptr, "40>40 1 class+400000", 600'000},
               {0, nullptr, "40>40 1 gem_reset", 600'000},
               {0, nullptr, "40>40 1 coupon1_reset", 600'000},
               {0, nullptr, "40>40 1", 600'000},
               {59, nullptr, "40>40 0 gem_reset", 600'000},  // April: January no longer counts
               {0, nullptr, "40>40 0 coupon1_reset", 600'000},
               {22, nullptr, "40>40 0", 600'000},
               {1, nullptr, "40>40 0 dropnoti", 600'000},
               {1, nullptr, "40>40 0", 600'000},
               {6, nullptr, "30>30 0 gem_reset", 600'000},
               {0, "9100200", "40>40 1 coupon1_reset", 600'000},
               {730, nullptr, "10>10 1", 600'000}};
  int64_t bought = coins();
  for (const auto& step : steps) {
    daysLater(step.days);
    if (step.item) bought += jsonw::GetInt64(buy(step.item), "paycoin");
    EXPECT_EQ(step.lobby, visit());
    EXPECT_EQ(bought + step.bonuses, coins()) << step.lobby;
  }
}

TEST_F(Club, AWrongClockCostsNoClass) {
  const auto member = [&] {
    const jsonw::Document vip = web("/vip/vipinfo2.php", object());
    return std::pair(jsonw::GetInt(vip, "vip_class"), jsonw::GetInt(vip, "vip_point"));
  };
  buy("9100060");
  const auto before = member();
  const int64_t had = coins();
  EXPECT_EQ(30, before.first);
  for (const int days : {400, -2500, 40}) {
    daysLater(days);
    daysLater(-days);
    EXPECT_EQ(before, member()) << days;
  }
  EXPECT_EQ(had, coins()) << "no bonus comes twice";
}

TEST_F(Club, ARiseWhoseAnswerWasLostIsToldInTheLobbyFromLevelFive) {
  control("set", {{"level", "4"}});
  EXPECT_EQ(50'000, jsonw::GetInt(buy("9100010", "N", "GTESTA")["vip"], "status_bonus"));
  EXPECT_FALSE(buy("9100010", "N", "GTESTA")["vip"].HasMember("status_bonus"));
  EXPECT_EQ("20>20 1", visit());
  control("set", {{"level", "5"}});
  EXPECT_EQ("20>20 1 class+50000", visit());
  buy("9100010", "N", "GTESTA");
  EXPECT_EQ("20>20 1", visit());
  EXPECT_EQ(8'550'000, coins());
}

TEST_F(Club, GemsAndCouponsAreThoseOfTheClassOnceAMonth) {
  EXPECT_EQ(-1, claim()) << "bronze has none";
  daysLater(30);
  buy("9100060");
  for (int month = 0; month < 2; ++month) {
    const int64_t before = gems();
    EXPECT_EQ(0, claim());
    EXPECT_EQ(-1, claim());
    EXPECT_EQ(before + 10, gems());
    EXPECT_EQ(3'300'000, jsonw::GetInt(buy("9100005", "Y_1_10"), "paycoin"));
    EXPECT_EQ(3'000'000, jsonw::GetInt(buy("9100005", "Y_1_10"), "paycoin"));
    daysLater(1);
  }
  EXPECT_EQ(1100, jsonw::GetInt(buy("9100100"), "gem"));
}

TEST_F(Club, ACouponShownBeforeTheFirstPaysWhatItSaidAfterIt) {
  const struct {
    const char *vip, *coupon;
    int paid, again;
  } cases[] = {{"30", "Y_2_100", 6'000'000, 3'000'000},  // a silver member has none
               {"50", "Y_1_15", 3'450'000, 3'450'000},   // a platinum member's are smaller
               {"50", "Y_1_10", 3'300'000, 3'300'000},   // as the shop of a platinum member shows it
               {"30", "Y_2_999", 6'000'000, 3'000'000}};
  for (const auto& shown : cases) {
    control("set", {{"vip", shown.vip}});
    visit();
    daysLater(31);
    EXPECT_EQ(shown.paid, jsonw::GetInt(buy("9100005", shown.coupon), "paycoin")) << shown.coupon;
    EXPECT_EQ(shown.again, jsonw::GetInt(buy("9100005", shown.coupon), "paycoin")) << shown.coupon;
    daysLater(92);
    visit();
  }
  EXPECT_EQ(3'000'000, jsonw::GetInt(buy("9100005", "Y_2_100"), "paycoin")) << "months ago";
}

TEST_F(Club, PointsNeitherReachNorLoseTheClassByInvitation) {
  control("set", {{"vip", "200"}});
  daysLater(400);
  EXPECT_EQ("200>200 1 gem_reset", visit());
}

}  // namespace
