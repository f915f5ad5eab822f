// What the device remembers, and the reminders that follow from it.
#include "base/game_setting.h"

#include "base/system_util.h"
#include "tests/base/game_files.h"
#include "tests/paths.h"

namespace {

class Setting : public GameFiles {
 protected:
  Setting() { GameSetting::destroyInstance(); }
  GameSetting& setting() { return *GameSetting::getInstance(); }
  void later(int seconds) { clock->now += seconds * 1000LL; }
};

TEST_F(Setting, AFreshInstall) {
  GameSetting& s = setting();
  EXPECT_TRUE(s.isEnabledSound() && s.isEnabledPush() && s.isVipNoti() && s.getInstallLaunch());
  EXPECT_FALSE(s.isFacebookUser() || s.isEnabeldVirate() || s.isScreenHd() || s.isOneSignalPush());
  EXPECT_EQ(s.getGuestUserId() + s.getFBUserId() + s.getGuestNickName() + s.getGuestUserKey(), "000");
  EXPECT_EQ(s.getConfigVersion(), 1);
  EXPECT_EQ(s.getLastLoginTime(), 0);
  EXPECT_FALSE(s.isPushNotiCheck());
  EXPECT_TRUE(s.isPushNotiCheck());
}

TEST_F(Setting, ComesBackFromTheFile) {
  setting().setEnableSound(false);
  setting().setGuestUserId("123");
  setting().setLastLoginTime(5'000'000'000);
  setting().setConfigVersion(7);
  setting().saveLongLong("friendFolder", -5);
  GameSetting::destroyInstance();
  engine::store().open(folder + "/player/settings.json");

  EXPECT_FALSE(setting().isEnabledSound());
  EXPECT_EQ(setting().getGuestUserId(), "123");
  EXPECT_EQ(setting().getLastLoginTime(), 5'000'000'000);
  EXPECT_EQ(setting().getConfigVersion(), 7);
  EXPECT_EQ(setting().getLongLong("friendFolder"), -5);
  EXPECT_EQ(setting().getFriendFolderCreateTime(), 0);
  EXPECT_EQ(engine::store().getText("guestUserId"), "MTIz");
}

TEST_F(Setting, OldAndDamagedUserIds) {
  const struct {
    const char* stored;
    bool encoded;
    const char* id;
  } cases[] = {{"123", false, "123"}, {"0", true, "0"}, {"MTIz", true, "123"}, {"MTI", true, "0"}, {"", true, "0"}};
  for (const auto& c : cases) {
    engine::store().setText("fbUserId", c.stored);
    engine::store().setBool("facebook_userid_encrypt", c.encoded);
    EXPECT_EQ(setting().getFBUserId(), c.id) << c.stored;
  }
  setting().setGuestUserId("");
  EXPECT_EQ(setting().getGuestUserId(), "");  // never encoded before
}

TEST_F(Setting, ReminderToConnect) {
  GameSetting& s = setting();
  s.player.level = 9;
  EXPECT_TRUE(s.isLastFBConnectNoti());
  EXPECT_TRUE(s.isLastFBConnectNoti());  // nothing was remembered
  s.setLastFBConnectNotiTime(clock->now / 1000);
  later(83599);
  EXPECT_FALSE(s.isLastFBConnectNoti());
  later(1);
  EXPECT_TRUE(s.isLastFBConnectNoti());
  EXPECT_FALSE(s.isLastFBConnectNoti());
  later(83600);
  s.setLastUserLevel(10);  // a stored level counts, not the player's
  EXPECT_FALSE(s.isLastFBConnectNoti());
  s.setLastUserLevel(0);
  s.player.appPopup = false;
  EXPECT_FALSE(s.isLastFBConnectNoti());
}

TEST_F(Setting, OtherReminders) {
  GameSetting& s = setting();
  for (const auto& [level, due] : std::initializer_list<std::pair<int, bool>>{{50, true}, {300, true}, {30, false}}) {
    s.player.level = level;
    EXPECT_EQ(s.havingFunNoti(), due) << level;
  }
  s.player = {.userId = "7", .level = 50, .rateUsKind = 3};
  EXPECT_FALSE(s.havingFunNoti());

  EXPECT_TRUE(s.checkCoinShopPopupTime());
  s.setCoinShopPopupTime();
  later(43199);
  EXPECT_FALSE(s.checkCoinShopPopupTime());
  later(1);
  EXPECT_TRUE(s.checkCoinShopPopupTime());

  EXPECT_TRUE(s.isSpecialOffer());
  EXPECT_FALSE(s.isSpecialOffer());

  EXPECT_TRUE(s.checkNewSlot(7));
  EXPECT_FALSE(s.checkNewSlot(7));
  EXPECT_TRUE(s.checkCommingSoonSlot(7));
  s.player.userId = "8";
  EXPECT_TRUE(s.checkNewSlot(7));
}

TEST_F(Setting, VersionsAndDevice) {
  SystemUtil& device = *SystemUtil::getInstance();
  EXPECT_EQ(device.getAppFullVersion(), "2.0.6.301");
  EXPECT_EQ(device.getAppVersionLongLong(), 206301);
  setting().setAppVersion("2.0.7");
  EXPECT_FALSE(setting().isUpdateBanner());
  setting().setAppVersion("2.0.7.100");
  EXPECT_TRUE(setting().isUpdateBanner());
  EXPECT_TRUE(setting().isLive());

  EXPECT_FALSE(device.getUid().empty());
  EXPECT_EQ(device.getFileModifyTime("nothing"), -1);
  EXPECT_GT(device.getFileModifyTime(sourceDir() + "/config/loopback.json"), 0);
  EXPECT_TRUE(device.registerLocalPush("a", "b", 1));
  EXPECT_FALSE(device.registerLocalPush("a", "b", 0));
  EXPECT_FALSE(device.registerLocalPush("a", nullptr, 1));
  setting().setEnablePush(false);
  EXPECT_FALSE(device.registerLocalPush("a", "b", 1));
}

}  // namespace
