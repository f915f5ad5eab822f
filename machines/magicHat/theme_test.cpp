// What only Magic Hat does: the trick, and jackpot symbols that move while they line up.
#include "machines/magicHat/theme.h"

#include <algorithm>

#include "tests/machines/machine_test.h"

namespace {

class MagicHat : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("magicHat")); }
};

TEST_F(MagicHat, SeveralWildsPayOnceAndGoWithTheNextSpin) {
  answer({.cells = {{3, 2048}},
          .pays = {{0, 90, {5, 6, 7}}},
          .more = R"("freewheel":[0,0,0,0,0,0,8192,3,0,0,0,0,0,0,0,2,2])"});
  ASSERT_TRUE(finish());
  EXPECT_EQ(std::ranges::count(states, Step::Pays), 1);
  EXPECT_EQ(coins(), balance);
  const char* marked[] = {"reel1_wild", "reel1_multi", "reel2_wild", "reel3_multi"};
  for (const char* layer : marked) EXPECT_EQ(part(layer)->children().size(), 1u) << layer;
  for (const char* layer : {"reel0_wild", "reel2_multi", "reel3_wild", "reel2_trans"})
    EXPECT_TRUE(part(layer)->children().empty()) << layer;

  answer({.cells = {{3, 2048}}, .more = R"("freewheel":[0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,2,2])"});
  ASSERT_TRUE(finish());
  for (const char* layer : marked) EXPECT_TRUE(part(layer)->children().empty()) << layer;
}

TEST_F(MagicHat, JackpotSymbolsMoveOnlyWhileTheyLineUp) {
  const struct {
    TestAnswer spin;
    std::string waiting;
  } cases[] = {{{.cells = {{0, 512}, {1, 512}, {3, 512}}}, "11000"},
               {{.cells = {{1, 512}, {2, 512}, {3, 512}}}, "00000"},
               {{.cells = {{0, 512}, {6, 512}, {2, 512}, {4, 512}}}, "11101"}};
  for (const auto& c : cases) {
    answer(c.spin);
    ASSERT_TRUE(finish());
    std::string waiting;
    for (int reel = 0; reel < 5; ++reel)
      waiting += std::to_string(static_cast<MagicShow&>(*machine).getJackpotWaiting(reel));
    EXPECT_EQ(waiting, c.waiting);
  }
}

}  // namespace
