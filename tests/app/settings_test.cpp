// What the settings switch, and how a player leaves an account and finds it again.
#include <gtest/gtest.h>

#include "app/script/player.h"
#include "app/script/private_game.h"
#include "base/json.h"
#include "base/sound_manager.h"
#include "model/game_user.h"
#include "tests/engine/headless_fixture.h"
#include "tests/session/one_person.h"

namespace {

class Settings : public ::testing::Test {
 protected:
  ~Settings() override { platform::services().social = social_; }

  void run(const std::vector<play::Player::Words>& lines) {
    ASSERT_EQ(game.fault(), "");
    for (const play::Player::Words& line : lines) {
      ASSERT_EQ(player.run(line), "") << line.front() << " " << (line.size() > 1 ? line[1] : "");
    }
  }
  void openSettings() {
    run({{"idle", "1"}, {"tap", "settingBtn"}, {"idle", "0.5"}, {"tap", "btnSettings"}, {"idle", "0.5"}});
  }

  const engine::TestFolder logs;
  play::PrivateGame game{3, false, logs.path()};
  play::Player player{game, logs.path()};

 private:
  const std::shared_ptr<platform::Social> social_ = platform::services().social;
};

TEST_F(Settings, SilenceAndMusicAtOnce) {
  const auto playing = [] { return SoundManager::getInstance()->getPlayingEffect(); };
  engine::Listeners machine;
  int told = 0;
  machine.on("slotBgmStateChangeEvent", [&told](engine::Event&) { ++told; });

  run({{"tap", "laterBtn"}, {"scene", "lobby"}, {"idle", "16"}});
  openSettings();
  EXPECT_EQ(playing(), std::vector<std::string>{"lobby"});
  run({{"tap", "sndCtrl"}, {"idle", "1"}});
  EXPECT_TRUE(playing().empty());
  run({{"tap", "sndCtrl"}, {"idle", "1"}});
  EXPECT_EQ(playing(), std::vector<std::string>{"lobby"});
  EXPECT_EQ(told, 0);

  run({{"tap", "closeBtn"}, {"slot", "8"}, {"scene", "room", "60"}});
  openSettings();
  run({{"tap", "sndCtrl"}});
  EXPECT_EQ(told, 0);
  run({{"tap", "sndCtrl"}});
  EXPECT_EQ(told, 1);  // the machine knows which music fits
}

TEST_F(Settings, SignedOutPlayersFindTheirAccountAgain) {
  platform::services().social = std::make_shared<OnePerson>("5001");
  run({{"tap", "fbConnectBtn"}, {"scene", "lobby"}, {"server", "balance", "777000"}});
  for (const char* way : {"fbConnectBtn", "laterBtn"}) {
    openSettings();
    run({{"expect", "userText", "Ann"}, {"wait", "profileSpr"}, {"wait", "emailBtn"}, {"gone", "connBtn"}});
    run({{"tap", "signOutBtn"}, {"idle", "0.5"}, {"wait", "imgDim"}, {"tap", "cancelBtn"}, {"gone", "imgDim"}});
    run({{"tap", "signOutBtn"}, {"idle", "0.5"}, {"tap", "signOutBtn"}, {"scene", "loading"}});
    EXPECT_FALSE(GameUser::getInstance()->isValid());
    run({{"wait", "laterBtn"}, {"tap", way}, {"scene", "lobby"}});
    run({{"coins", std::string(way) == "laterBtn" ? "1000000" : "777000"}});  // a guest's balance is another
  }
  openSettings();
  run({{"expect", "userText", "Guest"}, {"gone", "signOutBtn"}});
}

TEST_F(Settings, MaintenanceLeadsBackToTheFirstChoice) {
  run({{"server", "late", "3"}, {"tap", "laterBtn"}});
  jsonw::Document closed;
  jsonw::parse(closed, R"({"login":"maintenance"})");
  engine::raise("DVWebUserLoginEvent", closed);
  run({{"wait", "closeBtn"}, {"idle", "0.5"}, {"tap", "closeBtn"}});
  run({{"expect", "message", "Maintenance now. Please try again later."}, {"idle", "0.5"}, {"tap", "btnOk"}});
  run({{"wait", "laterBtn"}, {"tap", "laterBtn"}, {"scene", "lobby"}});
}

}  // namespace
