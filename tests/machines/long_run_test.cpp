// Every open machine by itself, the real client against the real server: each result that has a name, then spin after
// spin with changed bets, hurried reels, a bad line and a server that lies or dies. QUILLORA_SPINS says how many
// spins, QUILLORA_LIES how many more answers are spoilt at random.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <random>

#include "app/script/stage_view.h"
#include "base/sound_manager.h"
#include "engine/gfx/picture.h"
#include "model/game_user.h"
#include "slot/core/room/slot_scene.h"
#include "tests/machines/real_game.h"

namespace {

using play::Fault;
using play::Words;

int wished(const char* variable, int otherwise) {
  const char* wish = std::getenv(variable);
  return wish ? std::atoi(wish) : otherwise;
}

class LongRun : public RealGame {
 protected:
  void SetUp() override {
    ASSERT_NO_FATAL_FAILURE(RealGame::SetUp());
    ASSERT_EQ(run({"enter", kind_}), "");
  }

  Fault run(const Words& line) { return player_.run(line); }
  size_t roll(size_t sides) { return dice_() % sides; }

  // Trouble may lead out of the room, but then there is a way back.
  Fault play(const Words& line) {
    const Fault fault = run(line);
    return fault.empty() || play::runs<SlotScene>() ? fault : run({"enter", kind_});
  }

  // Ten thousand spins cost more than anybody owns.
  Fault fillBalance() {
    if (GameUser::getInstance()->getCoin() > 200'000'000) return {};
    run({"server", "balance", "900000000"});
    run({"restart"});
    return run({"enter", kind_});
  }

  Fault hurriedSpin() {
    run({"tap", "spinBtn"});
    game_.game().frames(static_cast<int>(roll(200)));
    return play({"hurry"});
  }

  // After a lie the books must be right again once an honest answer has come.
  Fault lie(const char* kind) {
    run({"server", "fault", kind});
    const Fault fault = play({"spin", results_[roll(results_.size())]});
    run({"server", "up"});
    return fault.empty() ? play({"spin", "lose"}) : fault;
  }

  // A power cut at any moment of a spin or its feature.
  Fault killedSpin() {
    run({"server", "next", results_[roll(results_.size())]});
    run({"tap", "spinBtn"});
    game_.game().frames(static_cast<int>(roll(roll(2) ? 3 : 900)));
    run({"server", "kill"});
    if (const Fault fault = run({"server", "up"}); !fault.empty()) return fault;
    const Fault fault = play({"finish"});
    return fault.empty() ? play({"spin", "lose"}) : fault;
  }

  Fault round(size_t what) {
    if (what == 24) return killedSpin();
    if (what < 3) run({"tap", what == 0 ? "betMinusBtn" : "betPlusBtn"});
    if (what == 3) run({"server", "late", "1"});
    if (what == 4) run({"server", "cut"});
    if (what == 5) return lie("short");
    if (what == 6) return lie("absurd");
    if (what == 7 || what == 8) run({"server", "next", results_[roll(results_.size())]});
    return what >= 8 && what < 24 ? hurriedSpin() : play({"spin"});
  }

  // From here on the machine finds no frame, animation, sound or file of its own: empty files stand before them.
  void takeArtworkAway() {
    const std::string empty = logs_.path() + "/empty/";
    const std::filesystem::path own =
        std::filesystem::path(engine::files().find(GetParam() + "/model.json")).parent_path();
    for (const auto& file : std::filesystem::recursive_directory_iterator(own)) {
      if (file.is_directory()) continue;
      const std::string name = GetParam() + "/" + file.path().lexically_relative(own).string();
      std::filesystem::create_directories(std::filesystem::path(empty + name).parent_path());
      ASSERT_TRUE(engine::files().write(empty + name, ""));
      engine::frames().removeSheet(name);
    }
    engine::files().addSearchPath(empty, true);
    engine::animations() = {};
    SoundManager::getInstance()->clear();
  }

  std::mt19937 dice_{11};
};

TEST_P(LongRun, EveryNamedResultPlaysWithoutAnError) {
  double pace = 1e9;  // the quickest, as a spin may also bring a new level
  for (int i = 0; i < 3; ++i) {
    ASSERT_EQ(run({"spin", "lose"}), "");
    pace = std::min(pace, player_.took());
  }
  std::printf("pace of %s: a losing spin takes %.2f s\n", GetParam().c_str(), pace);
  for (const std::string& result : results_) {
    ASSERT_EQ(run({"spin", result}), "") << result;
    ASSERT_EQ(run({"coins"}), "") << result;
    EXPECT_EQ(game_.log().take(), Words{}) << result;
  }
}

TEST_P(LongRun, MissingArtworkEndsAnEffectButNoSpin) {
  takeArtworkAway();
  for (const std::string& result : results_) {
    ASSERT_EQ(run({"spin", result}), "") << result;
    ASSERT_EQ(run({"coins"}), "") << result;
  }
}

TEST_P(LongRun, EverySpinEndsAndTheBooksAgree) {
  const int spins = wished("QUILLORA_SPINS", 200);
  for (int i = 0; i < spins; ++i) {
    ASSERT_EQ(fillBalance(), "") << "spin " << i;
    const size_t what = roll(40);
    ASSERT_EQ(round(what), "") << "spin " << i << ", roll " << what;
    if (i % 10 == 9) {
      ASSERT_EQ(run({"coins"}), "") << "spin " << i;
    }
  }
  for (const char* limit : {"min", "max"}) EXPECT_EQ(run({"bet", limit}), "") << "the bet buttons still work";
}

TEST_P(LongRun, NoSpoiltAnswerDoesHarm) {
  for (int i = 0, lies = wished("QUILLORA_LIES", 10); i < lies; ++i) {
    ASSERT_EQ(fillBalance(), "") << "lie " << i;
    ASSERT_EQ(lie("absurd"), "") << "lie " << i;
    ASSERT_EQ(run({"coins"}), "") << "lie " << i;
  }
}

INSTANTIATE_TEST_SUITE_P(Machines, LongRun, ::testing::ValuesIn(openMachines()),
                         [](const auto& info) { return info.param; });

}  // namespace
