// What only Sushi Train does: the belts stop on the answer, tease with the reels and take part in pays.
#include "machines/sushiTrain/theme.h"

#include "slot/core/reels/batch_reel.h"
#include "tests/machines/machine_test.h"

namespace {

class SushiTrain : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("sushiTrain")); }
  engine::Node* plate(int reel, int row = 1) {
    return static_cast<VorazoDavod*>(machine)->smallReel(reel)->getSymbolNode(row);
  }
  int id(int reel, int row) { return plate(reel, row)->userObject<SymbolData>()->id; }
};

TEST_F(SushiTrain, BeltsStopOnTheAnswerBetweenTheirOpposites) {
  const std::pair<std::string, std::vector<int>> spins[] = {
      {"[4194304,4096,4096,65536,8192]", {4194304, 4096, 4096, 65536, 8192}},
      {"[4096,4096,4096,4096]", {8192, 8192, 8192, 8192, 8192}}};
  for (const auto& [sent, cells] : spins) {
    answer({.more = "\"freewheel\":" + sent});
    ASSERT_TRUE(finish());
    for (int reel = 0; reel < 5; ++reel) {
      EXPECT_EQ(id(reel, 1), cells[reel]) << sent;
      for (const int row : {0, 2}) EXPECT_NE(id(reel, row) == 4096, cells[reel] == 4096) << sent;
    }
  }
}

TEST_F(SushiTrain, ScattersOnBeltsTeaseLikeThoseOnReels) {
  const struct {
    std::vector<int> scatters;
    std::string belts;
    std::vector<bool> teased;
  } spins[] = {{{}, "[4194304,4096,4194304,4096,4096]", {0, 0, 0, 0, 1}},
               {{0}, "[4194304,4096,4096,4096,4096]", {0, 0, 1, 1, 1}},
               {{0}, "[4096,4194304,4096,4194304,4096]", {0, 0, 0, 0, 0}}};
  for (const auto& s : spins) {
    answer({.scatters = s.scatters, .more = "\"freewheel\":" + s.belts});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(machine->plan().reelAccelFlags, s.teased) << s.belts;
    ASSERT_TRUE(hurry());
  }
}

TEST_F(SushiTrain, ALineMovesOnlyTheMultipliersBesideIt) {
  answer({.pays = {{0, 20, {5, 6, 7}}}, .more = R"("freewheel":[4194304,16384,4096,8192,4096])"});
  ASSERT_TRUE(reach(Step::Count));
  for (int reel = 0; reel < 5; ++reel) EXPECT_EQ(plate(reel)->runningActions() > 0, reel == 1) << reel;
}

}  // namespace
