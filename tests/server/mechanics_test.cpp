// The general mechanics on reels that leave nothing to chance, and wishes on reels that do.
#include "tests/server/odds_machine.h"

namespace {

struct Played : odds::Outcome {
  MachinePtr machine;  // its mechanics' names stand in the events
};

Played played(const std::vector<std::string>& strips, const std::vector<std::string>& free,
              const std::string& mechanics, const std::string& script = "") {
  const MachinePtr m = letterMachine(strips, free, R"(,"jackpots":[{"bets":100}],"mechanics":[)" + mechanics + "]");
  odds::Random random(1);
  odds::Table table;
  if (!m) return {};
  const Played all{odds::spin(*m, {10, 3, script}, table, random), m};
  EXPECT_EQ("", all.unmet);
  for (const odds::Result& r : all.results) EXPECT_EQ("", odds::faultOf(*m, {10, 3}, r));
  return all;
}

TEST(Mechanics, PayAndTellWhatTheyDo) {
  const struct {
    std::string reels, mechanics;  // one letter fills a reel; three lines of AAA pay 150
    std::vector<int64_t> wins;
    std::string list{};
  } cases[] = {
      {"AWA..", R"({"use":"multiply","by":{"4":3},"tell":{"freewheel":["number","cells"]}})", {450}, "[3,1,6,11]"},
      {"AA...", R"({"use":"add","symbol":4,"counts":1,"wholeReels":true,"ontoReels":2})", {150}},
      {"AW...", R"({"use":"grow","symbols":4,"over":"around"})", {900}},
      {"CCA..", R"({"use":"mystery","from":16,"into":2,"tell":{"freewheel@1":"number"}})", {60}, "[0,2]"},
      {"CC...", R"({"use":"count","symbols":16,"prizes":[{"count":5,"bets":2},{"count":7,"jackpot":0}]})", {60}},
      {"CCC..", R"({"use":"count","symbols":16,"prizes":[{"count":5,"bets":2},{"count":7,"jackpot":0}]})", {3000}},
      {"C....", R"({"use":"values","symbols":16,"prizes":[{"lineBets":7}]})", {210}},
      {"AAA..", R"({"use":"pick","on":"win","prizes":[{"times":5}]})", {750}},
      {"C....", R"({"use":"pick","symbols":16,"draws":5,"once":true,"prizes":[{"bets":1},{"bets":2}]})", {90}},
      {"W....", R"({"use":"meter","symbols":4,"full":3},{"use":"pick","on":"meter","prizes":[{"bets":4}]})", {120}},
      {"W....", R"({"use":"meter","symbols":4,"full":4},{"use":"pick","on":"meter","prizes":[{"bets":4}]})", {0}},
      {"W....", R"({"use":"respin","symbols":4,"spins":2,"strips":[[32],[1],[1],[32],[32]]})", {0, 150, 150}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.reels + c.mechanics);
    std::vector<std::string> strips;
    for (const char letter : c.reels) strips.emplace_back(1, letter);
    Played all = played(strips, strips, c.mechanics);
    std::vector<int64_t> wins;
    for (const odds::Result& r : all.results) wins.push_back(r.win);
    ASSERT_EQ(c.wins, wins);
    EXPECT_EQ(c.list, all.results[0].extra["freewheel"]);
  }
}

TEST(Mechanics, WishesReachIntoASeries) {
  const std::vector<std::string> strips(5, "AB..W...S.......");
  const Played all = played(strips, strips, R"({"use":"sticky","symbols":4})", "freespin:4 lose@1 sticky@2");
  ASSERT_EQ(5u, all.results.size());
  EXPECT_EQ(0, all.results[1].win);
  ASSERT_TRUE(all.results[2].happened("sticky"));
  for (const int cell : odds::listOf(all.results[2].happened("sticky")->cells))
    EXPECT_EQ(4, all.results[4].symbols[cell]);
}

TEST(Mechanics, WhatIsCollectedCountsFromTheNextSpin) {
  const Played all = played(std::vector<std::string>(5, "S"), {"A", "A", "B", "C", "."},
                            R"({"use":"collect","symbols":16,"prizes":[{"count":6,"spins":1,"from":2,"into":1}]})");
  ASSERT_EQ(10u, all.results.size());
  EXPECT_EQ(0, all.results[2].win);
  EXPECT_EQ(9, all.results[2].freeSpins);
  EXPECT_EQ(150, all.results[3].win);
}

TEST(Mechanics, TheChoiceOutlastsBeingStored) {
  const MachinePtr m = machineOf(
      R"({"reelCount":1,"rowCount":1,"freespin":{"request":true,"notice":{}},"symbol":{"list":["A","S"],"scatter":[2]}})",
      R"({"lines":[[0]],"linebet":[10],"pay":{"1":[1]},"strips":{"2":1},"freeStrips":{"1":1},"scatter":{"free":[6]},
          "mechanics":[{"use":"choice","options":[{"choice":1},{"choice":3,"divide":3,"times":3}]}]})");
  odds::Random random(1);
  odds::Table table;
  const std::string stored = odds::spin(*m, {10, 1, ""}, table, random).owed.value().text();
  for (const auto& [choice, spins] : {std::pair{0, 6}, {1, 6}, {3, 2}, {99, 6}}) {
    const odds::Outcome all = odds::freeGames(*m, odds::Owed::from(stored), choice, table, random);
    ASSERT_EQ(spins, std::ssize(all.results)) << choice;
    EXPECT_EQ(60, all.results.back().win * spins) << choice;
  }
}

}  // namespace
