// The weekend's sale: packs with more coins for the usual price.
#include "server/debug/switches.h"
#include "server/pages/store.h"

namespace server {
namespace {

constexpr int64_t kDay = 86400, kWeek = 7 * kDay, kWeekend = 2 * kDay;
constexpr int64_t kFirstSaturday = 2 * kDay;  // of 1970

const Interruption kSale{"sale"};
const Rule kPacks{"store", [](const Figures& f, const GameData& data) { return productsIn(f, "sale", data); }};

// Of this weekend or the last one. A script that asks for the sale has it on any day.
int64_t startOf(const WebCall& c) {
  return c.core.setup.with ? c.today() : c.core.now() - (c.core.now() - kFirstSaturday) % kWeek;
}

const Section kAtLogin{Section::Login, [](WebCall& c, Json& answer) { answer.add("deal", dealsOf(c)); }};

}  // namespace

int64_t usualCoinsOf(const jsonw::Value* product) {
  return jsonw::GetInt64(product, "paycoin") * 100 / (100 + jsonw::GetInt64(product, "per"));
}

Json dealsOf(const WebCall& c) {
  std::vector<Json> deals;
  const int64_t start = startOf(c);
  if (!kSale.allowed(c.core) || c.left(start + kWeekend) == 0) return deals;
  for (const int64_t number : kPacks(c.core)) {
    const jsonw::Value* pack = productOf(c.core.data, number);
    deals.push_back(object({{"productid", jsonw::GetString(pack, "productid")},
                            {"no", deals.size() + 1},
                            {"amount", jsonw::GetString(pack, "actamount")},
                            {"coin", jsonw::GetInt64(pack, "paycoin")},
                            {"origin", std::to_string(usualCoinsOf(pack))},
                            {"more", jsonw::GetInt(pack, "per")},
                            {"gem", jsonw::GetInt64(pack, "gem")},
                            {"vippoint", jsonw::GetInt(pack, "vippoint")},
                            {"deal_start", start},
                            {"deal_end", start + kWeekend}}));
  }
  return deals;
}

}  // namespace server
