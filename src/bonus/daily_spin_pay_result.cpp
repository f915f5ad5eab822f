#include "bonus/daily_spin_pay_result.h"

#include "base/numbers.h"
#include "base/sound_manager.h"
#include "base/spine_wrapper.h"
#include "engine/anim/action.h"
#include "model/stat_manager.h"
#include "ui/gains.h"

namespace act = engine::act;

bool DailySpinPayResultLayer::init() {
  engine::Node* spine = nullptr;
  const auto collect = [this] { collectDailySpin(); };
  if (!PopupLayer::init() ||
      !build("popup/bonus/dailySpin/result/DailySpinTotalResult.csb",
             {{"txtTotalCoin", text_}, {"btnCollect", collect}, {"btnClose", collect}, {"spine", spine}}))
    return false;
  run(act::seq({act::delay(0.1f), act::call([spine] {
                  const std::string folder = "motion/dailySpinResult/";
                  SpineWrapper::create(folder + "dailyspin_congratulations.skel", folder + "dailySpinResult.atlas",
                                       spine, "start", "loop");
                })}));
  return true;
}

void DailySpinPayResultLayer::setDisplayTotalCoin(uint64_t coins, const Balance::Held& prize) {
  prize_ = prize;
  totalCoin_ = coins;
  engine::setText(text_, getCurrencyString(coins, "$ "));
}

void DailySpinPayResultLayer::collectDailySpin() {
  SoundManager::getInstance()->playEffectSound("popup/bonus/sound/dailyslide.mp3", false, 1);
  collectCoins(prize_);
  StatManager::logForStat(StatManager::DailyWheel, "DailySpinPayResultLayer::collectDailySpin --> totalpay: %lld",
                          static_cast<long long>(totalCoin_));
  closePopup(false);
}
