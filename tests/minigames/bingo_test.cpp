// Bingo under answers that our own server does not give, and the balls in their box.
#include "base/config.h"
#include "engine/core/log.h"
#include "minigames/bingo/bingo_game.h"
#include "tests/paths.h"
#include "ui/frame_scene.h"

namespace {

// Parses answers from JSON text and raises them as engine events, then checks the game's state or
// the nodes of its popups. The game is a singleton, so what one answer sets stays for the next
// until the destructor drops the instance; without that, a test would start with the state of the
// one before.
class Bingo : public FrameTest {
 protected:
  Bingo() { loadConfig(sourceDir() + "/config/loopback.json"); }
  ~Bingo() override { BingoGame::destroyInstance(); }

  static void answer(const char* event, const std::string& json) {
    jsonw::Document doc;
    jsonw::parse(doc, json);
    engine::raise(event, doc);
  }
  // The ok answer comes before showGameNode, and 120 frames pass before the card is looked up.
  // at(0) throws when no popup has a bingoBox, so a card that does not open ends the test here.
  engine::Node* openCard(int stage = 1) {
    scene = enter("lobby");
    answer("bingo_info", engine::strf(R"({"code":"ok","status":{"stage":%d,"leftdraws":3,"matrix":[7,8,9]}})", stage));
    game.showGameNode();
    h.frames(120);
    return holdersOf("bingoBox").at(0);
  }
  std::vector<engine::Node*> holdersOf(const char* name) const {  // the scene files of popups
    std::vector<engine::Node*> all;
    for (const auto& popup : scene->children()) {
      if (!popup->children().empty() && popup->children()[0]->child(name)) all.push_back(popup->children()[0].get());
    }
    return all;
  }

  BingoGame& game = *BingoGame::getInstance();
  FrameScene* scene = nullptr;
};

TEST_F(Bingo, IsOpenAfterOkAndWithinItsTime) {
  const auto now = static_cast<long long>(player().getServerTime());
  const auto ok = [&](int from, int to) {
    return engine::strf(R"({"code":"ok","config":{"start":{"time":"%lld"},"end":{"time":%lld}}})", now + from,
                        now + to);
  };
  // The rows run in order on one game: the rc and fail rows expect true only because the row
  // before them opened the event. With now at 1000, the spans 1000 to 1009 and 991 to 1000 are
  // closed and 991 to 1009 is open, so neither bound counts as inside. The start comes as a string
  // and the end as a number, and both must be read.
  const std::tuple<const char*, std::string, bool> steps[] = {{"bingo_info", ok(0, 9), false},
                                                              {"bingo_info", ok(-9, 0), false},
                                                              {"bingo_info", ok(-9, 9), true},
                                                              {"bingo_info", R"({"rc":-1})", true},
                                                              {"bingo_progress", R"({"code":"fail"})", true},
                                                              {"bingo_progress", R"({"code":""})", false}};
  for (const auto& [event, json, open] : steps) {
    answer(event, json);
    EXPECT_EQ(game.isBingoEvent(), open) << json;
  }
}

TEST_F(Bingo, ARefusedDrawGivesTheButtonsBack) {
  engine::Node* card = openCard(9);
  EXPECT_EQ(card->child<engine::Label>("bmStage")->text(), "5");
  // The buttons are turned off first, or the last check could hold without the refusal doing
  // anything.
  static_cast<BingoGameView*>(card->parent())->enableButtons(false, false);
  answer("bingo_game", R"({"code":"fail"})");
  EXPECT_TRUE(card->child<engine::Button>("btnClose")->enabled());
}

TEST_F(Bingo, TwoLinesShareOnePrizeAndTheBallsStayInTheirBox) {
  engine::Node* card = openCard();
  answer("bingo_game", R"({"code":"ok","prize":{"matches":2,"paylines":[1,6],"reward":50000,"thisturn":{"lastball":8},
                           "matrix":[7,8,9],"numbers":[8],"matchflow":[[8,1],["8",4],[8,2]]}})");
  const engine::Vec2 box = card->child("bingoBox")->position();
  float highest = 0;
  for (int frame = 0; frame < 13 * 60; ++frame, h.frames(1)) {
    for (const auto& ball : card->children()) {
      // The balls have no name and are picked out by their half scale. They and the box are
      // children of the card, so their positions compare directly.
      if (ball->scale().x != 0.5f || !ball->name().empty() || ball->child("ball")) continue;
      ASSERT_LT(std::abs(ball->position().x - box.x), 140);
      ASSERT_LT(std::abs(ball->position().y - box.y), 100);
      highest = std::max(highest, ball->position().y - box.y);
    }
  }
  // Fails too when no ball was matched, since highest then stays 0 and the limits above were never
  // tried.
  EXPECT_GT(highest, 60);
  EXPECT_TRUE(!card->child("marking1")->visible() && card->child("marking2")->visible());
  EXPECT_EQ(holdersOf("btnCollect").size(), 1u);
}

TEST_F(Bingo, TheCardOpensAgainAfterItsSceneWentWhileTheEventWasOver) {
  openCard();
  answer("bingo_info", R"({"code":"notintime"})");
  scene = enter("lobby");
  // The card went with the old scene, so this answer has none to act on.
  answer("bingo_game", R"({"code":"ok"})");
  EXPECT_FALSE(game.isBingoGameNode());
  EXPECT_TRUE(openCard());
}

}  // namespace
