// What only Sugar Parade does: the order in which gifts open, its reel lengths, its mega win and its counter.
#include "machines/sugarParade/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kGift = 16384, kOpened2x = 16386, kOpened3x = 16388;

class SugarParade : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("sugarParade")); }
  std::vector<int> gifts() const { return {shown(3), shown(6), shown(14)}; }
  void answerWithGifts(const std::string& more) {
    answer({.cells = {{3, kGift}, {6, kGift}, {14, kGift}}, .pays = {{0, 60, {10, 11, 12}}}, .more = more});
  }
};

TEST_F(SugarParade, GiftsOpenRowByRowBeforeThePays) {
  answerWithGifts(R"("numwheel":1,"freewheel":[2,3,2])");
  ASSERT_TRUE(reach(Step::Result));
  seconds(1);
  for (const std::vector<int>& now :
       {std::vector{kOpened2x, kGift, kGift}, {kOpened2x, kOpened3x, kGift}, {kOpened2x, kOpened3x, kOpened2x}}) {
    EXPECT_EQ(gifts(), now);
    EXPECT_EQ(states.back(), Step::Result);
    seconds(2);
  }
  EXPECT_GE(states.back(), Step::Pays);
}

TEST_F(SugarParade, ASeriesEndsOnTheGiftsThatWonIt) {
  const auto gift = [this](int index, const std::string& times) {
    answer({.cells = {{6, kGift}},
            .pays = {{0, 60, {5, 6, 7}}},
            .freeSpins = 1,
            .freeIndex = index,
            .more = R"("numwheel":1,"freewheel":[)" + times + "]"});
  };
  gift(0, "2");
  ASSERT_TRUE(finish());
  gift(1, "3");
  ASSERT_TRUE(reach(Step::Summary));
  EXPECT_EQ(shown(6), kOpened2x);
}

TEST_F(SugarParade, AGiftWithoutAKnownMultiplierStaysShutAndTheSpinGoesOn) {
  const std::pair<const char*, std::vector<int>> cases[] = {
      {R"("numwheel":1)", {kGift, kGift, kGift}},
      {R"("numwheel":0,"freewheel":[2,2,2])", {kGift, kGift, kGift}},
      {R"("numwheel":1,"freewheel":[7,3])", {kGift, kOpened3x, kGift}},
      {R"("numwheel":1,"freewheel":["2",0,2])", {kGift, kGift, kOpened2x}}};
  for (const auto& [more, opened] : cases) {
    answerWithGifts(more);
    ASSERT_TRUE(finish()) << more;
    EXPECT_EQ(gifts(), opened) << more;
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(SugarParade, AMegaWinIsMoreThan1200LineBetsAndItsBulletinGoesWhenHurried) {
  for (const uint64_t win : {1200 * kLineBet, 1200 * kLineBet + 1}) {
    answer({.pays = {{0, win, {5, 6, 7}}}});
    ASSERT_TRUE(reach(Step::Count));
    seconds(0.2f);
    EXPECT_TRUE(visible("bulletin"));
    EXPECT_EQ(machine->isMegaWin(), win > 1200 * kLineBet);
    ASSERT_TRUE(hurry());
    EXPECT_FALSE(visible("bulletin"));
  }
}

}  // namespace
