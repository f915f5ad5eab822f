#pragma once

// The game's one door to the device: who and what it is, its network and storage, texts handed to other programs.
#include <string>

#include "base/singleton.h"

class SystemUtil : public Singleton<SystemUtil> {
 public:
  SystemUtil();

  // Read once, when the object is made.
  const std::string& getUid() const { return uid_; }
  const std::string& getOsDesc() const { return osDesc_; }

  // The platform in the two countings that the servers use.
  int getType() const { return 1; }
  int getDeviceType() const { return 2; }
  std::string getTypeName() const { return "Android"; }

  std::string getAppVersion() const;        // "2.0.6"
  std::string getAppFullVersion() const;    // with the build number behind it
  long long getAppVersionLongLong() const;  // that one without dots

  // Asked from the device each time.
  std::string getDeviceID() const;
  std::string getSystemInfo() const;
  float getSystemVer() const;
  std::string getAdvertisingId() const;
  std::string getCurrentCountry() const;
  std::string getSystemInfoJson() const;
  std::string getAppLinkQueryString() const;
  std::string getAccountList(const char* type) const;  // joined by "|"
  int getNetworkType() const;                          // 0 none, 1 Wi-Fi, 3 and 4 mobile

  void SendSMS(const char* to, const char* text) const;
  void SendMail(const char* to, const char* subject, const char* body) const;

  // False, and nothing planned: a text missing, no time ahead, or the player wants no notifications.
  bool registerLocalPush(const char* title, const char* message, int seconds) const;
  void cancelLoaclPush() const;

  // ---- kept for others: the game itself calls none of these ----
  float getOsVersion() const { return osVersion_; }
  std::string getAllAccountList() const;
  bool isNetworkAvailable() const;
  bool isNetworkWifi() const;
  bool isExistNewAppVersion() const { return false; }          // no store tells
  long long getFreeSpace() const;                              // bytes; any thread
  long long getFileModifyTime(const std::string& path) const;  // seconds, -1: no such file

 private:
  std::string uid_, osDesc_;
  float osVersion_ = 0;
};
