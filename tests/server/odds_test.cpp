// What a machine pays: screens worked out by hand, series whose every coin is known, and the return over all stops.
#include <cmath>

#include "server/odds/reels.h"
#include "tests/server/odds_machine.h"

namespace {

using odds::Stake;

constexpr Stake kThreeLines{10, 3};
const std::vector<std::string> kQuiet(5, "."), kAllA(5, "A"), kAllScatter(5, "S");

uint64_t bits(const std::vector<int>& cells) {
  uint64_t all = 0;
  for (const int cell : cells) all |= uint64_t{1} << cell;
  return all;
}

struct Expected {
  int line;
  std::vector<int> cells;
  int64_t pay;
};
struct Screen {
  const char* what;
  const char* rows;
  std::vector<Expected> pays;
  int freeSpins = 0;
};

void expectPays(const odds::MachineFile& machine, const Stake& stake, const Screen& s) {
  SCOPED_TRACE(s.what);
  const odds::Result r = odds::judge(machine, stake, screen(s.rows));
  ASSERT_EQ(s.pays.size(), r.pays.size());
  int64_t sum = 0;
  for (size_t i = 0; i < s.pays.size(); ++i) {
    EXPECT_EQ(s.pays[i].line, r.pays[i].line);
    EXPECT_EQ(bits(s.pays[i].cells), r.pays[i].cells);
    EXPECT_EQ(s.pays[i].pay, r.pays[i].pay);
    sum += s.pays[i].pay;
  }
  EXPECT_EQ(sum, r.win);
  EXPECT_EQ(s.freeSpins, r.freeSpins);
}

TEST(Odds, ScreensPayWhatTheTableSays) {
  const MachinePtr m = letterMachine(kQuiet, kQuiet);
  const Screen screens[] = {
      {"three from the left", "..... AAA.. .....", {{0, {5, 6, 7}, 50}}},
      {"not from the second reel on", "..... .AAAA .....", {}},
      {"wilds stand for the symbol", "..... WAWAA .....", {{0, {5, 6, 7, 8, 9}, 1000}}},
      {"wilds alone pay more", "..... WWWA. .....", {{0, {5, 6, 7}, 300}}},
      {"the longer run pays more", "..... WWWB. .....", {{0, {5, 6, 7, 8}, 400}}},
      {"a scatter ends the run, two of B pay", "..... BBSB. .....", {{0, {5, 6}, 20}}},
      {"a bonus symbol ends the run", "..... AACAA .....", {}},
      {"a wild is no scatter", "..... SWS.. .....", {}},
      {"two lines", "BBB.. AAA.. .....", {{0, {5, 6, 7}, 50}, {1, {0, 1, 2}, 100}}},
      {"down and up again", "A.... .W.A. ..A..", {{2, {0, 6, 12, 8}, 200}}},
      {"scatters anywhere", "S.... ..S.. ....S", {{-1, {0, 7, 14}, 60}}, 8},
      {"more scatters than the list knows", "S.S.S .S.S. .....", {{-1, {0, 2, 4, 6, 8}, 300}}, 8},
  };
  for (const Screen& s : screens) expectPays(*m, kThreeLines, s);
  expectPays(*m, {100, 1}, {"only the lines that were paid for", "BBB.. AAA.. .....", {{0, {5, 6, 7}, 500}}});

  const MachinePtr hidden = letterMachine(kQuiet, kQuiet, R"(,"rows":[0,1])");
  expectPays(*hidden, kThreeLines, {"the last row only looks on", "S.... ..S.. ....S", {}});
}

TEST(Odds, AFreeSeriesPaysEverySpin) {
  odds::Random random(1);
  odds::Table table;
  // Fifteen scatters pay ten charges; each free spin then shows A everywhere: a hundred line bets on three lines.
  const odds::Outcome all = odds::spin(*letterMachine(kAllScatter, kAllA), {10, 3, ""}, table, random);
  ASSERT_EQ(9u, all.results.size());
  for (int i = 0; i < 9; ++i) {
    EXPECT_EQ(8, all.results[i].freeSpins);
    EXPECT_EQ(i, all.results[i].freeIndex);
    EXPECT_EQ(i == 0 ? 300 : 3000, all.results[i].win);
  }
  // Scatters in free spins add spins, up to a hundred in all.
  const odds::Outcome longest = odds::spin(*letterMachine(kAllScatter, kAllScatter), {10, 3, ""}, table, random);
  ASSERT_EQ(101u, longest.results.size());
  EXPECT_EQ(16, longest.results[1].freeSpins);
  EXPECT_EQ(100, longest.results[100].freeSpins);
}

struct Mean {
  double win = 0, freeSpins = 0;  // per spin; win in charges
};

Mean everyStop(const odds::MachineFile& m, const odds::Strips& strips, const std::vector<size_t>& lengths) {
  std::vector<size_t> stops(lengths.size());
  int64_t count = 0, win = 0, free = 0;
  for (size_t reel = 0; reel < lengths.size();) {
    odds::Symbols shown(15);
    for (int i = 0; i < 5; ++i) odds::stopReel(m, strips[i], i, stops[i], shown);
    const odds::Result r = odds::judge(m, kThreeLines, shown);
    ++count, win += r.win, free += r.freeSpins;
    for (reel = 0; reel < lengths.size() && ++stops[reel] == lengths[reel]; ++reel) stops[reel] = 0;
  }
  const double n = static_cast<double>(count);
  EXPECT_NEAR(static_cast<double>(win) / n / kThreeLines.charge(), odds::exactWorth(m, strips).value().bets, 1e-9);
  return {static_cast<double>(win) / n / kThreeLines.charge(), static_cast<double>(free) / n};
}

// A spin returns what it pays and the series it wins, each spin of which may win more of them.
double exactReturn(const Mean& paid, const Mean& free) {
  return paid.win + paid.freeSpins * free.win / (1 - free.freeSpins);
}

void expectPlayedReturn(const odds::MachineFile& m, double exact) {
  constexpr int kSpins = 400000;
  odds::Random random(11);
  odds::Table table;
  double sum = 0, squares = 0;
  for (int i = 0; i < kSpins; ++i) {
    double win = 0;
    for (const odds::Result& r : odds::spin(m, {10, 3, ""}, table, random).results) win += static_cast<double>(r.win);
    win /= static_cast<double>(kThreeLines.charge());
    sum += win, squares += win * win;
  }
  const double mean = sum / kSpins, error = std::sqrt((squares / kSpins - mean * mean) / kSpins);
  EXPECT_LT(error, 0.02);
  EXPECT_NEAR(exact, mean, 3 * error);
}

TEST(Odds, LongPlayReturnsWhatAllStopsPromise) {
  const MachinePtr one = machineOf(
      R"({"reelCount":5,"rowCount":3,"freespin":{"notice":{"layer":"notice"}},
          "symbol":{"list":["s01","s02","s03","s04","s05","s06","s07","s08"],"wild":[64],"scatter":[128]},
          "reel":{"reelArray":[[1,2,4,8,16,32,64,128],[2,4,8,16,32,64,128,1],[4,8,16,32,64,128,1,2],
                               [8,16,32,64,1,2,4],[16,32,64,1,2,4,8]]}})",
      R"({"lines":[[5,6,7,8,9],[0,1,2,3,4],[10,11,12,13,14]],"linebet":[10],
          "pay":{"1":[0,0,5,10,25],"32":[0,0,10,40,150],"64":[0,0,20,100,500]},
          "scatter":{"pay":[0,0,2],"free":[0,0,5]}})");
  const Mean all = everyStop(*one, one->rules().strips, {8, 8, 8, 7, 7});
  EXPECT_DOUBLE_EQ(51243.0 / 75264, all.win);  // coins won and staked on all 25,088 stops
  EXPECT_DOUBLE_EQ(6615.0 / 25088, all.freeSpins);
  expectPlayedReturn(*one, exactReturn(all, all));

  // Free spins roll on strips of their own, where no third scatter lies.
  const MachinePtr two = letterMachine({"AB.W..S.", ".B.A.CW..", "A.S.B.W.", "B.A.W..", "A.B..WS."},
                                       {"AB.W.", "B.A.W.S", "A.S.B.W", ".BWA.W", "A.B.W"});
  expectPlayedReturn(*two, exactReturn(everyStop(*two, two->rules().strips, {8, 9, 8, 7, 8}),
                                       everyStop(*two, two->rules().freeStrips, {5, 7, 7, 6, 5})));
}

// What players put in comes out again: prizes and the present value are the starting values and the part of each
// charge.
TEST(Odds, JackpotsLoseNoCoin) {
  const MachinePtr m = letterMachine(kQuiet, kQuiet,
                                     R"(,"jackpots":[{"start":500,"rate":0.01},{"start":9000,"rate":0.5}],
                                         "mechanics":[{"use":"jackpot","oddsRiseTo":1500,"mostOften":1,"shows":16}])");
  constexpr int kSpins = 10000;
  odds::Random random(3);
  odds::Table table;
  double paid = 0, hits = 0;
  for (int i = 0; i < kSpins; ++i) {
    const odds::Result r = odds::spin(*m, {10, 3, ""}, table, random).results.front();
    paid += static_cast<double>(r.win), hits += r.win > 0;
    ASSERT_EQ("", odds::faultOf(*m, kThreeLines, r));
  }
  EXPECT_NEAR(kSpins * 30 / 1500, hits, 45);
  EXPECT_NEAR(9000 * (hits + 1) + kSpins * 30 * 0.5, paid + table.jackpots[1], hits);  // fractions stay with the casino
  EXPECT_NEAR(500 + kSpins * 30 * 0.01, table.jackpots[0], 0.001);
}

}  // namespace
