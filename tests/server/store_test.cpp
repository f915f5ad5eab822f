// Receipts of the store, without ports: what is genuine is paid, and once.
#include "server/pages/store.h"

#include "tests/server/direct_server.h"

namespace {

class StoreReceipts : public DirectServer {
 protected:
  static std::string receipt(const std::string& order, const std::string& item) {
    return object({{"orderId", order}, {"productId", "com.tobrakin.quillora." + item}}).text();
  }
  jsonw::Document pay(const std::string& order, const std::string& receipt, const std::string& coupon = "N") {
    return web("/payment/paycheck_playstore.php",
               object({{"transactionid", order}, {"receipt", receipt}, {"reqid", coupon}, {"actamount", "0.01"}}));
  }
};

TEST_F(StoreReceipts, OnlyGenuineOnesArePaidAndOnce) {
  const struct {
    const char *order, *receipt, *says;
  } cases[] = {{"GTEST1", "", "notfound"},
               {"GTEST1", "[1]", "notfound"},
               {"GPA.1", "{\"orderId\":\"GPA.1\",\"productId\":\"com.tobrakin.quillora.9100005\"}", "notfound"},
               {"GTEST2", "{\"orderId\":\"GTEST1\",\"productId\":\"com.tobrakin.quillora.9100005\"}", "notfound"},
               {"GTEST1", "{\"orderId\":\"GTEST1\",\"productId\":\"com.tobrakin.quillora.1\"}", "notfound"},
               {"GTEST1", "{\"orderId\":\"GTEST1\",\"productId\":\"com.tobrakin.quillora.9100005\"}", "completed"},
               {"GTEST1", "{\"orderId\":\"GTEST1\",\"productId\":\"com.tobrakin.quillora.9100060\"}", "paid"}};
  for (const auto& c : cases) EXPECT_EQ(c.says, jsonw::GetString(pay(c.order, c.receipt), "retcode")) << c.receipt;
  EXPECT_EQ(4'000'000, coins());
  const std::string first = std::exchange(id, signIn("another phone"));
  EXPECT_EQ("paid", jsonw::GetString(pay("GTEST1", receipt("GTEST1", "9100005")), "retcode")) << "somebody else's";
  EXPECT_EQ(1'000'000, coins());
}

TEST_F(StoreReceipts, ACouponDoublesOnePackAMonth) {
  auto paid = [&, n = 0](const char* item, const char* coupon) mutable {
    const std::string order = "GTEST" + std::to_string(++n);
    return jsonw::GetInt64(pay(order, receipt(order, item), coupon), "paycoin", -1);
  };
  EXPECT_EQ(78'000'000, paid("9100060", "Y_2_900")) << "a beginner has none";
  EXPECT_EQ(30, jsonw::GetInt(control("state"), "vip")) << "600 points are gold";
  EXPECT_EQ(0, paid("2100010", "Y_2_100"));
  EXPECT_EQ(6'000'000, paid("9100005", "Y_2_900")) << "gems have used none, and the percentage is the server's";
  EXPECT_EQ(3'000'000, paid("9100005", "Y_2_100"));
  world.now += 31 * 86400;
  EXPECT_EQ(6'000'000, paid("9100005", "Y_2_100"));
}

TEST_F(StoreReceipts, BoughtGemsAreAddedAboveTheLimitOfFreeOnes) {
  control("set", {{"gem", "999990"}});
  const int64_t bought = jsonw::GetInt64(pay("GTEST1", receipt("GTEST1", "2100010")), "gem");
  EXPECT_GE(bought, 100);
  EXPECT_EQ(999'990 + bought, jsonw::GetInt64(control("state"), "gem"));
}

const server::OnPurchase kFetchedLater{[](server::WebCall&, server::Purchase& p) { p.open |= p.id == "GTESTOPEN"; }};

TEST_F(StoreReceipts, AnOpenOneIsCompletedAgainButBookedOnce) {
  const auto state = [&] { return jsonw::GetString(pay("GTESTOPEN", receipt("GTESTOPEN", "9100005")), "retcode"); };
  EXPECT_EQ("completed", state());
  EXPECT_EQ("completed", state());
  EXPECT_EQ(4'000'000, coins());
  id = signIn("another phone");
  EXPECT_EQ("paid", state()) << "somebody else's";
}

TEST_F(StoreReceipts, PurchasesStartAndEndOffers) {
  constexpr int kDay = 86400;
  const struct {
    int daysLater;
    const char* item;
    bool mvp;
    int step;  // the first unpaid one; 0: no offer
    const char* why;
  } cases[] = {{0, "2100010", false, 0, "gems start nothing"},
               {0, "9100005", false, 1, "coins start the steps"},
               {0, "9600010", false, 1, "out of turn"},
               {0, "9600005", false, 2, "in turn"},
               {0, "9100060", true, 2, "a dear pack"},
               {0, "9500300", false, 2, "the MVP deal is sold once"},
               {3, "9100060", false, 0, "both have been this week"},
               {0, "9600010", false, 0, "too late, but paid for"},
               {5, "9100100", true, 0, "a new week"}};
  int n = 0;
  for (const auto& c : cases) {
    world.now += c.daysLater * kDay;
    id = signIn("phone");
    const std::string order = "GTEST" + std::to_string(++n);
    for (const char* state : {"completed", "paid"}) {
      const jsonw::Document answer = pay(order, receipt(order, c.item));
      EXPECT_EQ(state, jsonw::GetString(answer, "retcode")) << c.why;
      EXPECT_EQ(0, jsonw::GetInt(answer, "firstPurchase", -1));
      EXPECT_EQ(c.mvp, answer.HasMember("mvpshop_items")) << c.why;
      const jsonw::Value* steps = jsonw::getObject(jsonw::getObject(answer, "stepup"), "step");
      int step = steps ? 1 : 0;
      while (jsonw::GetInt(jsonw::getObject(steps, std::to_string(step)), "payok") == 1) ++step;
      EXPECT_EQ(c.step, step) << c.why;
    }
  }
}

TEST_F(StoreReceipts, TheWinOfferComesOnceADayAndTheSaleOnWeekends) {
  const auto offered = [&] { return jsonw::GetString(web("/DVWinoffer.php", object()), "megawin_use"); };
  const auto deals = [&] { return web("/api/mobile_info.php", object())["vipinfo"]["deal"].Size(); };
  EXPECT_EQ("Y", offered());
  EXPECT_EQ("Y", offered()) << "asked again after a lost answer";
  pay("GTEST1", receipt("GTEST1", "9400005"));
  EXPECT_EQ("N", offered());
  std::string week;
  for (int day = 0; day < 7; ++day, world.now += 86400) week += std::to_string(deals());
  EXPECT_EQ("0000660", week) << "from a Tuesday on";
  id = signIn("phone");
  EXPECT_EQ("Y", offered());
}

}  // namespace
