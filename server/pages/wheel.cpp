// The daily wheel. Free, bought and given turns are drawn and paid here; the game lets its wheel stop where the answer
// says.
#include "server/pages/wheel.h"

#include <random>

#include "server/odds/reels.h"
#include "server/pages/store.h"

namespace server {
namespace {

constexpr int kFreeCoupon = 10008;

// A player's last free turn. It pays once more, for telling friends or for a video ad; then its pay here is 0.
const Tables kTables{"wheel", {R"sql(
CREATE TABLE wheel_chance(
  id INTEGER PRIMARY KEY AUTOINCREMENT, user INTEGER NOT NULL UNIQUE, otp TEXT NOT NULL, pay INTEGER NOT NULL);
)sql"}};

// One of the segments' amounts, by their weights.
int64_t drawPay(WebCall& c) {
  const std::vector<odds::Numbers>& pays = kWheelRules(c.core).pays;
  int64_t all = 0;
  for (const odds::Numbers& pay : pays) all += pay[1];
  auto at = static_cast<int64_t>(odds::below(c.core.random, static_cast<uint64_t>(all)));
  for (const odds::Numbers& pay : pays) {
    if (at < pay[1]) return pay[0];
    at -= pay[1];
  }
  return 0;
}

// Gives the word that names the turn when friends have been told.
std::string keepTurn(WebCall& c, int64_t pay) {
  std::random_device random;
  const std::string otp = std::to_string(uint64_t{random()} << 32 | random());
  c.core.database.run("INSERT OR REPLACE INTO wheel_chance(user, otp, pay) VALUES(?, ?, ?)", c.player.id, otp, pay);
  return otp;
}

// The player has told their friends of the turn: it pays once more.
Json takeChance(WebCall& c) {
  int64_t pay = 0;
  if (auto r = c.core.database.select("SELECT pay FROM wheel_chance WHERE user = ? AND id = ? AND otp = ?", c.player.id,
                                      c.number("shareid"), c.text("otp"));
      r.next())
    pay = r.number(0);
  if (pay > 0) {
    endChance(c, c.number("shareid"));
    c.core.accounts.book(c.player, "wheel", pay);
  }
  return object({{"rep", "2xchance"}, {"pay", pay}, {"coin", std::to_string(c.player.coin)}});
}

struct Prize {  // of a free turn
  int64_t spin = 0, level = 0, friends = 0, vip = 0;
  int64_t sum() const { return spin + level + friends + vip; }
};

Prize drawPrize(WebCall& c, int64_t friends) {
  const WheelRules& rules = kWheelRules(c.core);
  const int64_t counted = std::clamp<int64_t>(friends, 0, rules.friends);
  const int64_t more = jsonw::GetInt64(c.core.data.vipClass(c.player.vipClass), "dailyspin_per");
  const int64_t spin = drawPay(c);
  return {.spin = spin,
          .level = rules.aLevel * c.player.level,
          .friends = c.player.social ? rules.aFriend * counted : 0,
          .vip = spin * std::max<int64_t>(0, more) / 100};
}

Json turnAnswer(WebCall& c, const Prize& prize) {
  Json answer = object({{"rep", "dailyspin"},
                        {"kind", 2},
                        {"spinpay", prize.spin},
                        {"levelpay", prize.level},
                        {"friendspay", prize.friends},
                        {"activepay", 0},
                        {"vippay", prize.vip},
                        {"coin", c.player.coin},
                        {"next", c.left(c.player.nextWheel)}});
  if (prize.spin > 0) {
    const std::string otp = keepTurn(c, prize.sum());
    answer.add("shareid", lastTurn(c).id).add("otp", otp);
  }
  return answer;
}

// A turn that is not due yet pays nothing.
Json turn(WebCall& c) {
  Prize prize;
  if (c.left(c.player.nextWheel) == 0) {
    prize = drawPrize(c, c.number("friends"));
    c.player.nextWheel = c.core.now() + kWheelRules(c.core).every;
    c.core.accounts.book(c.player, "wheel", prize.sum());
    c.core.accounts.save(c.player);
  }
  return turnAnswer(c, prize);
}

Json wheel(WebCall& c) {
  const std::string wish = c.text("req");
  return wish == "dailyspin" ? turn(c) : wish == "2xchance" ? takeChance(c) : object();
}

// ---- Runs of turns

// By its product or its coupon; null: there is none.
const WheelRun* runOf(const WebCall& c, int64_t WheelRun::*by, int64_t number) {
  const std::vector<WheelRun>& runs = kWheelRules(c.core).runs;
  const auto found = std::ranges::find(runs, number, by);
  return found == runs.end() ? nullptr : &*found;
}

Json runAnswer(const WebCall& c, const std::vector<Json>& turns, int64_t total) {
  return object({{"retcode", "success"}, {"data", turns}, {"totalpay", total}, {"coin", c.player.coin}});
}

// The wheel's second segment pays more in the longer runs.
Json playRun(WebCall& c, const WheelRun& run) {
  const jsonw::Value& prizes = c.core.data.prizes();
  const int64_t second = prizes["wheel"][1].GetInt64();
  const std::string length = std::to_string(run.turns);
  const int64_t more = jsonw::GetInt64(jsonw::getObject(prizes, "second"), length.c_str(), second);
  std::vector<Json> turns;
  int64_t total = 0;
  for (int i = 0; i < run.turns; ++i) {
    const int64_t drawn = drawPay(c), pay = drawn == second ? more : drawn;
    turns.push_back(object({{"spinpay", pay}}));
    total += pay;
  }
  c.core.accounts.book(c.player, "wheel", total);
  return runAnswer(c, turns, total);
}

// Once for each purchase; after that a run without turns.
Json boughtRun(WebCall& c) {
  const std::optional<Purchase> purchase = findPurchase(c, c.text("payid"));
  const WheelRun* run = purchase ? runOf(c, &WheelRun::product, purchase->product) : nullptr;
  if (!run) return object({{"retcode", "fail"}});
  if (!purchase->open) return runAnswer(c, {}, 0);
  closePurchase(c, purchase->id);
  return playRun(c, *run);
}

const OnPurchase kKeepOpen{[](WebCall& c, Purchase& p) { p.open = p.open || runOf(c, &WheelRun::product, p.product); }};

const Pages kPages{
    {"/user/dailyspin2.php", wheel, WebPage::Money},
    {"/user/dailyspinpay.php", boughtRun, WebPage::Money},
};

// The game's wheel can only stop on what stands on it.
void checkPays(const Figures& f, const std::vector<odds::Numbers>& pays, const GameData& data) {
  odds::Numbers segments;
  if (const jsonw::Value* wheel = jsonw::getArray(data.prizes(), "wheel")) {
    for (const jsonw::Value& one : wheel->GetArray()) segments.push_back(one.IsInt64() ? one.GetInt64() : 0);
  }
  for (const odds::Numbers& pay : pays) {
    if (pay.size() != 2 || pay[1] < 1) f.fail("pays", "needs coins and weight of each segment");
    if (std::ranges::count(segments, pay[0]) == 0) f.fail("pays", "no segment shows " + std::to_string(pay[0]));
  }
  if (pays.empty() || segments.size() < 2) f.fail("pays", "there is no wheel");
}

}  // namespace

const Rule<WheelRules> kWheelRules{
    "wheel", [](const Figures& file, const GameData& data) {
      const Figures f = file.object("wheel");
      WheelRules rules{f.atLeast("every", 1),
                       f.atLeast("first", 0),
                       f.atLeast("level", 0),
                       f.atLeast("friend", 0),
                       f.atLeast("friends", 0),
                       f.lists("pays"),
                       {}};
      checkPays(f, rules.pays, data);
      for (const Figures& run : f.objects("runs")) {
        rules.runs.push_back({productsIn(run, "product", data).front(), run.number("coupon"), run.atLeast("turns", 1)});
      }
      return rules;
    }};

WheelTurn lastTurn(const WebCall& c) {
  auto r = c.core.database.select("SELECT id, pay FROM wheel_chance WHERE user = ?", c.player.id);
  return r.next() ? WheelTurn{r.number(0), r.number(1)} : WheelTurn{};
}

void endChance(const WebCall& c, int64_t turn) {
  c.core.database.run("UPDATE wheel_chance SET pay = 0 WHERE user = ? AND id = ?", c.player.id, turn);
}

bool isWheelCoupon(const WebCall& c, int64_t event) {
  return event == kFreeCoupon || runOf(c, &WheelRun::coupon, event);
}

Json turnsOfCoupon(WebCall& c, int64_t event, int64_t settled) {
  if (const WheelRun* run = runOf(c, &WheelRun::coupon, event)) return playRun(c, *run);
  const Prize prize = settled > 0 ? Prize{.spin = settled} : drawPrize(c, c.number("active"));
  c.core.accounts.book(c.player, "wheel", prize.sum() - settled);
  return turnAnswer(c, prize);
}

}  // namespace server
