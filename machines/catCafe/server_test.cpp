// What Cat Café's server tells of a win that wilds and bells have both multiplied.
#include <gtest/gtest.h>

#include <numeric>

#include "server/odds/evaluator.h"
#include "server/odds/simulator.h"
#include "tests/paths.h"

namespace {

TEST(CatCafeBells, TheWinBeforeThemTimesTheirSumIsTheWin) {
  std::string why;
  const auto m = odds::MachineFolder{"catCafe", sourceDir() + "/machines/catCafe", 55}.load(why);
  ASSERT_TRUE(m) << why;
  odds::Random random(1);
  odds::Table table;
  const odds::Outcome series =
      odds::spin(*m, {m->bets.front(), m->lineCounts.front(), "freespin:2,cats:4 wilds,scatters@1"}, table, random);
  ASSERT_GT(series.results.size(), 1u) << series.unmet;
  const odds::Result& free = series.results[1];
  ASSERT_TRUE(free.happened("wilds") && free.happened("scatters"));

  const odds::Numbers& times = free.happened("scatters")->values;
  int64_t before = 0;
  for (const odds::Pay& pay : free.pays) before += pay.extra.contains("ori") ? pay.extra.at("ori") : pay.before;
  EXPECT_EQ(before * std::reduce(times.begin(), times.end()), free.win);
}

}  // namespace
