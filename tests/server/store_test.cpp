// Receipts of the store, without ports: what is genuine is paid, and once.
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

}  // namespace
