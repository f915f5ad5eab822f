// The question whether the player has fun. Whatever the answer, the first one brings a gift.
#include "server/debug/switches.h"
#include "server/pages/social.h"

namespace server {
namespace {

constexpr int kYes = 3, kNo = 4;  // after a yes the game asks no more
constexpr int kCoins = 10001;     // a gift's event

const Tables kTables{"rating", {"CREATE TABLE rating(user INTEGER PRIMARY KEY, kind INTEGER NOT NULL)"}};
const Interruption kRating{"rating"};
const Rule kPay{"bonus", [](const Figures& f) { return f.object("rating").atLeast("coin", 1); }};

int64_t lastKind(const WebCall& c) {  // 0: never asked
  auto r = c.core.database.select("SELECT kind FROM rating WHERE user = ?", c.player.id);
  return r.next() ? r.number(0) : 0;
}

Json rate(WebCall& c) {
  const int64_t kind = c.number("kind");
  if (kind != kYes && kind != kNo) return object({{"retcode", "fail"}});
  if (lastKind(c) == 0) putInInbox(c, kCoins, kPay(c.core), "Thanks for your feedback!");
  c.core.database.run("INSERT OR REPLACE INTO rating VALUES(?, ?)", c.player.id, kind);
  return object({{"retcode", "ok"}, {"giftcount", inboxOf(c)}});
}

void addLastKind(WebCall& c, Json& answer) {
  answer.add("rateus_bonus", std::to_string(kRating.allowed(c.core) ? lastKind(c) : kYes));
}

const Pages kPages{{"/user/mobilebonus.php", rate, WebPage::Money}};
const Section kAtLogin{Section::Login, addLastKind};

}  // namespace
}  // namespace server
