// Bought and given turns of the daily wheel, its 2x chance and the rating's gift: each counts once.
#include <set>

#include "tests/server/direct_server.h"

namespace {

class Wheel : public DirectServer {
 protected:
  std::string receipt(const std::string& order, int product) {
    const Json text = object({{"orderId", order}, {"productId", "com.tobrakin.quillora." + std::to_string(product)}});
    return jsonw::GetString(
        web("/payment/paycheck_playstore.php", object({{"receipt", text.text()}, {"transactionid", order}})),
        "retcode");
  }
  jsonw::Document run(const std::string& order) { return web("/user/dailyspinpay.php", object({{"payid", order}})); }
  jsonw::Document login() { return web("/DVMobile.php", object({{"kind", 2}, {"device_id", "phone"}})); }
  int64_t lastGift(int event) {
    auto r = server.core().database.select("SELECT max(id) FROM gift WHERE event = ?", event);
    return r.next() ? r.number(0) : 0;
  }
};

TEST_F(Wheel, APurchaseIsKeptUntilItsTurnsArePaidOnce) {
  const struct {
    int product;
    unsigned turns;
    int64_t second;  // what the wheel shows in its second segment
  } cases[] = {{9500001, 1, 50000}, {9500003, 4, 2000000}, {9500005, 8, 4000000}};
  for (const auto& c : cases) {
    std::set<int64_t> seen;
    for (int i = 0; i < 60; ++i) {
      const std::string order = "GTEST" + std::to_string(c.product) + "." + std::to_string(i);
      EXPECT_EQ("fail", jsonw::GetString(run(order), "retcode")) << "not bought yet";
      EXPECT_EQ("completed", receipt(order, c.product));
      EXPECT_EQ("completed", receipt(order, c.product));
      const int64_t before = coins();
      const jsonw::Document answer = run(order);
      ASSERT_EQ(c.turns, jsonw::getArray(answer, "data")->Size());
      int64_t sum = 0;
      for (const auto& turn : jsonw::getArray(answer, "data")->GetArray())
        sum += *seen.insert(jsonw::GetInt64(turn, "spinpay")).first;
      EXPECT_EQ(sum, jsonw::GetInt64(answer, "totalpay"));
      EXPECT_EQ(0, jsonw::GetInt64(run(order), "totalpay", -1));
      EXPECT_EQ(before + sum, coins());
      EXPECT_EQ("paid", receipt(order, c.product));
    }
    for (const int64_t pay : {50000, 2000000, 4000000}) EXPECT_EQ(pay == c.second, seen.contains(pay)) << c.product;
  }
  receipt("GTEST.coins", 9100005);
  EXPECT_EQ("fail", jsonw::GetString(run("GTEST.coins"), "retcode"));
  receipt("GTEST.mine", 9500001);
  id = signIn("another");
  EXPECT_EQ("fail", jsonw::GetString(run("GTEST.mine"), "retcode"));
}

TEST_F(Wheel, TheCalendarGivesCouponsThatPayOnce) {
  const struct {
    int day, event;
    unsigned turns;  // 0: a free one
  } cases[] = {{7, 10009, 1}, {14, 10010, 4}, {21, 10008, 0}, {28, 10011, 8}};
  for (int day = 1; day <= 5 + 28; ++day, world.now += 86400) {
    signIn("phone");
    web("/user/dailybonus_v2.php", object({{"kind", day <= 5 ? "clicktoevent" : "timetoevent"}}));
    for (const auto& c : cases) EXPECT_EQ(day - 5 >= c.day, lastGift(c.event) != 0) << day;
  }
  signIn("phone");
  for (const auto& c : cases) {
    const int64_t before = coins(), gift = lastGift(c.event);
    const jsonw::Document answer = web("/coupon/coupon2.php", object({{"giftid", gift}}));
    const jsonw::Value* box = jsonw::getObject(answer, "box");
    const jsonw::Value* turns = jsonw::getArray(box, "data");
    EXPECT_EQ(c.turns, turns ? turns->Size() : 0) << c.day;
    int64_t pay = 0;
    for (const char* part : {"totalpay", "spinpay", "levelpay"}) pay += jsonw::GetInt64(box, part);
    EXPECT_GT(pay, 0);
    EXPECT_EQ(turns == nullptr, jsonw::GetInt64(box, "levelpay") > 0) << "as the daily turn";
    web("/coupon/coupon2.php", object({{"giftid", gift}}));
    EXPECT_EQ(before + pay, coins());
    EXPECT_EQ(coins(), jsonw::GetInt64(box, "coin"));
  }
}

TEST_F(Wheel, The2xChancePaysTheTurnOnceMore) {
  const int64_t before = coins();
  const jsonw::Document turn = web("/user/dailyspin2.php", object({{"req", "dailyspin"}}));
  const int64_t won = coins() - before;
  ASSERT_GT(won, 0);
  const auto chance = [&](const std::string& otp) {
    const Json request = object({{"req", "2xchance"}, {"shareid", jsonw::GetInt(turn, "shareid")}, {"otp", otp}});
    return jsonw::GetInt64(web("/user/dailyspin2.php", request), "pay");
  };
  EXPECT_EQ(0, chance("guess"));
  EXPECT_EQ(won, chance(jsonw::GetString(turn, "otp")));
  EXPECT_EQ(0, chance(jsonw::GetString(turn, "otp")));
  EXPECT_EQ(before + 2 * won, coins());
}

TEST_F(Wheel, RatingBringsOneGift) {
  const int before = jsonw::GetInt(jsonw::getObject(login(), "inboxinfo"), "count");
  for (const int kind : {4, 4, 3}) {
    const jsonw::Document answer = web("/user/mobilebonus.php", object({{"kind", kind}}));
    EXPECT_EQ(before + 1, jsonw::GetInt(jsonw::getObject(answer, "giftcount"), "count"));
    EXPECT_EQ(std::to_string(kind), jsonw::GetString(login(), "rateus_bonus"));
  }
}

}  // namespace
