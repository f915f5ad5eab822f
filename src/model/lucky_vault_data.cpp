#include "model/lucky_vault_data.h"

#include <algorithm>
#include <climits>

#include "base/system_util.h"
#include "base/times.h"
#include "engine/core/event.h"
#include "model/countdown.h"
#include "model/game_user.h"

namespace {

constexpr int kBoxes = 3;
constexpr const char* kKinds[] = {"wood", "bronze", "silver", "gold"};

std::string key(const char* before, int box, const char* behind = "") {
  return before + std::to_string(box) + behind;
}

std::string capital(std::string name) {
  name[0] = static_cast<char>(name[0] - 'a' + 'A');
  return name;
}

// The same questions of one box and of all.
enum BoxState { kEmpty = 0, kUnlocking = 1, kOpen = 2, kWaiting = 3 };
BoxState stateOf(const stLuckyVaultBox& box) {
  if (box.remainTime() > 0) return kUnlocking;
  if (box.open) return kOpen;
  return box.kind >= 1 ? kWaiting : kEmpty;
}

}  // namespace

int64_t stLuckyVaultBox::remainTime() const {
  return Countdown(updateTime, remain).left();
}

bool LuckyVaultData::setLuckyVaultData(jsonw::From value, bool config) {
  if (!jsonw::getValue(value, key("vault", 1))) return false;
  boxes_.clear();
  for (int i = 1; i <= kBoxes; ++i) {
    const auto remain = static_cast<int64_t>(
        std::min<uint64_t>(jsonw::amount(value, key("vault", i, "_remain")).value_or(0), INT64_MAX));
    boxes_.push_back({.kind = jsonw::GetInt(value, key("vault", i)),
                      .remain = boundedTime(remain),
                      .updateTime = getTimeSec(),
                      .gem = jsonw::GetInt(value, key("vault", i, "_gem")),
                      .open = jsonw::GetInt(value, key("vault", i, "_open")) != 0});
  }
  if (config) {
    readKinds(value);
    SystemUtil::getInstance()->cancelLoaclPush();
    planReminder();
  }
  const auto gems = jsonw::signedAmount(value, "usergem");
  if (gems && jsonw::GetInt64(value, "paygem") >= 1) {
    GameUser::getInstance()->setGem(*gems);
    engine::raise(GameUser::kRefreshCash);
  }
  if (jsonw::GetInt(value, "kind") == 1) planReminder();
  return true;
}

void LuckyVaultData::readKinds(jsonw::From value) {
  kinds_.clear();
  for (const std::string kind : kKinds) {
    kinds_.push_back({.winToUp = jsonw::GetInt64(value, "winToUp_" + kind),
                      .openTime = jsonw::GetInt64(value, "openTime_" + kind),
                      .openGem = jsonw::GetInt64(value, "openGem_" + kind)});
  }
}

// For the last vault that is being unlocked.
void LuckyVaultData::planReminder() const {
  const auto box = std::find_if(boxes_.rbegin(), boxes_.rend(), [](const stLuckyVaultBox& b) { return b.remain > 0; });
  if (box == boxes_.rend()) return;
  const std::string text = getKindToString3(box->kind) + " unlocked! Open it now!";
  SystemUtil::getInstance()->registerLocalPush("Quillora Notification", text.c_str(),
                                               static_cast<int>(std::min<int64_t>(box->remain, INT_MAX)));
}

const stLuckyVaultBox* LuckyVaultData::getLuckyVaultBox(int index) const {
  return index >= 1 && index <= static_cast<int>(boxes_.size()) ? &boxes_[static_cast<size_t>(index - 1)] : nullptr;
}
int LuckyVaultData::getVaultKind(int index) const {
  const stLuckyVaultBox* box = getLuckyVaultBox(index);
  return box ? box->kind : -1;
}
int64_t LuckyVaultData::getVaultRemainTime(int index) const {
  const stLuckyVaultBox* box = getLuckyVaultBox(index);
  return box ? box->remainTime() : 0;
}

int LuckyVaultData::getLuckyVaultBoxState(int index) const {
  const stLuckyVaultBox* box = getLuckyVaultBox(index);
  if (!box) return kEmpty;
  const BoxState state = stateOf(*box);
  return state == kWaiting && box->remain > 0 ? kEmpty : state;  // run out, but the server has not said so
}

int LuckyVaultData::getLuckyVaultState() const {
  if (isRemainVault()) return kUnlocking;
  if (isOpenVault()) return kOpen;
  const bool waiting = std::any_of(boxes_.begin(), boxes_.end(), [](const auto& b) { return stateOf(b) == kWaiting; });
  return waiting ? kWaiting : kEmpty;
}

int LuckyVaultData::isOpenItNow() const {
  for (int i = kBoxes; i >= 1; --i) {
    const stLuckyVaultBox* box = getLuckyVaultBox(i);
    if (box && stateOf(*box) == kOpen) return i;
  }
  return 0;
}

int LuckyVaultData::getRemmainVaultIndex() const {
  for (int i = kBoxes; i >= 1; --i) {
    if (getVaultRemainTime(i) > 0) return i;
  }
  return -1;
}

int LuckyVaultData::getOpenVaultIndex() const {
  const auto box = std::find_if(boxes_.begin(), boxes_.end(), [](const stLuckyVaultBox& b) { return b.open; });
  return box != boxes_.end() ? static_cast<int>(box - boxes_.begin()) + 1 : -1;
}

// A vault that is being unlocked gets cheaper by the minute.
int64_t LuckyVaultData::getLuckyVaultOpenNeedGem(int index) const {
  const stLuckyVaultBox* box = getLuckyVaultBox(index);
  if (!box) return 0;
  const stLuckyVaultInfo kind = ofKind(box->kind);
  if (!box->open) return kind.openGem;
  const int64_t minutes = (box->remainTime() + 59) / 60;
  const int64_t perMinute = kind.openTime >= 60 ? kind.openGem / (kind.openTime / 60) : 0;
  if (minutes == 0 || perMinute <= 0) return 0;
  return minutes > kind.openGem / perMinute ? kind.openGem : minutes * perMinute;
}

stLuckyVaultInfo LuckyVaultData::ofKind(int kind) const {
  return kind >= 1 && kind <= static_cast<int>(kinds_.size()) ? kinds_[static_cast<size_t>(kind - 1)]
                                                              : stLuckyVaultInfo();
}

std::string LuckyVaultData::getKindToStringShort(int kind) {
  return kKinds[kind >= 1 && kind <= 4 ? kind - 1 : 0];
}
std::string LuckyVaultData::getKindToString(int kind) {
  return getKindToStringShort(kind) + "Vault";
}
std::string LuckyVaultData::getKindToString2(int kind) {
  return capital(getKindToString(kind));
}
std::string LuckyVaultData::getKindToString3(int kind) {
  return capital(getKindToStringShort(kind)) + " Vault";
}

void LuckyVaultData::setVaultAnimationName(int index, const std::string& name) {
  if (getLuckyVaultBox(index)) boxes_[static_cast<size_t>(index - 1)].animationName = name;
}
