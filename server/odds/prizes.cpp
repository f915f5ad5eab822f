#include "server/odds/prizes.h"

#include <cmath>

namespace odds {

Prize::Prize(const Figures& f)
    : bets(f.real("bets")),
      lineBets(f.count("lineBets")),
      jackpot(static_cast<int>(f.count("jackpot", -1))),
      spins(f.count("spins")),
      times(f.count("times", 1)),
      seriesTimes(f.count("seriesTimes")),
      again(f.count("again")),
      count(f.count("count")) {
  if (jackpot >= std::ssize(f.machine().jackpots)) f.fail("jackpot", "there is no such tier");
  if (f.has("line")) line = f.number("line");
  if (line >= 0) f.fail("line", "must be below 0");
  for (const char* name : {"seriesTimes", "times", "spins", "lineBets", "jackpot", "count", "bucks", "value"}) {
    value = f.number(name, value ? value : std::llround(bets));  // the last that is given
  }
  if (f.has("bucks") || count > 0 || jackpot >= 0) bucks = f.number("bucks", count > 0 ? count : jackpot);
}

int64_t Prize::coins(const Stake& stake) const {
  return std::llround(bets * static_cast<double>(stake.charge())) + lineBets * stake.bet;
}

Prizes::Prizes(const Figures& f, std::string_view name)
    : line_(static_cast<int>(f.number("line", Pay::Bonus))), hidden_(f.flag("hidden")) {
  for (const Figures& one : f.objects(name)) {
    all.emplace_back(one);
    weights.push_back(one.count("weight", 1));
    jackpots_ |= all.back().jackpot >= 0;
  }
  if (all.empty() || std::ranges::max(weights) == 0) f.fail(name, "gives nothing a chance");
  if (line_ >= 0) f.fail("line", "must be below 0");
}

size_t Prizes::draw(Turn& t, const Numbers& among) const {
  const size_t drawn = t.draw(among);
  if (!jackpots_) return drawn;
  const auto worth = [&](size_t i) {
    return all[i].jackpot < 0 ? 0 : static_cast<double>(t.jackpotValue(all[i].jackpot));
  };
  double sum = 0, lots = 0;
  for (size_t i = 0; i < all.size(); ++i) {
    sum += static_cast<double>(among[i]) * worth(i), lots += static_cast<double>(among[i]);
  }
  t.expectJackpots(sum / std::max(lots, 1.0) - worth(drawn));
  return drawn;
}

void Prizes::give(Turn& t, const Prize& prize, Event& event) const {
  std::vector<Pay>& pays = t.result.pays;
  for (Pay& p : pays) t.multiply(p, p.line >= 0 ? prize.times : 1);
  t.addSpins(prize.spins);
  if (prize.seriesTimes > 0) t.series.times = static_cast<int>(prize.seriesTimes);
  int64_t coins = prize.coins(t.stake);
  if (coins > 0 || prize.jackpot >= 0) {
    const auto joined = std::ranges::find_if(
        pays, [&](const Pay& p) { return !prize.line && p.mechanic == event.mechanic && p.line == line_; });
    Pay& pay = joined != pays.end() ? *joined : t.pay(static_cast<int>(prize.line.value_or(line_)), event.cells, 0);
    const int64_t before = pay.pay;
    pay.pay += coins, pay.before += coins, pay.hidden = hidden_;
    if (prize.jackpot >= 0) t.addJackpot(pay, prize.jackpot);
    if (prize.bucks) pay.extra["bucks"] = *prize.bucks;
    coins = pay.pay - before;
  }
  event.coins += coins;
  event.values.push_back(prize.value);
  event.prizes.push_back(coins);
}

}  // namespace odds
