// What only Lemon Square does: the run of fountains, and the bonus reels that follow the server's list.
#include "machines/lemonSquare/theme.h"

#include "slot/core/model/slot_model.h"
#include "tests/machines/machine_test.h"

namespace {

constexpr int kSun = 512, kFountain = 1024;

class LemonSquare : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("lemonSquare")); }

  static TestAnswer fountains(int reels, std::string more = "") {
    TestAnswer a{.more = std::move(more)};
    for (int reel = 0; reel < reels; ++reel) a.cells[5 + reel] = kFountain;
    return a;
  }
  bool until(const std::function<bool()>& holds) { return h.until(holds, 90 * 60); }
  bool middleRowShows(int reel, const char* picture) {
    engine::Node* window = part(numbered("bonusLayer/reel%d", reel));
    const engine::Node& container = *window->children().front();
    return std::ranges::any_of(container.children(), [&](const auto& symbol) {
      return std::abs(container.position().y + symbol->position().y - window->size().h / 2) < 1 &&
             static_cast<engine::Sprite*>(symbol.get())->frame() == engine::frames().get(picture);
    });
  }
};

TEST_F(LemonSquare, FountainsAndSunsLengthenTheReels) {
  const struct {
    int fountains;
    bool suns;
    std::vector<int> sizes;
    const char* lastLight;
  } cases[] = {{1, false, {21, 29, 37, 45, 53}, nullptr},         {2, false, {21, 29, 67, 75, 83}, "reel2_bonus"},
               {3, false, {21, 29, 67, 105, 113}, "reel3_bonus"}, {5, false, {21, 29, 67, 105, 143}, "reel4_bonus"},
               {0, true, {21, 29, 37, 45, 83}, "reel4_freespin"}, {4, true, {21, 29, 67, 105, 173}, "reel4_freespin"}};
  for (const auto& c : cases) {
    TestAnswer a = fountains(c.fountains);
    if (c.suns) a.cells[0] = a.cells[2] = kSun;
    answer(a);
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(machine->plan().reelSpinSizes, c.sizes);
    if (c.lastLight) {
      ASSERT_TRUE(until([&] { return visible(c.lastLight); })) << c.lastLight;
    }
    ASSERT_TRUE(finish());
    EXPECT_FALSE(c.lastLight && visible(c.lastLight));
  }
}

// Their names are put together in the code, and a missing one would only leave a gap in a reel.
TEST_F(LemonSquare, EveryBonusSymbolHasASharpAndABlurredPicture) {
  std::vector<int> ids{1026, 1028};
  for (const int times : {10, 20, 30, 40, 50, 60, 70, 100, 200, 300, 400, 500, 1000, 2000}) ids.push_back(2048 + times);
  for (const int sharp : ids)
    for (const int id : {sharp, sharp + SymbolArt::kBlurred})
      EXPECT_TRUE(engine::frames().get(SlotModel::getInstance()->getSymbolName(id))) << id;
}

TEST_F(LemonSquare, TheBonusReelsLandTheListRoundByRound) {
  TestAnswer a = fountains(2, R"("numwheel":4,"freewheel":[-2,30,60,100])");
  a.pays = {{PayData::Bonus, 1900, {5, 6}}};
  answer(a);
  ASSERT_TRUE(until([&] { return text("bonusLayer/respin") == "1"; }));
  EXPECT_TRUE(middleRowShows(0, "bonus_respin"));
  EXPECT_FALSE(visible("bonusLayer/dark1"));
  EXPECT_TRUE(visible("bonusLayer/dark2"));
  ASSERT_TRUE(until([&] { return text("bonusLayer/respin") == "0"; }));
  EXPECT_EQ(text("bonusLayer/point"), "30");
  ASSERT_TRUE(until([&] { return text("bonusLayer/point") == "190"; }));
  EXPECT_TRUE(middleRowShows(0, "bonus_60x"));
  EXPECT_TRUE(middleRowShows(1, "bonus_100x"));
  EXPECT_EQ(room.win, 0u);

  ASSERT_TRUE(reach(Step::Count));
  for (const auto& [cell, total] : {std::pair{5, "60"}, {6, "130"}}) {
    ASSERT_EQ(machine->symbolNode(cell)->children().size(), 1u);
    EXPECT_EQ(dynamic_cast<engine::Label&>(*machine->symbolNode(cell)->children().front()).text(), total);
  }
  ASSERT_TRUE(hurry());
  EXPECT_EQ(coins(), balance);
}

TEST_F(LemonSquare, AFaultyListNeverHoldsUpTheSpin) {
  const struct {
    int fountains;
    const char* members;
    bool played;
  } cases[] = {{3, R"("numwheel":3,"freewheel":[10,"x"])", true},
               {0, R"("numwheel":3,"freewheel":[10,30,50])", false},
               {3, R"("numwheel":0,"freewheel":[10,30,50])", false},
               {3, R"("numwheel":3,"freewheel":[])", false},
               {3, R"("numwheel":3)", false}};
  for (const auto& c : cases) {
    answer(fountains(c.fountains, c.members));
    ASSERT_TRUE(reach(Step::Reels));
    bool played = false;
    ASSERT_TRUE(until([&] {
      played |= visible("bonusLayer");
      return !machine->spinActive();
    })) << c.members;
    EXPECT_EQ(played, c.played) << c.members;
    EXPECT_EQ(coins(), balance);
  }
}

}  // namespace
