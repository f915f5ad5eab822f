// Every machine that has odds gives back 92 to 96 %, and shows each of its results when asked.
#include <gtest/gtest.h>

#include "server/odds/mechanic.h"
#include "server/odds/simulation.h"
#include "server/odds/simulator.h"
#include "tests/paths.h"

namespace {

class Payback : public testing::TestWithParam<odds::MachineFolder> {
 protected:
  void SetUp() override {
    std::string why;
    m = GetParam().load(why);
    ASSERT_TRUE(m) << why;
  }
  std::shared_ptr<const odds::MachineFile> m;
};

TEST_P(Payback, LiesBetween92And96) {
  const odds::Tally t = odds::simulate(*m, {.spins = 3000000});
  EXPECT_NEAR(0.94, t.payback(), 0.02);
  EXPECT_LT(t.wins.error(), 0.005) << "too much of it lies in rare wins";
  for (const auto& [choice, worth] : t.choices) {
    const odds::Mean& first = t.choices.begin()->second;
    EXPECT_NEAR(first.value(), worth.value(), 0.02 * first.value() + worth.error() + first.error()) << choice;
  }
}

TEST_P(Payback, HoldsAtTheHighestBet) {
  const odds::Tally t = odds::simulate(*m, {.spins = 1000000, .bet = m->bets.back()});
  EXPECT_NEAR(0.94, t.payback(), 0.02 + t.wins.error());
}

TEST_P(Payback, OwnResultsFallAndAreSound) {
  std::vector<std::string> names = {"lose", "win", "bigwin"};
  for (const auto& mechanic : m->rules().mechanics) {
    for (const auto& result : mechanic->results) names.push_back(result.name);
  }
  for (size_t tier = 0; tier < m->jackpots.size(); ++tier) names.push_back("jackpot:" + std::to_string(tier));
  names.resize(names.size() + 1000);  // and as chance has it
  odds::Random random(1);
  for (const int64_t bet : {m->bets.front(), m->bets.back()}) {
    const odds::Stake stake{bet, m->lineCounts.front()};
    odds::Table table;
    for (const std::string& name : names) {
      std::vector<odds::Outcome> all = {odds::spin(*m, {bet, stake.line, name}, table, random)};
      if (all[0].owed) all.push_back(odds::freeGames(*m, *all[0].owed, 0, table, random));
      for (const odds::Outcome& outcome : all) {
        ASSERT_EQ("", outcome.unmet) << "never falls";
        for (const odds::Result& r : outcome.results) ASSERT_EQ("", odds::faultOf(*m, stake, r)) << name;
      }
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Machines, Payback, testing::ValuesIn(odds::machineFolders(sourceDir())),
                         [](const auto& one) { return one.param.name; });

}  // namespace
