// Spin after spin in every machine that plays, with changed bets, impatient fingers and a bad line. QUILLORA_SPINS says
// how many in each.
#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "app/player.h"
#include "app/private_game.h"
#include "app/stage_view.h"
#include "model/game_user.h"
#include "tests/engine/headless_fixture.h"

namespace {

class LongPlay : public ::testing::TestWithParam<const char*> {
 protected:
  unsigned roll(unsigned sides) { return std::uniform_int_distribution<unsigned>(0, sides - 1)(dice_); }

  std::string run(play::Player::Words line) { return player_.run(line); }

  std::string enter() {
    for (int tries = 0; tries < 3; ++tries) {  // the first tap may only fetch the machine
      if (const std::string fault = run({"slot", GetParam()}); !fault.empty()) return fault;
      if (run({"scene", "room", "15"}).empty()) return {};
    }
    return "the machine does not open";
  }

  // Ten thousand spins cost more than anybody owns.
  std::string fillBalance() {
    if (GameUser::getInstance()->getCoin() > 3'000'000) return {};
    run({"server", "purse", "90000000"});
    run({"restart"});
    const std::string fault = run({"scene", "lobby"});
    return fault.empty() ? enter() : fault;
  }

  void meddle() {
    const unsigned what = roll(20);
    if (what < 3) run({"tap", what == 0 ? "betMinusBtn" : "betPlusBtn"});
    if (what == 3) run({"server", "late", "0.5"});
    if (what == 4) run({"server", "cut"});
    if (what == 5) {
      run({"server", "next", roll(2) ? "freespin" : "bigwin"});
      run({"tap", "spinBtn"});
      game_.game().frames(static_cast<int>(roll(300)));
      if (play::seen("stopBtn")) run({"tap", "stopBtn"});
    }
  }

  const engine::TestFolder logs_;
  play::PrivateGame game_{11, false, logs_.path()};
  play::Player player_{game_, logs_.path()};
  std::mt19937 dice_{11};
};

TEST_P(LongPlay, EverySpinEndsAndTheBooksAgree) {
  ASSERT_EQ(game_.fault(), "");
  ASSERT_EQ(run({"tap", "laterBtn"}), "");
  ASSERT_EQ(run({"scene", "lobby"}), "");
  ASSERT_EQ(enter(), "");
  const char* wish = std::getenv("QUILLORA_SPINS");
  const int spins = wish ? std::atoi(wish) : 40;
  for (int i = 0; i < spins; ++i) {
    meddle();
    if (const std::string fault = run({"spin"}); !fault.empty()) {  // a cut line may have led out of the room
      ASSERT_EQ(run({"scene", "lobby"}), "") << "after " << fault << ", spin " << i;
      ASSERT_EQ(enter(), "") << "after " << fault << ", spin " << i;
    }
    if (i % 5 == 0) {
      ASSERT_EQ(run({"coins"}), "") << "spin " << i;
      ASSERT_EQ(fillBalance(), "") << "spin " << i;
    }
  }
  EXPECT_EQ(run({"coins"}), "");
}

INSTANTIATE_TEST_SUITE_P(Machines, LongPlay, ::testing::Values("8", "9", "2", "13"),
                         [](const auto& info) { return std::string("Kind") + info.param; });

}  // namespace
