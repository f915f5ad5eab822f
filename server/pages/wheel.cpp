// The daily wheel. The turn is drawn and paid here; the game lets its wheel stop where the answer says.
#include "server/odds/reels.h"
#include "server/pages/pages.h"

namespace server {
namespace {

// One of the segments' amounts, by their weights.
int64_t drawPay(WebCall& c, const jsonw::Value& rules) {
  const auto pays = jsonw::getArray(rules, "pays")->GetArray();
  uint64_t all = 0;
  for (const jsonw::Value& pay : pays) all += pay[1].GetUint64();
  uint64_t at = odds::below(c.core.random, all);
  for (const jsonw::Value& pay : pays) {
    if (at < pay[1].GetUint64()) return pay[0].GetInt64();
    at -= pay[1].GetUint64();
  }
  return 0;
}

// A turn that is not due yet pays nothing.
Json turn(WebCall& c) {
  const jsonw::Value& rules = c.rules("wheel");
  int64_t spin = 0, level = 0, friends = 0, vip = 0;
  if (c.left(c.player.nextWheel) == 0) {
    spin = drawPay(c, rules);
    level = jsonw::GetInt64(rules, "level") * c.player.level;
    const int64_t counted = std::clamp<int64_t>(c.number("friends"), 0, jsonw::GetInt64(rules, "friends"));
    if (c.player.social) friends = jsonw::GetInt64(rules, "friend") * counted;
    vip = spin * std::max<int64_t>(0, jsonw::GetInt64(c.core.data.vipClass(c.player.vipClass), "dailyspin_per")) / 100;
    c.player.nextWheel = c.core.now() + jsonw::GetInt64(rules, "every");
    c.core.accounts.book(c.player, "wheel", spin + level + friends + vip);
    c.core.accounts.save(c.player);
    c.core.turns[c.player.id] = spin + level + friends + vip;
  }
  return object({{"rep", "dailyspin"},
                 {"kind", 2},
                 {"spinpay", spin},
                 {"levelpay", level},
                 {"friendspay", friends},
                 {"activepay", 0},
                 {"vippay", vip},
                 {"coin", c.player.coin},
                 {"next", c.left(c.player.nextWheel)}});
}

Json wheel(WebCall& c) {
  return c.text("req") == "dailyspin" ? turn(c) : object();
}

const Pages kPages{{"/user/dailyspin2.php", wheel, WebPage::Money}};

}  // namespace

}  // namespace server
