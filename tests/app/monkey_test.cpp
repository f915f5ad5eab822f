// Somebody who taps anywhere, sensibly and not. QUILLORA_MONKEY=60 lets him play an hour of game time.
#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "app/script/player.h"
#include "app/script/private_game.h"
#include "app/script/stage_view.h"
#include "engine/app/stage.h"
#include "engine/widgets/widgets.h"
#include "tests/engine/headless_fixture.h"
#include "ui/parent_scene.h"
#include "ui/processing_layer.h"
#include "ui/scene_resource.h"

namespace {

class Monkey {
 public:
  explicit Monkey(uint32_t seed, const std::string& out) : game_(seed, false, out), player_(game_, out), dice_(seed) {}

  std::string run(play::Player::Words line) { return player_.run(line); }
  const std::string& fault() const { return game_.fault(); }

  void step() {
    const unsigned what = roll(100);
    if (what < 15 && play::seen("spinBtn"))
      run({"tap", "spinBtn"});
    else if (what < 45)
      tapSomething();
    else if (what < 70)
      game_.game().tap(anywhere());
    else if (what < 74)
      run({"back"});
    else if (what < 80)
      game_.game().drag(anywhere(), anywhere(), 12);
    else if (what < 81)
      run({"server", "cut"});
    else if (what < 82)
      run({"away", roll(2) ? "30" : "120"});
    else if (what < 83)
      run({"server", "elsewhere"});
    game_.game().frames(1 + static_cast<int>(roll(90)));
  }

  // Whatever he did, the game does not keep him waiting for good.
  bool freeToGoOn() {
    return game_.game().until(
        [] {
          const ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
          if (!scene) return false;
          for (const auto& child : scene->children()) {
            if (dynamic_cast<ProcessingLayer*>(child.get()) && child->visible()) return false;
          }
          return true;
        },
        120 * 60);
  }

  // And a machine still turns, unless that led out of it.
  std::string spinOn() {
    const auto inRoom = [] { return play::seen("spinBtn") || play::seen("stopBtn"); };
    const std::string fault = inRoom() ? run({"spin", "lose"}) : "";
    return inRoom() ? fault : "";
  }

  // Whatever he did, a new start ends in the lobby, and everybody agrees on the coins.
  std::string reckon() {
    if (!game_.restart()) return game_.fault();
    if (play::seen("laterBtn")) run({"tap", "laterBtn"});
    const std::string lobby = run({"scene", "lobby", "60"});
    return lobby.empty() ? run({"coins"}) : lobby + " instead of the lobby";
  }

 private:
  unsigned roll(unsigned sides) { return std::uniform_int_distribution<unsigned>(0, sides - 1)(dice_); }
  engine::Vec2 anywhere() { return {static_cast<float>(roll(1334)), static_cast<float>(roll(750))}; }

  void tapSomething() {
    const std::vector<std::string> names = play::namesOnStage();
    for (int tries = 0; tries < 20 && !names.empty(); ++tries) {
      engine::Node* n = play::seen(names[roll(static_cast<unsigned>(names.size()))]);
      const auto* widget = dynamic_cast<engine::Widget*>(n);
      if (widget && widget->enabled()) return game_.game().tap(n);
    }
  }

  play::PrivateGame game_;
  play::Player player_;
  std::mt19937 dice_;
};

TEST(Monkey, NeverBreaksTheGameNorLosesACoin) {
  const char* wish = std::getenv("QUILLORA_MONKEY");
  const int sittings = wish ? std::atoi(wish) : 3;  // of about a minute each
  const engine::TestFolder logs;
  Monkey somebody(wish ? static_cast<uint32_t>(sittings) : 7, logs.path());
  ASSERT_EQ(somebody.fault(), "");
  for (int i = 0; i < sittings; ++i) {
    for (int step = 0; step < 80; ++step) somebody.step();
    EXPECT_TRUE(somebody.freeToGoOn()) << "sitting " << i;
    EXPECT_EQ(somebody.spinOn(), "") << "sitting " << i;
    ASSERT_EQ(somebody.reckon(), "") << "sitting " << i;
  }
}

}  // namespace
