// Timers, inbox, support replies and VIP: what the lobby tells the player about.
#include <sstream>

#include "base/strings.h"
#include "base/times.h"
#include "engine/io/store.h"
#include "model/game_user.h"
#include "model/take.h"

namespace {

constexpr int64_t kClickPause = 43200;  // seconds
constexpr int kVVip = 200;
constexpr char kNewClass[] = "vipNewClass_";  // and the card's number
constexpr char kVipStart[] = "VipStartDate", kVipNow[] = "VipCurrentClass", kVipNext[] = "VipNextClass";

// The latest new class that this device has heard of. An answer names it once, and a popup may tell of it much later:
// after an offer, or at the next start.
struct NewClass {
  static constexpr int64_t kTold = -1;

  int vipClass = 0;
  int64_t bonus = kTold;  // until a popup has told
  std::string start;      // of the month that it came in

  explicit NewClass(const VIP& vip) {
    std::istringstream(engine::store().getText(kNewClass + vip.getCardNo())) >> vipClass >> bonus >> start;
  }
  void keep(const std::string& cardNo) const {
    engine::store().setText(kNewClass + cardNo, std::to_string(vipClass) + " " + std::to_string(bonus) + " " + start);
  }
};

int64_t bonusLeft(const Countdown& timer, int64_t now) {
  return timer.started() ? timer.left(now) : -1;
}

}  // namespace

int64_t GameUser::getServerTime() const {
  return getTimeSec() - localTimeDiff_;
}

void GameUser::setDailyInfo(int64_t now, jsonw::From object) {
  int64_t interval = 0;
  if (take::integer(jsonw::getObject(object, "dailyspin"), "next", interval)) setDailySpinTime(now, interval);
  if (take::integer(object, "dailybonus", interval)) setDailyBonusTime(now, interval);
}

int64_t GameUser::remainDailySpinTime(int64_t now) const {
  return bonusLeft(dailySpin_, now);
}
int64_t GameUser::remainDailyBonusTime(int64_t now) const {
  return bonusLeft(dailyBonus_, now);
}
int64_t GameUser::remainTimeBonusTime(int64_t now) const {
  return bonusLeft(timeBonus_, now);
}

bool GameUser::isDailyBonusClickTime() {
  const int64_t now = getTimeSec();
  if (lastBonusClick_ != 0 && now - lastBonusClick_ < kClickPause) return false;
  lastBonusClick_ = now;
  return true;
}

void GameUser::setInBoxInfo(jsonw::From object) {
  if (jsonw::GetString(object, "kind") != "allcount") return;
  take::integer(object, "count", inBox_.count);
  take::integer(object, "giftnum", inBox_.giftNum);
  take::integer(object, "giftmax", inBox_.giftMax);
  take::integer(object, "giftlast", inBox_.giftLast);
  take::integer(object, "inbox_gifts", inBox_.inboxGifts);
  facebookGifts_ = inBox_.inboxGifts;
  piluGifts_ = inBox_.count;
}

void GameUser::increaseFBGiftCollectedCount(int n) {
  if (n > 0) inBox_.giftNum += n;
}
int GameUser::getRemaindFBCount() const {
  return std::max(0, inBox_.giftMax - inBox_.giftNum);
}

void GameUser::addTTLReply(const std::string& encoded) {
  if (!encoded.empty()) replies_.push_back(UriDecode(encoded));
}
std::string GameUser::getTTLReply() const {
  std::string all;
  for (const std::string& reply : replies_) all += reply + "\n";
  return all;
}

void GameUser::setTermsPrivacyList(jsonw::From array) {
  terms_.clear();
  if (!array.get() || !array.get()->IsArray()) return;
  for (const jsonw::Value& term : array.get()->GetArray()) {
    if (term.IsString() && term.GetStringLength() > 0) terms_.push_back(term.GetString());
  }
}

void GameUser::setVIP(jsonw::From object, bool userList) {
  auto vip = VIP::create(object, userList);
  if (!vip || !vip->isClassNamed()) return;  // it would make him a beginner
  vip_ = std::move(vip);
  NewClass latest(*vip_);
  const bool known = latest.vipClass == vip_->getClass() && latest.start == vip_->getStartDate();
  if (vip_->getIssueSection() > 0 && !known) {
    latest.vipClass = vip_->getClass();
    latest.bonus = std::max<int64_t>(vip_->getStatusBonus(), 0);
    latest.start = vip_->getStartDate();
    latest.keep(vip_->getCardNo());
  }
  vipClassChanged_ = latest.bonus != NewClass::kTold && latest.vipClass == vip_->getClass();
  if (vipClassChanged_) vip_->setStatusBonus(latest.bonus);
  changeVipDropNoti_ = vip_->getDropNoti() >= 1 && vip_->getClass() != kVVip;
}

void GameUser::clearChangeVipClass() {
  if (!std::exchange(vipClassChanged_, false)) return;
  NewClass latest(*vip_);
  latest.bonus = NewClass::kTold;
  latest.keep(vip_->getCardNo());
}

void GameUser::moveNewVipClass(const std::string& player) const {
  if (vip_) NewClass(*vip_).keep(player);
}

// The step that the player was last told about is remembered on the device.
bool GameUser::isVipClassUp() {
  engine::Store& store = engine::store();
  if (!vip_) return false;
  if (store.getText(kVipStart) != vip_->getStartDate()) clearVipClassUp();
  const int now = vip_->getClass(), next = vip_->getNext1VipClass();
  const bool told = store.getInt(kVipNow) == now && store.getInt(kVipNext) == next;
  if (vip_->getNextVipStatus() != 2 || told || now >= next) return false;
  store.setInt(kVipNow, now);
  store.setInt(kVipNext, next);
  store.setText(kVipStart, vip_->getStartDate());
  return true;
}

void GameUser::clearVipClassUp() {
  engine::store().setInt(kVipNow, 0);
  engine::store().setInt(kVipNext, 0);
}
