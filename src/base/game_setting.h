#pragma once

// The player's preferences and what this device remembers between visits, and the reminders that follow from it.
// Main thread.
#include <cstdint>
#include <string>

#include "base/singleton.h"

// One row per value: type, key in the store, default, getter, setter. `Moment` is a time in seconds, 0 for never.
#define GAME_SETTING_ROWS(ROW)                                                          \
  ROW(bool, "FacebookEnabled", false, isFacebookUser, setFacebookUser)                  \
  ROW(bool, "SoundEnabeld", true, isEnabledSound, setEnableSound)                       \
  ROW(bool, "PushEnabled", true, isEnabledPush, setEnablePush)                          \
  ROW(bool, "VibrateEnabled", false, isEnabeldVirate, setEnableVirate)                  \
  ROW(std::string, "pushId", "", getPushDeviceToken, setPushDeviceToken)                \
  ROW(std::string, "guestNickName", "0", getGuestNickName, setGuestNickName)            \
  ROW(std::string, "guestUserKey", "", getGuestUserKey, setGuestUserKey)                \
  ROW(bool, "screenHd", false, isScreenHd, setScreenHd)                                 \
  ROW(Moment, "friendFolder", {}, getFriendFolderCreateTime, setFriendFolderCreateTime) \
  ROW(Moment, "inviteFolder", {}, getInviteFolderCreateTime, setInviteFolderCreateTime) \
  ROW(Moment, "addMeFolder", {}, getAddMeFolderCreateTime, setAddMeFolderCreateTime)    \
  ROW(std::string, "couponLastTime", "", getCouponLastTime, setCouponLastTime)          \
  ROW(int, "configVersion", 1, getConfigVersion, setConfigVersion)                      \
  ROW(Moment, "loginLastTime", {}, getLastLoginTime, setLastLoginTime)                  \
  ROW(Moment, "fbNotiLastTime", {}, getLastFBConnectNotiTime, setLastFBConnectNotiTime) \
  ROW(bool, "vipNoti", true, isVipNoti, setVIPNoti)                                     \
  ROW(Moment, "fbShareCheckTime", {}, getFBShareCheckTime, setFBShareCheckTime)         \
  ROW(bool, "oneSignalPush", false, isOneSignalPush, setOneSignalPush)                  \
  ROW(std::string, "oneSignalUserId", "", getOneSignalUserId, setOneSignalUserId)       \
  ROW(int, "AdsRewardCount", 0, getAdsRewardCount, setAdsRewardCount)                   \
  ROW(int, "PushRewardCount", 0, getPushRewardCount, setPushRewardCount)

#define GAME_SETTING_ACCESSORS(type, key, otherwise, getter, setter) \
  type getter() const {                                              \
    return read(key, type(otherwise));                               \
  }                                                                  \
  void setter(type value) {                                          \
    write(key, value);                                               \
  }

class GameSetting : public Singleton<GameSetting> {
 public:
  // What the rules below need to know of the player, who lives on a higher layer and keeps this up to date.
  struct Player {
    std::string userId{};
    int level = 0;
    uint64_t payment = 0;
    bool appPopup = true;
    int rateUsKind = 0;
  };
  Player player;

  static void destroyInstance();  // writes the store first

  // Times are texts in the store, which knows no 64-bit numbers.
  struct Moment {
    long long seconds = 0;
    Moment(long long s = 0) : seconds(s) {}
    operator long long() const { return seconds; }
  };
  GAME_SETTING_ROWS(GAME_SETTING_ACCESSORS)
  long long getLongLong(const char* key) const;
  void saveLongLong(const char* key, long long value);

  // "0": nobody has played here yet.
  std::string getGuestUserId() const;
  void setGuestUserId(const std::string& id);
  std::string getFBUserId() const;
  void setFBUserId(const std::string& id);

  int getLastUserLevel() const;  // the level last stored by a popup, else the player's
  void setLastUserLevel(int level);
  bool isPushNotiCheck();  // false the first time only
  void setPushNotiCheck(bool done);
  void setInstallLaunch();  // the first launch after the install is over

  // Reminders. Some remember that they were shown.
  void setSpecialOfferTime(long long seconds);
  bool isLastFBConnectNoti();
  bool havingFunNoti() const;
  void setCoinShopPopupTime();
  bool checkCoinShopPopupTime() const;
  bool checkNewSlot(int kind);  // not the machine that this player was last told about
  bool checkCommingSoonSlot(int kind);

  // Only in memory.
  int getGameSkin() const { return gameSkin_; }
  void setGameSkin(int skin) { gameSkin_ = skin; }
  bool isIPhoneX() const { return iPhoneX_; }
  const std::string& getAppVersion() const { return appVersion_; }  // the newest, as the server says
  void setAppVersion(const std::string& text);
  bool isUpdateBanner() const;

  // Which of the game's servers this build talks to.
  bool isDev() const;
  bool isStage() const;
  bool isLive() const;

  // ---- kept for others: the game itself calls none of these ----
  bool getInstallLaunch() const;  // it is not over
  bool isSpecialOffer();
  void setAdsDownloadCancelTime();
  bool checkAdsDownloadTime() const;
  void setIPhoneX(bool on) { iPhoneX_ = on; }
  bool isDevOrStage() const { return isDev() || isStage(); }

 private:
  static bool read(const char* key, bool otherwise);
  static int read(const char* key, int otherwise);
  static std::string read(const char* key, const std::string& otherwise);
  static Moment read(const char* key, Moment otherwise);
  static void write(const char* key, bool value);
  static void write(const char* key, int value);
  static void write(const char* key, const std::string& value);
  static void write(const char* key, Moment value);

  int gameSkin_ = 0;
  bool iPhoneX_ = false;
  std::string appVersion_;
  long long appVersionNumber_ = 0;
};

#undef GAME_SETTING_ACCESSORS
#undef GAME_SETTING_ROWS
