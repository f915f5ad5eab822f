#include "bonus/daily_spin_result.h"

#include "base/game_setting.h"
#include "base/sound_manager.h"
#include "base/spine_wrapper.h"
#include "base/times.h"
#include "engine/anim/action.h"
#include "model/ads_zones.h"
#include "model/analytics_events.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "ui/gains.h"
#include "ui/number_action.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

namespace {
constexpr char kZone[] = "dailyspin_multiplier";
constexpr float kAppear = 0.5f, kCount = 1, kNextRow = 0.8f;

}  // namespace

bool DailySpin2ResultLayer::init() {
  engine::Node *connect = nullptr, *why = nullptr, *friends = nullptr, *close = nullptr, *chance = nullptr;
  const auto collect = [this] {
    setResult(0);
    collectDailySpin();
  };
  const auto watch = [this] {
    setResult(1);
    collectDailySpin();
    if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->showAds(kZone);
  };
  if (!PopupLayer::init() ||
      !build("popup/bonus/dailySpin/result/SpinResultLayer.csb", {{"collectBtn", collect_},
                                                                  {"collectBtn", collect},
                                                                  {"AdsBtn", ads_},
                                                                  {"AdsBtn", watch},
                                                                  {"closeBtn", close},
                                                                  {"2xChanceBtn", chance},
                                                                  {"friendsBonusText", friends},
                                                                  {"connBtn", connect},
                                                                  {"connBtn", [] { openPopup("facebookLogin"); }},
                                                                  {"whyBtn", why},
                                                                  {"whyBtn", [] { openPopup("facebook"); }}}))
    return false;
  close->setVisible(false);
  chance->setVisible(false);
  listenFor2xChance();
  engine::setText(ads_->child("Text"), "x" + AdsZones::getAdsMultiple(kZone, 0, 0));
  if (!AdsZones::isAdsActive(kZone)) {  // used up for today
    ads_->setVisible(false);
    collect_->setX(0);
  }
  const bool guest = !GameSetting::getInstance()->isFacebookUser();
  friends->setVisible(!guest);
  connect->setVisible(guest);
  why->setVisible(guest);
  return true;
}

void DailySpin2ResultLayer::setEnableCollectButton(bool on) {
  for (engine::Button* b : {collect_, ads_}) {
    b->setTouchable(on);
    b->setBright(on);
  }
}

// The plate of a row comes with what stands on it.
engine::ActionPtr DailySpin2ResultLayer::reveal(const char* holder, const char* skeleton, const Names& parts) {
  for (const char* name : parts) root()->child(name)->setOpacity(0);
  const std::string folder = "motion/dailySpinResult/";
  return act::call([this, parts, holder, file = folder + skeleton, atlas = folder + "dailySpinResult.atlas"] {
    SpineWrapper::create(file, atlas, false, root()->child(holder), "star_dailyspin_popup");
    for (const char* name : parts) root()->child(name)->run(act::fadeIn(kAppear));
  });
}

engine::ActionPtr DailySpin2ResultLayer::count(const char* text, int64_t coins) {
  return act::call([this, text, coins] {
    engine::run(root()->child(text), NumberAction::create(0, static_cast<unsigned long long>(coins), kCount, "$ "));
  });
}

void DailySpin2ResultLayer::setDailySpin(const DailySpin& record) {
  struct Row {
    const char *holder, *skeleton;
    Names parts;  // first the amount
    int64_t coins;
  };
  const Row rows[] = {
      {"spineSpin", "Lobby_dailyspin_popup_spin_bonus.skel", {"spinBonusText"}, record.spinPay},
      {"spineLevel", "Lobby_dailyspin_popup_level_bonus.skel", {"levelBonusText"}, record.levelPay},
      {"spineFriends",
       "Lobby_dailyspin_popup_friends_bonus.skel",
       {"friendsBonusText", "connBtn", "whyBtn"},
       record.friendsPay},
      {"spineVip", "Lobby_dailyspin_popup_vip_bonus.skel", {"activeFriendsText"}, record.vipPay},
      {"spineTotalBonus", "Lobby_dailyspin_popup_total_Bonus.skel", {"totalBonusText"}, record.total},
  };
  dailySpin_ = record;
  setEnableCollectButton(false);
  std::vector<engine::ActionPtr> steps{act::delay(kAppear)};
  for (const Row& row : rows) {
    steps.insert(steps.end(), {reveal(row.holder, row.skeleton, row.parts), act::delay(kAppear)});
    if (!root()->child(row.parts[0])->visible()) continue;  // a guest's friends
    const bool last = &row == std::end(rows) - 1;
    steps.insert(steps.end(), {count(row.parts[0], row.coins), act::delay(last ? kCount : kNextRow)});
  }
  steps.push_back(act::call([this] { setEnableCollectButton(true); }));
  run(act::seq(std::move(steps)));
  if (record.next > 0) GameUser::getInstance()->setDailySpinTime(getTimeSec(), record.next);
}

void DailySpin2ResultLayer::collectDailySpin() {
  setEnableCollectButton(false);
  SoundManager::getInstance()->playEffectSound("popup/bonus/sound/dailyslide.mp3", false, 1);
  collectCoins(dailySpin_.prize);
  FBEvent::logEvent("m_Daily_Spin", 1, {{"PayYN", "N"}});
  StatManager::logForStat(StatManager::DailyWheel,
                          "DailySpin2ResultLayer::collectDailySpin --> coin: %llu, totalpay: %lld",
                          static_cast<unsigned long long>(dailySpin_.coin), static_cast<long long>(dailySpin_.total));
  closePopup(false);
}
