#include "slot/core/pays/win_ratio.h"

#include <algorithm>
#include <cmath>

namespace {

float seconds(uint64_t win, uint64_t lineBet, int tier, float least) {
  const uint64_t ratio = winRatio(win, lineBet);
  const double counted = ratio == 0 ? 0 : 2 * 0.4342944819032518 * std::log10(static_cast<double>(ratio));
  return std::max(least, static_cast<float>((tier > 0 ? 5 : 0) + 5 * tier + counted));
}

}  // namespace

float countUpSeconds(uint64_t win, uint64_t totalBet, uint64_t lineBet, float least) {
  if (win == 0) return 0;
  const int tier = win >= lineBet * 20000 ? 4
                   : win >= totalBet * 50 ? 3
                   : win >= totalBet * 30 ? 2
                   : win >= totalBet * 10 ? 1
                                          : 0;
  return seconds(win, lineBet, lineBet == 0 || totalBet == 0 ? 0 : tier, least);
}

float shortCountUpSeconds(uint64_t win, uint64_t totalBet, uint64_t lineBet, float least) {
  if (win == 0) return 0;
  const int tier = win >= lineBet * 20000 ? 2 : win >= totalBet * 50 ? 1 : 0;
  return seconds(win, lineBet, lineBet == 0 || totalBet == 0 ? 0 : tier, least);
}
