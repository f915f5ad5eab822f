// What the store has sold: each receipt is checked, then booked once.
#include "server/pages/pages.h"

namespace server {
namespace {

const Tables kTables{"store", {R"sql(
CREATE TABLE IF NOT EXISTS purchase(
  id TEXT PRIMARY KEY, user INTEGER NOT NULL, product TEXT NOT NULL, coin INTEGER NOT NULL, gem INTEGER NOT NULL,
  coupon INTEGER NOT NULL, time INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS purchase_user ON purchase(user);
)sql"}};

constexpr int64_t kMonth = 30 * 86400;
constexpr int kByInvitation = 200;  // the one VIP class that points do not reach
constexpr size_t kLongestOrder = 64;
constexpr std::string_view kPrefix = "com.tobrakin.quillora.";

struct Coupon {
  int kind = 0, percent = 0;
};

const jsonw::Value* itemOf(const WebCall& c, std::string_view productId) {
  if (!productId.starts_with(kPrefix)) return nullptr;
  productId.remove_prefix(kPrefix.size());
  for (const auto& item : c.core.data.items().GetArray()) {
    if (jsonw::GetString(item, "productid") == productId) return &item;
  }
  return nullptr;
}

// "Y_2_100". The percentage is the class's, or double for the second kind, whatever the request says.
Coupon couponOf(const WebCall& c) {
  const std::string wish = c.text("reqid");
  const jsonw::Value& own = c.core.data.vipClass(c.player.vipClass);
  const auto left = [&](int kind, const char* count) { return jsonw::GetInt64(own, count) - couponsUsed(c, kind); };
  if (wish.starts_with("Y_1_") && left(1, "coupon1_cnt") > 0) return {1, jsonw::GetInt(own, "coupon1_per")};
  if (wish.starts_with("Y_2_") && left(2, "coupon2_cnt") > 0) return {2, 100};
  return {};
}

void addVipPoints(WebCall& c, int64_t points) {
  c.player.vipPoint += points;
  for (const auto& entry : c.core.data.vipClasses().GetArray()) {
    const int number = jsonw::GetInt(entry, "vip_class");
    const bool reached = jsonw::GetInt64(entry, "vip_point") <= c.player.vipPoint;
    if (reached && number > c.player.vipClass && number != kByInvitation) c.player.vipClass = number;
  }
}

bool isKnown(const WebCall& c, const std::string& order) {
  return c.core.database.select("SELECT 1 FROM purchase WHERE id = ?", order).next();
}

// The desktop's store takes no money and signs nothing. Its order numbers say so, and no others are taken.
Json check(WebCall& c) {
  jsonw::Document receipt;
  jsonw::parse(receipt, c.text("receipt"));
  const std::string order = jsonw::GetString(receipt, "orderId"), product = jsonw::GetString(receipt, "productId");
  const jsonw::Value* item = itemOf(c, product);
  const bool genuine = order.starts_with("GTEST") && order.size() <= kLongestOrder && order == c.text("transactionid");
  if (!item || !genuine) return object({{"retcode", "notfound"}, {"transaction_id", c.text("transactionid")}});
  if (isKnown(c, order)) return object({{"retcode", "paid"}, {"transaction_id", order}});

  const Coupon coupon = jsonw::GetInt64(item, "paycoin") > 0 ? couponOf(c) : Coupon{};
  const int64_t coins = jsonw::GetInt64(item, "paycoin") * (100 + coupon.percent) / 100;
  const int64_t gems = jsonw::GetInt64(item, "gem");
  c.core.database.run("INSERT INTO purchase VALUES(?, ?, ?, ?, ?, ?, ?)", order, c.player.id, product, coins, gems,
                      coupon.kind, c.core.now());
  c.core.accounts.book(c.player, "store", coins, gems);
  ++c.player.payments;
  addVipPoints(c, jsonw::GetInt64(item, "vippoint"));
  c.core.accounts.save(c.player);
  return object({{"retcode", "completed"},
                 {"transaction_id", order},
                 {"payid", order},
                 {"usercoin", std::to_string(c.player.coin)},
                 {"paycoin", coins},
                 {"usergem", c.player.gem},
                 {"gem", gems},
                 {"vip", vipOf(c)},
                 {"coinshop_items", shopOf(c, "coin")},
                 {"gemshop_items", shopOf(c, "gem")},
                 {"test", 1}});
}

const Pages kPages{
    {"/payment/paycheck_playstore.php", check, WebPage::Money},
};

}  // namespace

int64_t couponsUsed(const WebCall& c, int kind) {
  auto r = c.core.database.select("SELECT count(*) FROM purchase WHERE user = ? AND coupon = ? AND time > ?",
                                  c.player.id, kind, c.core.now() - kMonth);
  r.next();
  return r.number(0);
}

Json shopOf(const WebCall& c, const char* goods) {
  return object({{"skulist", Json::raw(jsonw::toJsonString(*jsonw::getArray(c.rules("shop"), goods)))}});
}

}  // namespace server
