// Gifts that wait in the inbox.
#include "server/web_pages.h"

namespace server {
namespace {

constexpr int kMostGifts = 50;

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

Json take(WebCall& c) {
  int64_t pay = 0;
  const int64_t id = c.number("id");
  if (auto r = c.core.database.select("SELECT pay FROM gift WHERE id = ? AND user = ?", id, c.player.id); r.next()) {
    pay = r.number(0);
  }
  c.core.database.run("DELETE FROM gift WHERE id = ? AND user = ?", id, c.player.id);
  c.core.accounts.book(c.player, "gift", pay);
  return object({{"kind", "gift"},
                 {"userid", std::to_string(c.player.id)},
                 {"id", std::to_string(id)},
                 {"pay", pay},
                 {"coin", std::to_string(c.player.coin)}});
}

Json inbox(WebCall& c) {
  const std::string kind = c.text("kind"), action = c.text("action");
  if (kind == "all" && action == "get") return list(c);
  if (kind == "gift" && action == "ack") return take(c);
  return inboxOf(c);
}

constexpr WebPage kPages[] = {{"/user/inbox.php", inbox}};

}  // namespace

const std::span<const WebPage> inboxPages = kPages;

Json inboxOf(const WebCall& c) {
  auto r = c.core.database.select("SELECT count(*), max(time) FROM gift WHERE user = ?", c.player.id);
  r.next();
  return object({{"kind", "allcount"},
                 {"count", r.number(0)},
                 {"giftnum", 0},  // of friends, today
                 {"giftmax", kMostGifts},
                 {"giftlast", r.number(1)},
                 {"inbox_gifts", 0}});
}

}  // namespace server
