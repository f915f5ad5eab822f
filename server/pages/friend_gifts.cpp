// Small gifts between players who signed in with the social service. Each lies in the inbox for some days.
#include <algorithm>

#include "base/numbers.h"
#include "platform/neighbours.h"
#include "server/debug/switches.h"
#include "server/pages/social.h"

namespace server {
namespace {

const Tables kTables{"friend gifts",
                     {R"sql(
CREATE TABLE IF NOT EXISTS friend_gift(
  id INTEGER PRIMARY KEY, user INTEGER NOT NULL, sender INTEGER NOT NULL, time INTEGER NOT NULL,
  taken INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS friend_gift_user ON friend_gift(user);
CREATE INDEX IF NOT EXISTS friend_gift_sender ON friend_gift(sender, user);
)sql",
                      "CREATE TABLE neighbour_day(user INTEGER PRIMARY KEY, day INTEGER NOT NULL)",
                      "ALTER TABLE friend_gift ADD COLUMN request TEXT NOT NULL DEFAULT ''"}};

struct GiftRules {
  int64_t coin, every, keep;  // seconds between two to one friend; seconds that one lies in the inbox
  uint64_t giversADay;        // of the neighbours
};
const Rule kRules{"friends", [](const Figures& f) {
                    const Figures gift = f.object("friendGift");
                    return GiftRules{gift.atLeast("coin", 1), gift.atLeast("every", 1), gift.atLeast("keep", 1),
                                     static_cast<uint64_t>(f.object("neighbours").atLeast("giversADay", 0))};
                  }};

constexpr size_t kMax = 200;      // players or gifts that a request names; further ones are ignored
constexpr size_t kMaxName = 100;  // bytes of a social request's id

// "5,7" as numbers; what is none is left out.
std::vector<int64_t> idsIn(std::string_view text) {
  std::vector<int64_t> ids;
  while (!text.empty() && ids.size() < kMax) {
    const size_t end = std::min(text.find(','), text.size());
    if (const auto id = scanNumber<int64_t>(text.substr(0, end))) ids.push_back(*id);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return ids;
}

Json sentList(WebCall& c) {
  std::vector<Json> gifts;
  auto r =
      c.core.database.select("SELECT user, max(time) FROM friend_gift WHERE sender = ? GROUP BY user", c.player.id);
  while (r.next()) gifts.push_back(object({{"to", std::to_string(r.number(0))}, {"last", r.number(1)}}));
  return object({{"gift", gifts}});
}

bool mayGive(const WebCall& c, int64_t to) {
  const std::optional<Account> friendly = c.core.accounts.find(to);
  if (!c.player.social || !friendly || !friendly->social || to == c.player.id) return false;
  auto r = c.core.database.select("SELECT 1 FROM friend_gift WHERE sender = ? AND user = ? AND abs(time - ?) < ?",
                                  c.player.id, to, c.core.now(), kRules(c.core).every);
  return !r.next();
}

// `request`: the social service's id of the message that tells of the gift.
void deliver(Core& core, int64_t to, int64_t sender, const std::string& request = "") {
  core.database.run("INSERT INTO friend_gift(user, sender, time, request) VALUES(?, ?, ?, ?)", to, sender, core.now(),
                    request);
}

// A neighbour gives one back at once.
Json give(WebCall& c) {
  settleNeighbours(c);
  std::vector<Json> sent;
  const std::string request = c.text("objectid").substr(0, kMaxName);
  for (const int64_t to : idsIn(c.text("tousers"))) {
    const bool allowed = mayGive(c, to);
    if (allowed) deliver(c.core, to, c.player.id, request);
    if (allowed && isNeighbour(to)) deliver(c.core, c.player.id, to);
    sent.push_back(object({{"status", allowed ? "sent" : "fail"}, {"to", std::to_string(to)}}));
  }
  return sent;
}

Json list(WebCall& c) {
  std::vector<Json> gifts;
  const int64_t keep = kRules(c.core).keep;
  auto r = c.core.database.select(
      "SELECT g.sender, coalesce(nullif(a.name, ''), 'A friend'), g.time FROM friend_gift g JOIN account a"
      " ON a.id = g.sender WHERE g.user = ? AND g.taken = 0 AND g.time > ? ORDER BY g.id",
      c.player.id, c.core.now() - keep);
  while (r.next()) {
    gifts.push_back(object({{"type", "3"},
                            {"sender", std::to_string(r.number(0))},
                            {"sender_name", r.text(1)},
                            {"expiry", r.number(2) + keep}}));
  }
  return object({{"recverid", std::to_string(c.player.id)}, {"list", gifts}});
}

// The oldest gift of that sender, or with that request; 0: none.
template <class Value>
int64_t waiting(const WebCall& c, const std::string& column, const Value& value) {
  auto r = c.core.database.select(
      "SELECT id FROM friend_gift WHERE user = ? AND " + column + " = ? AND taken = 0 AND time > ? ORDER BY id LIMIT 1",
      c.player.id, value, c.core.now() - kRules(c.core).keep);
  return r.next() ? r.number(0) : 0;
}

// The gift's coins; 0: there is no such gift, or the day's limit is reached.
int64_t open(const WebCall& c, int64_t id, FriendGifts& today) {
  if (id == 0 || today.taken >= today.most) return 0;
  c.core.database.run("UPDATE friend_gift SET taken = ? WHERE id = ?", c.core.now(), id);
  ++today.taken;
  return kRules(c.core).coin;
}

// One verdict for each sender. A gift that is "gone" has expired, or was paid with an answer that got lost.
Json take(WebCall& c) {
  FriendGifts today = friendGiftsOf(c);
  std::vector<Json> verdicts;
  int64_t total = 0;
  for (const int64_t sender : idsIn(c.text("sender"))) {
    const int64_t id = waiting(c, "sender", sender), pay = open(c, id, today);
    const char* why = pay > 0 ? "" : id != 0 ? "limit" : "gone";
    verdicts.push_back(object({{"ok", int{pay > 0}}, {"msg", why}, {"chips", pay}}));
    total += pay;
  }
  c.core.accounts.book(c.player, "friend gift", total);
  return object({{"totpay", total},
                 {"coin", std::to_string(c.player.coin)},
                 {"giftmax", today.most},
                 {"giftnum", today.taken},
                 {"data", verdicts}});
}

// The same gifts, named by their requests.
Json takeByRequest(WebCall& c) {
  jsonw::Document requests;
  jsonw::parse(requests, c.text("appreqs"));
  FriendGifts today = friendGiftsOf(c);
  Json pays = object();
  int64_t total = 0;
  for (unsigned i = 0; requests.IsArray() && i < std::min<size_t>(requests.Size(), kMax); ++i) {
    const std::string request = jsonw::GetString(requests[i], "reqid").substr(0, kMaxName);
    const int64_t pay = request.empty() ? 0 : open(c, waiting(c, "request", request), today);
    pays.add(request, pay);
    total += pay;
  }
  c.core.accounts.book(c.player, "friend gift", total);
  return object(
      {{"data", pays}, {"totpay", total}, {"coin", std::to_string(c.player.coin)}, {"giftlast", c.core.now()}});
}

Json friendGift(WebCall& c) {
  constexpr struct {
    std::string_view job;
    Json (*run)(WebCall&);
  } kJobs[] = {{"sentlist", sentList}, {"set", give}, {"list", list}, {"get", take}};
  for (const auto& j : kJobs) {
    if (j.job != c.text("job")) continue;
    return object({{"state", object({{"CODE", "OK"}, {"MESSAGE", ""}})}, {"body", j.run(c)}});
  }
  return object({{"state", object({{"CODE", "FAIL"}, {"MESSAGE", "unknown job"}})}});
}

const Pages kPages{
    {"/DVGift.php", friendGift, WebPage::Money},
    {"/user/giftbox.php", takeByRequest, WebPage::Money, "userid proto action giftlast appreqs ts"},
};

// `server set giftsTaken N`: the player has taken so many more today, from nobody in particular.
const Switch kTaken{"giftsTaken", [](Core& core, Account& player, const std::string& value) {
                      const auto count = scanNumber<int>(value);
                      for (int i = 0; i < count.value_or(0); ++i) {
                        core.database.run("INSERT INTO friend_gift(user, sender, time, taken) VALUES(?, 0, ?, ?)",
                                          player.id, core.now(), core.now());
                      }
                      return count.has_value();
                    }};

}  // namespace

void deliverFriendGifts(const WebCall& c) {
  constexpr int64_t kDay = 86400;
  Database& database = c.core.database;
  if (!c.player.social) return;
  if (database.select("SELECT 1 FROM neighbour_day WHERE user = ? AND day = ?", c.player.id, c.today()).next()) return;
  database.run("INSERT OR REPLACE INTO neighbour_day VALUES(?, ?)", c.player.id, c.today());
  settleNeighbours(c);
  const uint64_t givers = kRules(c.core).giversADay;
  const auto first = static_cast<uint64_t>(c.today() / kDay) * givers;  // they take turns
  for (uint64_t i = first; i < first + givers; ++i) {
    deliver(c.core, c.player.id, platform::kPlayingNeighbours[i % platform::kPlayingNeighbours.size()].id);
  }
}

FriendGifts friendGiftsOf(const WebCall& c) {
  auto r = c.core.database.select(
      "SELECT coalesce(sum(taken >= ? AND taken < ?), 0), coalesce(sum(taken = 0 AND time > ?), 0) FROM friend_gift"
      " WHERE user = ?",
      c.today(), c.tomorrow(), c.core.now() - kRules(c.core).keep, c.player.id);
  r.next();
  return {r.number(0), jsonw::GetInt64(c.core.data.vipClass(c.player.vipClass), "friend_gift"), r.number(1)};
}

}  // namespace server
