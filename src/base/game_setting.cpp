#include "base/game_setting.h"

#include <algorithm>
#include <initializer_list>

#include "base/cipher.h"
#include "base/config.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/io/store.h"

namespace {

constexpr char kUserLevel[] = "userLevel", kPushNotiCheck[] = "PushNotiCheck", kInstallLaunch[] = "installLaunch",
               kSpecialOffer[] = "paymentSpecialOffer", kAdsCancel[] = "ads_download_cancel",
               kCoinShop[] = "coin_shop_popup_time";
constexpr long long kNearlyADay = 83600, kAdsPause = 180, kCoinShopPause = 43200;  // seconds

// User ids stand in the store as base64; the flag tells them from the plain ids of older versions.
struct IdKeys {
  const char *id, *encoded;
};
constexpr IdKeys kGuest{"guestUserId", "guest_userid_encrypt"}, kFacebook{"fbUserId", "facebook_userid_encrypt"};

std::string readId(const IdKeys& keys) {
  const std::string text = engine::store().getText(keys.id, "0");
  if (text == "0" || !engine::store().getBool(keys.encoded)) return text;
  const auto id = base::fromBase64(text);
  return id && !id->empty() ? *id : "0";
}

void writeId(const IdKeys& keys, const std::string& id) {
  engine::store().setText(keys.id, base::toBase64(id));
  if (!id.empty()) engine::store().setBool(keys.encoded, true);
}

bool oneOf(int level, std::initializer_list<int> levels) {
  return std::find(levels.begin(), levels.end(), level) != levels.end();
}

// True once for each kind that differs from the last one.
bool announce(const std::string& key, int kind) {
  if (engine::store().getInt(key, -1) == kind) return false;
  engine::store().setInt(key, kind);
  engine::store().flush();
  return true;
}

}  // namespace

void GameSetting::destroyInstance() {
  engine::store().flush();
  Singleton::destroyInstance();
}

bool GameSetting::read(const char* key, bool otherwise) {
  return engine::store().getBool(key, otherwise);
}
int GameSetting::read(const char* key, int otherwise) {
  return engine::store().getInt(key, otherwise);
}
std::string GameSetting::read(const char* key, const std::string& otherwise) {
  return engine::store().getText(key, otherwise);
}
GameSetting::Moment GameSetting::read(const char* key, Moment) {
  return std::max(0LL, convertLongLong(engine::store().getText(key)));
}
void GameSetting::write(const char* key, bool value) {
  engine::store().setBool(key, value);
}
void GameSetting::write(const char* key, int value) {
  engine::store().setInt(key, value);
}
void GameSetting::write(const char* key, const std::string& value) {
  engine::store().setText(key, value);
}
void GameSetting::write(const char* key, Moment value) {
  engine::store().setText(key, std::to_string(value.seconds));
}

long long GameSetting::getLongLong(const char* key) const {
  return key ? convertLongLong(engine::store().getText(key)) : 0;
}
void GameSetting::saveLongLong(const char* key, long long value) {
  if (key) write(key, Moment(value));
}

std::string GameSetting::getGuestUserId() const {
  return readId(kGuest);
}
void GameSetting::setGuestUserId(const std::string& id) {
  writeId(kGuest, id);
}
std::string GameSetting::getFBUserId() const {
  return readId(kFacebook);
}
void GameSetting::setFBUserId(const std::string& id) {
  writeId(kFacebook, id);
}

int GameSetting::getLastUserLevel() const {
  const int stored = read(kUserLevel, 0);
  return stored != 0 ? stored : player.level;
}
void GameSetting::setLastUserLevel(int level) {
  write(kUserLevel, level != 0 ? level : player.level);
}

bool GameSetting::isPushNotiCheck() {
  const bool before = read(kPushNotiCheck, false);
  if (!before) setPushNotiCheck(true);
  return before;
}
void GameSetting::setPushNotiCheck(bool done) {
  write(kPushNotiCheck, done);
}

bool GameSetting::getInstallLaunch() const {
  return read(kInstallLaunch, true);
}
void GameSetting::setInstallLaunch() {
  write(kInstallLaunch, false);
}

void GameSetting::setSpecialOfferTime(long long seconds) {
  saveLongLong(kSpecialOffer, seconds);
}

bool GameSetting::isSpecialOffer() {
  const long long now = getTimeSec();
  if (player.payment != 0 || now - getLongLong(kSpecialOffer) < kNearlyADay) return false;
  setSpecialOfferTime(now);
  return true;
}

bool GameSetting::isLastFBConnectNoti() {
  if (!player.appPopup || !oneOf(getLastUserLevel(), {9, 12, 14, 25})) return false;
  const long long now = getTimeSec(), last = getLastFBConnectNotiTime();
  if (now - last < kNearlyADay) return false;
  if (last >= 1) setLastFBConnectNotiTime(now);  // 0: the player never asked to be left alone
  return true;
}

bool GameSetting::havingFunNoti() const {
  return player.rateUsKind != 3 &&
         oneOf(getLastUserLevel(), {5, 15, 20, 25, 50, 100, 150, 200, 250, 300, 350, 400, 450, 500});
}

void GameSetting::setAdsDownloadCancelTime() {
  saveLongLong(kAdsCancel, getTimeSec());
}
bool GameSetting::checkAdsDownloadTime() const {
  return getTimeSec() >= getLongLong(kAdsCancel) + kAdsPause;
}
void GameSetting::setCoinShopPopupTime() {
  saveLongLong(kCoinShop, getTimeSec());
}
bool GameSetting::checkCoinShopPopupTime() const {
  return getTimeSec() >= getLongLong(kCoinShop) + kCoinShopPause;
}

bool GameSetting::checkNewSlot(int kind) {
  return announce("new_slot_kind_" + player.userId, kind);
}
bool GameSetting::checkCommingSoonSlot(int kind) {
  return announce("comming_soon_kind_" + player.userId, kind);
}

void GameSetting::setAppVersion(const std::string& text) {
  appVersion_ = text;
  std::string digits = text;
  replaceStr(digits, ".", "");
  appVersionNumber_ = convertLongLong(digits);
}
bool GameSetting::isUpdateBanner() const {
  return SystemUtil::getInstance()->getAppVersionLongLong() < appVersionNumber_;
}

// The settings file names no development server beside the game's own.
bool GameSetting::isDev() const {
  return false;
}
bool GameSetting::isStage() const {
  return Config::config().webBase().ends_with("/quillora_stage");
}
bool GameSetting::isLive() const {
  return Config::config().webBase().ends_with("/quillora");
}
