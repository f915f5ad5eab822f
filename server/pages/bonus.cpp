// Rewards that come back with time: the daily calendar, the welcome days of a new player, the lobby's gauge.
#include "base/numbers.h"
#include "server/debug/switches.h"
#include "server/pages/social.h"

namespace server {
namespace {

const jsonw::Value& days(const WebCall& c, const char* name) {
  return *jsonw::getArray(c.rules("bonus"), name);
}

int64_t payOf(const jsonw::Value& list, int day) {  // from 1
  return list[static_cast<rapidjson::SizeType>(day - 1)].GetInt64();
}

void collected(WebCall& c, int64_t pay) {
  c.player.nextBonus = c.core.now() + jsonw::GetInt64(c.rules("bonus"), "every");
  c.core.accounts.book(c.player, "bonus", pay);
  c.core.accounts.save(c.player);
}

bool isBoxDay(int day) {
  return day % 2 == 0;
}

// What lies under a box is not told before it is opened.
std::vector<int64_t> knownPays(const WebCall& c, const jsonw::Value& pays) {
  std::vector<int64_t> known;
  for (int day = 1; day <= static_cast<int>(pays.Size()); ++day)
    known.push_back(isBoxDay(day) && day > c.player.welcomeDays ? 0 : payOf(pays, day));
  return known;
}

// Some days of the calendar also put a coupon into the inbox. Null: not this one.
const jsonw::Value* couponOf(const WebCall& c, int day) {
  return jsonw::getObject(jsonw::getObject(c.rules("bonus"), "coupons"), std::to_string(day));
}

// One welcome day is taken with a click, from a popup that showed it first.
Json welcomeDay(WebCall& c, bool click) {
  const jsonw::Value& pays = days(c, "welcome");
  const int before = c.player.welcomeDays, all = static_cast<int>(pays.Size());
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
  const jsonw::Value& pays = days(c, "days");
  const int before = c.player.bonusDay;
  int today = 0;
  int64_t pay = 0;
  if (c.left(c.player.nextBonus) == 0) {
    today = before % static_cast<int>(pays.Size()) + 1;
    pay = payOf(pays, today);
    c.player.bonusDay = today;
    collected(c, pay);
    if (const jsonw::Value* coupon = couponOf(c, today)) {
      putInInbox(c, jsonw::GetInt64(coupon, "event"), 0, jsonw::GetString(coupon, "title"));
    }
  }
  Json table = object();
  for (int day = 1; day <= static_cast<int>(pays.Size()); ++day) {
    table.add(std::to_string(day),
              object({{"kind", 1}, {"pay", payOf(pays, day)}, {"coupon", jsonw::GetInt(couponOf(c, day), "event")}}));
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
  const bool welcome = c.player.welcomeDays < static_cast<int>(days(c, "welcome").Size());
  if (welcome || (c.player.bonusDay == 0 && c.left(c.player.nextBonus) > 0)) return welcomeDay(c, click);
  return click ? object({{"proto", "dailybonus"}, {"kind", "featured"}}) : calendarDay(c);
}

Json timeBonus(WebCall& c) {
  const jsonw::Value& rules = c.rules("timeBonus");
  int64_t pay = 0;
  if (c.text("kind") == "clickevent" && c.left(c.player.nextTime) == 0) {
    const jsonw::Value& vip = c.core.data.vipClass(c.player.vipClass);
    pay = jsonw::GetInt64(rules, "coin") * (100 + jsonw::GetInt64(vip, "time_bonus")) / 100;
    c.player.nextTime = c.core.now() + jsonw::GetInt64(rules, "every");
    c.core.accounts.book(c.player, "time", pay);
    c.core.accounts.save(c.player);
  }
  return timeBonusOf(c)
      .add("paycoin", pay)
      .add("usercoin", c.player.coin)
      .add("nextcoin", jsonw::GetInt64(rules, "coin"))
      .add("paygem", 0)
      .add("usergem", c.player.gem)
      .add("nextgem", 0);
}

// `server set calendar 6`: the welcome days are over, and so are that many of the calendar; the next one is due.
const Switch kCalendar{
    "calendar", [](Core& core, Account& player, const std::string& value) {
      const jsonw::Value* rules = jsonw::getObject(core.data.rules(), "bonus");
      player.welcomeDays = static_cast<int>(jsonw::getArray(rules, "welcome")->Size());
      player.bonusDay = scanNumber<int>(value).value_or(-1);
      player.nextBonus = core.now();
      if (player.bonusDay < 0 || player.bonusDay > static_cast<int>(jsonw::getArray(rules, "days")->Size()))
        return false;
      core.accounts.save(player);
      return true;
    }};

const Pages kPages{
    {"/user/dailybonus_v2.php", dailyBonus, WebPage::Money},
    {"/user/timebonus_v2.php", timeBonus, WebPage::Money},
};

}  // namespace

void shortenWaits(WebCall& c) {
  bool changed = false;
  for (const auto& [due, bonus] :
       {std::pair{&c.player.nextBonus, "bonus"}, {&c.player.nextWheel, "wheel"}, {&c.player.nextTime, "timeBonus"}}) {
    const int64_t latest = c.core.now() + jsonw::GetInt64(c.rules(bonus), "every");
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
                 {"every", jsonw::GetInt64(c.rules("timeBonus"), "every")},
                 {"remain", c.left(c.player.nextTime)},
                 {"indx", 0},
                 {"status", "ok"}});
}

}  // namespace server
