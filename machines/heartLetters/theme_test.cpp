// What only Heart Letters does: its blocks, its sweetheart, its tease and the pick game.
#include "machines/heartLetters/theme.h"

#include "slot/core/pays/pay_line_node.h"
#include "tests/machines/machine_test.h"

namespace {

class HeartLetters : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enterAs(1)); }
  void TearDown() override { GameUser::getInstance()->setSex(0); }

  bool enterAs(int sex) {
    GameUser::getInstance()->setSex(sex);
    return enter("heartLetters");
  }

  static std::map<int, int> fill(const std::vector<int>& reels, int rows, int id) {
    std::map<int, int> cells;
    for (const int reel : reels)
      for (int row = 0; row < rows; ++row) cells[row * 5 + reel] = id;
    return cells;
  }

  // The list is filled up with `rest`.
  void bonus(std::vector<std::string> prizes, uint64_t pay, const std::string& more = "", size_t size = 20,
             const std::string& rest = "20") {
    prizes.resize(size, rest);
    std::string list;
    for (const std::string& prize : prizes) list += (list.empty() ? "" : ",") + prize;
    answer({.cells = fill({1, 2, 3}, 4, 4096),
            .pays = {{PayData::Bonus, pay, {1}}},
            .more = more + "\"freewheel\":[" + list + "]"});
  }

  void waitForHearts() {
    ASSERT_TRUE(h.until([&] { return visible("bonusLayer"); }, 30 * 60));
    seconds(0.6f);
  }
  void pick(int heart) { h.tap(part(numbered("bonusLayer/Pick%d", heart))); }
  int dimmed() const {
    int hearts = 0;
    for (int i = 0; i < 20; ++i) hearts += part(numbered("bonusLayer/Pick%d/sprite", i))->opacity() == 128;
    return hearts;
  }
};

TEST_F(HeartLetters, ABlockFromTheTopLeftCellGetsTheBigSymbolOfItsSize) {
  auto ragged = fill({0, 1, 2}, 4, 16);
  ragged[3] = 16;  // the top row sets the width
  const std::pair<std::map<int, int>, int> cases[] = {
      {fill({0, 1, 2}, 3, 16), 33},      {fill({0, 1, 2}, 4, 1024), 34},    {fill({0, 1, 2, 3}, 3, 16), 43},
      {fill({0, 1, 2, 3, 4}, 4, 1), 54}, {fill({0, 1, 2, 3, 4}, 3, 16), 0}, {fill({0, 1, 2}, 2, 16), 0},
      {fill({1, 2, 3}, 4, 16), 0},       {fill({0, 1, 2}, 4, 2048), 0},     {ragged, 0}};
  for (const auto& [cells, key] : cases) {
    answer({.cells = cells});
    ASSERT_TRUE(reach(Step::Result));
    seconds(0.3f);
    for (const int sprite : {33, 34, 43, 44, 54, 99}) EXPECT_EQ(visible(std::to_string(sprite)), sprite == key) << key;
    ASSERT_TRUE(finish());
  }
}

TEST_F(HeartLetters, TheSweetheartSuitsThePlayer) {
  for (const auto& [sex, symbol] : {std::pair{1, 256}, {2, 512}}) {
    ASSERT_TRUE(enterAs(sex));
    answer({.cells = {{7, 256}}});
    ASSERT_TRUE(finish());
    EXPECT_EQ(shown(7), symbol);
    EXPECT_EQ(visible("bonusLayer/High2"), sex == 2);
  }
}

TEST_F(HeartLetters, OnlyFullScatterReelsTease) {
  for (const auto& [rows, length] : {std::pair{4, 76}, {3, 51}}) {
    answer({.cells = fill({0, 2}, rows, 2048)});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().size(4), length);
  }
}

TEST_F(HeartLetters, TheScattersOfASeriesStandOutUncovered) {
  const std::map<int, int> scatters = fill({0, 2, 4}, 4, 2048);
  std::vector<int> cells;
  for (const auto& [cell, id] : scatters) cells.push_back(cell);
  answer({.cells = scatters, .pays = {{PayData::Scatters, 40, cells, R"("freegame":3)"}}, .freeSpins = 3});
  ASSERT_TRUE(reach(Step::Count));
  const engine::Node& marks = *machine->payLineNode()->children().back();
  ASSERT_EQ(marks.children().size(), 1u) << "the amount";
  const engine::Vec2 amount = marks.children().front()->position();
  for (int cell = 0; cell < 20; ++cell) {
    const engine::Rect rect = machine->getSymbolRect(cell % 5, cell / 5);
    const bool won = scatters.contains(cell);
    EXPECT_EQ(machine->symbolNode(cell)->color() == engine::Color{}, won) << cell;
    EXPECT_FALSE(won && std::abs(rect.x - amount.x) < rect.w / 2 && std::abs(rect.y - amount.y) < rect.h / 2) << cell;
  }
}

TEST_F(HeartLetters, PrizesComeInTheOrderOfThePicksUntilTheEndHeart) {
  bonus({"1000050", "1001000", "1000000"}, 10500);
  waitForHearts();
  seconds(31.5f);
  EXPECT_EQ(text("bonusLayer/totalWin"), "50") << "picked for the idle player";
  seconds(11);
  EXPECT_EQ(text("bonusLayer/totalWin"), "1,050") << "and so is the next heart";
  for (int presses = 0; presses < 5; ++presses) pressStop();
  seconds(3.5f);
  EXPECT_EQ(text("bonusLayer/totalWin"), "1,050");
  EXPECT_EQ(text("bonusLayer/winLayer/coinText"), "10,500");
  EXPECT_EQ(dimmed(), 17);
  EXPECT_EQ(room.win, 0u);
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), balance);
}

TEST_F(HeartLetters, AJackpotEndsWithTheThirdHeartAndShowsItsPay) {
  bonus({"1001000", "1001000", "1001000", "1000000"}, 777000, R"("jackpot":1,)");
  waitForHearts();
  for (const int heart : {4, 4, 9, 0, 1}) pick(heart);
  seconds(3.5f);
  EXPECT_EQ(text("bonusLayer/totalWin"), "3,000");
  EXPECT_EQ(text("bonusLayer/winLayer/coinText"), "777,000");
  EXPECT_EQ(part("bonusLayer/Pick1/sprite")->opacity(), 255) << "the end heart, among those that were left";
  EXPECT_EQ(dimmed(), 16);
}

TEST_F(HeartLetters, NoListHoldsUpTheSpin) {
  const std::pair<size_t, const char*> lists[] = {{0, "20"},       {19, "1000010"}, {21, "1000010"},
                                                  {20, "1000010"}, {20, "20"},      {20, "\"x\""}};
  for (const auto& [size, prize] : lists) {
    bonus({}, 100, "", size, prize);
    ASSERT_TRUE(hurry()) << size << " of " << prize;
    EXPECT_EQ(coins(), balance);
  }
}

}  // namespace
