// Rewards that come back with time: the daily calendar, the welcome days of a new player, the lobby's gauge.
#include "base/numbers.h"
#include "server/debug/switches.h"
#include "server/pages/social.h"
#include "server/pages/wheel.h"

namespace server {
namespace {

// Some days of the calendar also put a coupon into the inbox.
struct Coupon {
  int64_t event = 0;  // 0: none
  std::string title{};
};
const Rule kCoupons{"bonus", [](const Figures& f) {
                      const Figures all = f.object("bonus").object("coupons");
                      std::map<int, Coupon> coupons;
                      for (const std::string& day : all.names()) {
                        const int number = scanNumber<int>(day).value_or(0);
                        if (number < 1) all.fail(day, "is no day");
                        coupons[number] = {all.object(day).number("event"), all.object(day).neededText("title")};
                      }
                      return coupons;
                    }};

int64_t payOf(const odds::Numbers& pays, int day) {  // from 1
  return pays.at(static_cast<size_t>(day - 1));
}

void collected(WebCall& c, int64_t pay) {
  c.player.nextBonus = c.core.now() + kBonusRules(c.core).every;
  c.core.accounts.book(c.player, "bonus", pay);
  c.core.accounts.save(c.player);
}

bool isBoxDay(int day) {
  return day % 2 == 0;
}

// What lies under a box is not told before it is opened.
std::vector<int64_t> knownPays(const WebCall& c, const odds::Numbers& pays) {
  std::vector<int64_t> known;
  for (int day = 1; day <= std::ssize(pays); ++day)
    known.push_back(isBoxDay(day) && day > c.player.welcomeDays ? 0 : payOf(pays, day));
  return known;
}

Coupon couponOf(const WebCall& c, int day) {
  const auto& coupons = kCoupons(c.core);
  const auto found = coupons.find(day);
  return found == coupons.end() ? Coupon{} : found->second;
}

// One welcome day is taken with a click, from a popup that showed it first.
Json welcomeDay(WebCall& c, bool click) {
  const odds::Numbers& pays = kBonusRules(c.core).welcome;
  const int before = c.player.welcomeDays, all = static_cast<int>(pays.size());
  Json answer = object({{"proto", "dailybonus"}, {"kind", "featured"}});
  if (click && c.left(c.player.nextBonus) == 0) {
    const int64_t pay = payOf(pays, ++c.player.welcomeDays);
    collected(c, pay);
    answer.add("pay", pay);
    if (isBoxDay(c.player.welcomeDays)) answer.add("box", std::vector{pay / 2, pay / 4});  // under the boxes not chosen
  }
  return answer.add("old_days", click ? before : 0)
      .add("new_days", c.player.welcomeDays)
      .add("pays", knownPays(c, pays))
      .add("day_left", all - c.player.welcomeDays)
      .add("remain_time", c.left(c.player.nextBonus));
}

// The calendar's day is credited with the question itself; the game shows it then.
Json calendarDay(WebCall& c) {
  const odds::Numbers& pays = kBonusRules(c.core).days;
  const int before = c.player.bonusDay;
  int today = 0;
  int64_t pay = 0;
  if (c.left(c.player.nextBonus) == 0) {
    today = before % static_cast<int>(pays.size()) + 1;
    pay = payOf(pays, today);
    c.player.bonusDay = today;
    collected(c, pay);
    if (const Coupon coupon = couponOf(c, today); coupon.event) putInInbox(c, coupon.event, 0, coupon.title);
  }
  Json table = object();
  for (int day = 1; day <= std::ssize(pays); ++day) {
    table.add(std::to_string(day),
              object({{"kind", 1}, {"pay", payOf(pays, day)}, {"coupon", couponOf(c, day).event}}));
  }
  return object({{"proto", "dailybonus"},
                 {"kind", "normal"},
                 {"remain_time", c.left(c.player.nextBonus)},
                 {"new_days", today},
                 {"old_days", today == 1 ? 0 : before},
                 {"pay", pay},
                 {"inbox", inboxOf(c)},
                 {"table", table}});
}

// The calendar begins on the day after the last welcome day.
Json dailyBonus(WebCall& c) {
  const bool click = c.text("kind") == "clicktoevent";
  const bool welcome = c.player.welcomeDays < std::ssize(kBonusRules(c.core).welcome);
  if (welcome || (c.player.bonusDay == 0 && c.left(c.player.nextBonus) > 0)) return welcomeDay(c, click);
  return click ? object({{"proto", "dailybonus"}, {"kind", "featured"}}) : calendarDay(c);
}

Json timeBonus(WebCall& c) {
  const GaugeRules& rules = kGaugeRules(c.core);
  int64_t pay = 0;
  if (c.text("kind") == "clickevent" && c.left(c.player.nextTime) == 0) {
    const jsonw::Value& vip = c.core.data.vipClass(c.player.vipClass);
    pay = rules.coin * (100 + jsonw::GetInt64(vip, "time_bonus")) / 100;
    c.player.nextTime = c.core.now() + rules.every;
    c.core.accounts.book(c.player, "time", pay);
    c.core.accounts.save(c.player);
  }
  return timeBonusOf(c)
      .add("paycoin", pay)
      .add("usercoin", c.player.coin)
      .add("nextcoin", rules.coin)
      .add("paygem", 0)
      .add("usergem", c.player.gem)
      .add("nextgem", 0);
}

// `server set calendar 6`: the welcome days are over, and so are that many of the calendar; the next one is due.
const Switch kCalendar{"calendar", [](Core& core, Account& player, const std::string& value) {
                         player.welcomeDays = static_cast<int>(kBonusRules(core).welcome.size());
                         player.bonusDay = scanNumber<int>(value).value_or(-1);
                         player.nextBonus = core.now();
                         if (player.bonusDay < 0 || player.bonusDay > std::ssize(kBonusRules(core).days)) return false;
                         core.accounts.save(player);
                         return true;
                       }};

const Pages kPages{
    {"/user/dailybonus_v2.php", dailyBonus, WebPage::Money},
    {"/user/timebonus_v2.php", timeBonus, WebPage::Money},
};

}  // namespace

const Rule<BonusRules> kBonusRules{"bonus", [](const Figures& file) {
                                     const Figures f = file.object("bonus");
                                     return BonusRules{f.atLeast("every", 1), f.atLeast("first", 0),
                                                       f.neededNumbers("welcome"), f.neededNumbers("days")};
                                   }};
const Rule<GaugeRules> kGaugeRules{"bonus", [](const Figures& file) {
                                     const Figures f = file.object("timeBonus");
                                     return GaugeRules{f.atLeast("every", 1), f.atLeast("coin", 1)};
                                   }};

void shortenWaits(WebCall& c) {
  bool changed = false;
  for (const auto& [due, every] : {std::pair{&c.player.nextBonus, kBonusRules(c.core).every},
                                   {&c.player.nextWheel, kWheelRules(c.core).every},
                                   {&c.player.nextTime, kGaugeRules(c.core).every}}) {
    const int64_t latest = c.core.now() + every;
    changed |= *due > latest;
    *due = std::min(*due, latest);
  }
  if (changed) c.core.accounts.save(c.player);
}

Json dailyOf(const WebCall& c) {
  return object(
      {{"dailyspin", object({{"next", c.left(c.player.nextWheel)}})}, {"dailybonus", c.left(c.player.nextBonus)}});
}

Json timeBonusOf(const WebCall& c) {
  return object({{"kind", "time"},
                 {"every", kGaugeRules(c.core).every},
                 {"remain", c.left(c.player.nextTime)},
                 {"indx", 0},
                 {"status", "ok"}});
}

}  // namespace server
