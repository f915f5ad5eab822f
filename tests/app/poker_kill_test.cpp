// Video poker with a server that dies at any moment and comes back: each hand is paid for once and won once, and the
// player can always go on. QUILLORA_KILLS=500 kills it that often.
#include <gtest/gtest.h>

#include <cstdlib>
#include <random>
#include <thread>

#include "app/script/player.h"
#include "app/script/private_game.h"
#include "app/script/stage_view.h"
#include "engine/widgets/widgets.h"
#include "tests/engine/headless_fixture.h"
#include "ui/processing_layer.h"

namespace {

constexpr int64_t kBet = 1000;  // ten hands

class Gambler {
 public:
  explicit Gambler(const std::string& out) : game_(1, false, out), player_(game_, out) {}

  void enter() {
    ASSERT_EQ(game_.fault(), "");
    for (const play::Words& line : std::initializer_list<play::Words>{
             {"tap", "laterBtn"}, {"scene", "lobby"}, {"idle", "2"}, {"tap", "btnVideoPoker"}, {"tap", "btnJoin1"}}) {
      ASSERT_EQ(player_.run(line), "") << line[0] << ' ' << line[1];
    }
  }

  void playRound() {
    ASSERT_NO_FATAL_FAILURE(press("btnDeal"));
    ASSERT_NO_FATAL_FAILURE(press("btnDraw"));
    ASSERT_TRUE(until([] { return lit("btnDeal"); })) << "after the draw";
    ++rounds_;
    const int64_t win = amountOf("txtTotalWin");
    won_ += win;
    if (win > 0 && roll(2)) gamble(win);
  }

  void compare() {
    jsonw::Document state;
    ASSERT_EQ(player_.control("state", {}, &state), "");
    const auto booked = [&state](const char* what) {
      return jsonw::GetInt64(jsonw::getObject(state["ledger"], what), "coin");
    };
    ASSERT_EQ(booked("poker bet"), -kBet * rounds_);
    ASSERT_EQ(booked("poker win"), won_);
    ASSERT_EQ(booked("poker gamble"), gambled_);
    ASSERT_EQ(player_.run({"coins"}), "");
  }

  int kills = 0;

 private:
  void gamble(int64_t stake) {
    ASSERT_NO_FATAL_FAILURE(press("btnGamble"));
    gambled_ -= stake;
    for (int left = 3;; --left) {
      ASSERT_NO_FATAL_FAILURE(press(roll(2) ? "UpBtn" : "DownBtn"));
      ASSERT_TRUE(until([] { return lit("CollectBtn") || lit("btnDeal"); })) << "after the choice";
      if (lit("btnDeal")) return;  // lost
      if (left > 0 && roll(2)) {
        ASSERT_NO_FATAL_FAILURE(press("GambleBtn"));
        continue;
      }
      gambled_ += amountOf("WinCoin");
      ASSERT_NO_FATAL_FAILURE(press("CollectBtn"));
      ASSERT_TRUE(until([] { return lit("btnDeal"); })) << "after collecting";
      return;
    }
  }

  // One touch in three costs the server its life: before the request, or while it is under way.
  void press(const std::string& name) {
    ASSERT_TRUE(until([&] { return lit(name); })) << name << " does not come";
    const unsigned fate = roll(6);
    if (fate == 0) kill();
    game_.game().tap(play::seen(name));
    if (fate == 1) {
      std::this_thread::sleep_for(std::chrono::microseconds(roll(1500)));
      kill();
    }
    if (fate > 1) return;
    game_.game().frames(static_cast<int>(roll(300)));
    ASSERT_EQ(player_.run({"server", "up"}), "");
  }
  void kill() {
    player_.run({"server", "kill"});
    ++kills;
  }

  // Closes on the way what a player would close: a new level, and "Try again".
  bool until(const std::function<bool()>& done) {
    for (int halfSeconds = 0; halfSeconds < 240; ++halfSeconds) {
      if (game_.game().until(done, 30)) return true;
      for (const char* button : {"okBtn", "btn1"}) {
        if (engine::Node* n = play::seen(button)) game_.game().tap(n);
      }
    }
    player_.run({"shot", "stuck.png"});
    return false;
  }

  static bool lit(const std::string& name) {
    bool busy = false;
    walkVisible(play::running<ParentScene>(),
                [&busy](engine::Node* n) { busy |= dynamic_cast<ProcessingLayer*>(n) != nullptr; });
    const auto* button = dynamic_cast<engine::Widget*>(play::seen(name));
    return button && button->enabled() && !busy;
  }
  static int64_t amountOf(const char* name) {
    int64_t amount = 0;
    for (const char c : play::textOf(play::seen(name))) {
      if (c >= '0' && c <= '9') amount = amount * 10 + (c - '0');
    }
    return amount;
  }
  unsigned roll(unsigned sides) { return std::uniform_int_distribution<unsigned>(0, sides - 1)(dice_); }

  play::PrivateGame game_;
  play::Player player_;
  std::mt19937 dice_{1};
  int64_t rounds_ = 0, won_ = 0, gambled_ = 0;
};

TEST(PokerKill, EachHandIsPaidForAndWonOnce) {
  const char* wish = std::getenv("QUILLORA_KILLS");
  const int kills = wish ? std::atoi(wish) : 15;
  const engine::TestFolder logs;
  Gambler gambler(logs.path());
  ASSERT_NO_FATAL_FAILURE(gambler.enter());
  while (gambler.kills < kills) {
    ASSERT_NO_FATAL_FAILURE(gambler.playRound()) << "after " << gambler.kills << " kills";
    ASSERT_NO_FATAL_FAILURE(gambler.compare()) << "after " << gambler.kills << " kills";
  }
}

}  // namespace
