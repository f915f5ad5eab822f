// What is reckoned before a spin moves: how far reels roll, how long a win is counted.
#include <gtest/gtest.h>

#include "slot/core/pays/win_ratio.h"
#include "slot/core/reels/spin_plan.h"

namespace {

constexpr SpinPlan::Reels kFive{.count = 5, .rows = 3, .type = 0, .acc = 0.2f};

std::vector<int> lengths(LengthSpec record, std::vector<int> teased, SpinPlan::Reels reels = kFive,
                         bool closing = false) {
  const MachineSpec spec = classicMachine({.length = std::move(record)});
  SpinPlan plan;
  plan.reset(spec.length, reels, false, closing);
  for (const int reel : teased) plan.tease(reel);
  return plan.reelSpinSizes;
}

TEST(SpinPlan, ReelsRollAsFarAsTheRecordSays) {
  const LengthSpec listed{.list = {17, 26, 35, 44, 53}, .perTease = 17, .lastTease = 0};
  const LengthSpec even{.list = {17, 25, 33, 41, 49}, .perTease = 30};
  const SpinPlan::Reels slow{.count = 5, .rows = 3, .type = 0, .acc = 0.1f},
      inTurn{.count = 6, .rows = 3, .type = 1, .acc = 0.1f};
  using Sizes = std::vector<int>;
  EXPECT_EQ(lengths({}, {}, slow), (Sizes{21, 26, 31, 36, 41}));
  EXPECT_EQ(lengths({}, {4}, slow), (Sizes{21, 26, 31, 36, 106}));
  EXPECT_EQ(lengths({}, {}, inTurn), (Sizes{40, 43, 44, 43, 40, 0}));
  EXPECT_EQ(lengths({}, {4}, inTurn), (Sizes{40, 43, 44, 43, 70, 0}));
  EXPECT_EQ(lengths({}, {4}, kFive, true), (Sizes{5, 5, 5, 5, 5}));
  EXPECT_EQ(lengths(listed, {1, 2, 3, 4}), (Sizes{17, 43, 69, 95, 104}));
  EXPECT_EQ(lengths(listed, {4, 3, 2}), (Sizes{17, 26, 52, 78, 87}));
  EXPECT_EQ(lengths(listed, {4}), (Sizes{17, 26, 35, 44, 53}));
  EXPECT_EQ(lengths(even, {2, 3, 4}), (Sizes{17, 25, 63, 101, 139}));
  EXPECT_EQ(lengths({.list = {10}, .byIndex = {7, 9}, .carry = true}, {1, 2}), (Sizes{10, 17, 19, 19, 19}));
  EXPECT_EQ(lengths({}, {-1, 5, 900}), lengths({}, {}));
}

TEST(SpinPlan, TheFirstTeasedReelMayCountAsTheSecond) {
  const MachineSpec spec = classicMachine({.length = {.list = {10}, .perTease = 5}});
  SpinPlan plan;
  plan.reset(spec.length, kFive, false, false);
  plan.firstIndex = 2;
  plan.tease(1);
  plan.tease(2);
  EXPECT_EQ(plan.reelSpinSizes, (std::vector<int>{10, 20, 25, 10, 10}));
}

TEST(SpinPlan, AHeldReelStandsStillAndMarksBeyondTheEndReadAsNone) {
  const MachineSpec spec = classicMachine({});
  SpinPlan plan;
  plan.reset(spec.length, kFive, false, false);
  plan.hold(1);
  plan.tease(1);
  plan.land(7);
  EXPECT_EQ(plan.size(1), 0);
  EXPECT_FALSE(plan.lands(7));
  EXPECT_EQ(plan.size(7), 0);
}

TEST(WinRatio, CountsLongerForBiggerWinsAndNeverFails) {
  struct Row {
    uint64_t win, total, line;
    float seconds;
  };
  const uint64_t huge = uint64_t{1} << 40;
  for (const Row& r : {Row{0, 30, 10, 0}, Row{100, 300, 10, 0.8686f}, Row{5, 300, 10, 0.3f},
                       Row{10000, 1000, 10, 12.606f}, Row{30000, 1000, 10, 18.0206f}, Row{50000, 1000, 10, 23.2041f},
                       Row{10 * huge, 30, 10, 35.4578f}, Row{500, 0, 0, 0.3f}})
    EXPECT_NEAR(countUpSeconds(r.win, r.total, r.line), r.seconds, 0.01f) << r.win;
}

}  // namespace
