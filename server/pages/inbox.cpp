// Gifts that wait in the inbox.
#include <algorithm>

#include "server/pages/pages.h"

namespace server {
namespace {

const Tables kTables{"inbox", {R"sql(
CREATE TABLE IF NOT EXISTS gift(
  id INTEGER PRIMARY KEY AUTOINCREMENT, user INTEGER NOT NULL, event INTEGER NOT NULL, pay INTEGER NOT NULL,
  title TEXT NOT NULL, content TEXT NOT NULL, time INTEGER NOT NULL);
CREATE INDEX IF NOT EXISTS gift_user ON gift(user);
)sql"}};

constexpr int64_t kGemEvents[] = {4, 10002, 30001, 30002};

Json list(const WebCall& c) {
  std::vector<Json> gifts;
  auto r = c.core.database.select(
      "SELECT id, event, pay, title, content, time FROM gift WHERE user = ? ORDER BY id LIMIT 50", c.player.id);
  while (r.next()) {
    gifts.push_back(object({{"kind", "gift"},
                            {"id", r.number(0)},
                            {"event", r.number(1)},
                            {"pay", r.number(2)},
                            {"title", r.text(3)},
                            {"content", r.text(4)},
                            {"dt", r.number(5)}}));
  }
  return gifts;
}

struct Present {
  int64_t event = 0, pay = 0;
  bool inGems() const { return std::ranges::count(kGemEvents, event) > 0; }
};

// Out of the inbox and into the balance. A gift that is gone is worth nothing.
Present open(WebCall& c, int64_t id) {
  Present p;
  if (auto r = c.core.database.select("SELECT event, pay FROM gift WHERE id = ? AND user = ?", id, c.player.id);
      r.next()) {
    p = {r.number(0), r.number(1)};
  }
  c.core.database.run("DELETE FROM gift WHERE id = ? AND user = ?", id, c.player.id);
  c.core.accounts.book(c.player, "gift", p.inGems() ? 0 : p.pay, p.inGems() ? p.pay : 0);
  return p;
}

// Only the balance that grew is told; both for a gift that is gone, as the game may have missed the first answer.
Json take(WebCall& c) {
  const int64_t id = c.number("id");
  const Present p = open(c, id);
  Json answer =
      object({{"kind", "gift"}, {"userid", std::to_string(c.player.id)}, {"id", std::to_string(id)}, {"pay", p.pay}});
  if (!p.inGems()) answer.add("coin", std::to_string(c.player.coin));
  if (p.inGems() || p.event == 0) answer.add("gem", std::to_string(c.player.gem));
  return answer;
}

Json inbox(WebCall& c) {
  const std::string kind = c.text("kind"), action = c.text("action");
  if (kind == "all" && action == "get") return list(c);
  if (kind == "gift" && action == "ack") return take(c);
  return inboxOf(c);
}

// A bonus that a game hands over. The prize is settled; the game only plays.
Json coupon(WebCall& c) {
  constexpr int kFirstWheel = 10008, kLastWheel = 10011;
  const Present p = open(c, c.number("giftid"));
  if (p.event < kFirstWheel || p.event > kLastWheel) {
    return object({{"event", p.event}, {"paycoin", p.pay}, {"usercoin", std::to_string(c.player.coin)}});
  }
  c.core.turns[c.player.id] = p.pay;
  return object({{"event", p.event},
                 {"box", object({{"rep", "dailyspin"},
                                 {"kind", 2},
                                 {"spinpay", p.pay},
                                 {"coin", c.player.coin},
                                 {"next", c.left(c.player.nextWheel)}})}});
}

const Pages kPages{{"/user/inbox.php", inbox, WebPage::Money, "userid kind id action ts"},
                   {"/coupon/coupon2.php", coupon, WebPage::Money}};

}  // namespace

Json inboxOf(const WebCall& c) {
  auto r = c.core.database.select("SELECT count(*), max(time) FROM gift WHERE user = ?", c.player.id);
  r.next();
  const FriendGifts friends = friendGiftsOf(c);
  return object({{"kind", "allcount"},
                 {"count", r.number(0)},
                 {"giftnum", friends.taken},
                 {"giftmax", friends.most},
                 {"giftlast", r.number(1)},
                 {"inbox_gifts", friends.waiting}});
}

}  // namespace server
