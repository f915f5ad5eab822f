// Owl Post: its letters, its chain of scatters, the sounds of its pays.
#include "machines/owlPost/theme.h"

#include "tests/machines/machine_test.h"

namespace {

using OwlPost = ThemeTest;

TEST_F(OwlPost, LettersShowTheSymbolThatTheAnswerNames) {
  ASSERT_TRUE(enter("owlPost"));
  const std::pair<const char*, int> rows[] = {
      {R"("extras":[16])", 16}, {R"("extras":[])", 128}, {R"("extras":["x"])", 128}};
  for (const auto& [extras, face] : rows) {
    answer({.cells = {{6, 128}, {11, 128}}, .more = extras});
    ASSERT_TRUE(finish());
    EXPECT_EQ(shown(6), face) << extras;
    EXPECT_EQ(shown(11), face) << extras;
  }
}

TEST_F(OwlPost, TheClosingDisplayDoesNotSealTheLettersAgain) {
  ASSERT_TRUE(enter("owlPost"));
  answer({.cells = {{6, 128}}, .freeSpins = 1, .more = R"("extras":[16])"});
  answer({.cells = {{6, 1}}, .freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(hurry());
  EXPECT_EQ(shown(6), 16);
}

TEST_F(OwlPost, OnlyAChainOfScattersFromTheLeftTeases) {
  ASSERT_TRUE(enter("owlPost"));
  const struct {
    std::map<int, int> cells;
    std::vector<bool> landing;
    int length;
  } rows[] = {{{{3, 64}, {10, 64}}, {true, true, false}, 73},
              {{{7, 64}, {8, 64}}, {false, false, false}, 33},
              {{{6, 64}, {13, 64}, {8, 64}}, {true, false, false}, 33}};  // the second is half hidden
  for (const auto& row : rows) {
    answer({.cells = row.cells});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().scatterAnimationReels, row.landing);
    EXPECT_EQ(machine->plan().size(2), row.length);
  }
}

TEST_F(OwlPost, APaySoundsAsItsFirstHighSymbol) {
  struct Heard : VidOravaZuzuze {
    using VidOravaZuzuze::paySoundMap;
  };
  ASSERT_TRUE(enter("owlPost"));
  const std::pair<std::array<int, 3>, std::string> rows[] = {{{4, 32, 32}, "pay_high01"},
                                                             {{32, 8, 1}, "pay_high02"},
                                                             {{1, 16, 4}, "pay_high03"},
                                                             {{32, 1, 2}, "pay_wild"},
                                                             {{1, 2, 1}, ""}};
  for (const auto& [ids, sound] : rows) {
    answer({.cells = {{6, ids[0]}, {7, ids[1]}, {8, ids[2]}}, .pays = {{0, 10, {6, 7, 8}}}});
    ASSERT_TRUE(finish());
    const auto& sounds = static_cast<VidOravaZuzuze*>(machine)->*&Heard::paySoundMap;
    EXPECT_EQ(sounds,
              (sound.empty() ? std::map<int, std::string>() : std::map<int, std::string>{{-1, sound}, {0, sound}}));
  }
}

}  // namespace
