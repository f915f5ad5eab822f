// Rewards that come back with time: the daily calendar, the welcome days of a new player, the lobby's gauge.
#include "server/pages/pages.h"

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

// One welcome day is taken with a click, from a popup that showed it first.
Json welcomeDay(WebCall& c, bool click) {
  const jsonw::Value& pays = days(c, "welcome");
  const int before = c.player.welcomeDays, all = static_cast<int>(pays.Size());
  Json answer = object({{"proto", "dailybonus"}, {"kind", "featured"}});
  if (click && c.left(c.player.nextBonus) == 0) {
    const int64_t pay = payOf(pays, ++c.player.welcomeDays);
    collected(c, pay);
    answer.add("pay", pay);
    if (c.player.welcomeDays % 2 == 0) answer.add("box", std::vector{pay / 2, pay / 4});  // under the boxes not chosen
  }
  return answer.add("old_days", click ? before : 0)
      .add("new_days", c.player.welcomeDays)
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
  }
  Json table = object();
  for (int day = 1; day <= static_cast<int>(pays.Size()); ++day) {
    table.add(std::to_string(day), object({{"kind", 1}, {"pay", payOf(pays, day)}}));
  }
  return object({{"proto", "dailybonus"},
                 {"kind", "normal"},
                 {"remain_time", c.left(c.player.nextBonus)},
                 {"new_days", today},
                 {"old_days", today == 1 ? 0 : before},
                 {"pay", pay},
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

const Pages kPages{
    {"/user/dailybonus_v2.php", dailyBonus, WebPage::Money},
    {"/user/timebonus_v2.php", timeBonus, WebPage::Money},
};

}  // namespace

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
