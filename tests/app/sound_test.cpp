// What a visit sounds like: one music at a time, none in the background, and not a note when the player wants silence.
#include <gtest/gtest.h>

#include "app/script/auto_tapper.h"
#include "app/script/player.h"
#include "app/script/private_game.h"
#include "app/script/stage_view.h"
#include "base/game_setting.h"
#include "base/sound_manager.h"
#include "tests/engine/headless_fixture.h"

namespace {

SoundManager& sounds() {
  return *SoundManager::getInstance();
}

size_t musicsPlaying() {
  const size_t all = sounds().getPlayingEffect().size();
  sounds().pauseBGM();
  const size_t effects = sounds().getPlayingEffect().size();
  sounds().resumeBGM();
  return all - effects;
}

TEST(Sound, OneMusicAtATimeAndSilenceWhenAskedFor) {
  const engine::TestFolder logs;
  play::PrivateGame game(1, false, logs.path());
  play::Player player(game, logs.path());
  const auto run = [&](const play::Player::Words& line) { ASSERT_EQ(player.run(line), "") << line.front(); };
  ASSERT_EQ(game.fault(), "");

  run({"tap", "laterBtn"});
  run({"scene", "lobby"});
  run({"idle", "16"});  // the greeting comes first
  EXPECT_EQ(musicsPlaying(), 1u);
  run({"slot", "13"});  // the first tap downloads it
  run({"idle", "10"});
  for (const bool series : {false, true, false}) {  // one machine is silent, the other sings through its free games
    SCOPED_TRACE(series);
    run({"slot", series ? "13" : "8"});
    run({"scene", "room", "60"});
    if (HasFatalFailure()) return;
    run({"server", "next", series ? "freespin:3" : "bigwin"});
    run({"idle", "2"});
    play::AutoTapper tapper(player);
    tapper.ignorePresent();
    run({"tap", "spinBtn"});
    size_t most = 0;
    for (int i = 0; i < 60; ++i) {
      run({"idle", "0.5"});
      if (series) tapper.tapOne();  // the notice, and a big win before it
      most = std::max(most, musicsPlaying());
    }
    EXPECT_EQ(most, series ? 1u : 0u);
    run({"spin", "lose"});
    run({"tap", "toLobbyBtn"});
    run({"scene", "lobby"});
    run({"idle", "3"});
    EXPECT_EQ(sounds().getPlayingEffect(), std::vector<std::string>{"lobby"});
  }

  const auto app = [&](bool front) { front ? game.app().foreground() : game.app().background(); };
  app(false);
  EXPECT_TRUE(sounds().getPlayingEffect().empty());
  app(true);
  EXPECT_EQ(musicsPlaying(), 1u);

  GameSetting::getInstance()->setEnableSound(false);
  app(false);
  app(true);
  run({"slot", "8"});
  run({"scene", "room", "60"});
  run({"server", "next", "bigwin"});
  run({"tap", "spinBtn"});
  for (int i = 0; i < 100; ++i) {
    run({"idle", "0.1"});
    ASSERT_TRUE(sounds().getPlayingEffect().empty()) << sounds().getPlayingEffect().front();
  }
}

}  // namespace
