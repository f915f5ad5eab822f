// The 2x chance of the daily wheel: permission, a key for the story's link, the story, then the second pay. Whatever
// fails on the way, the turn itself can still be collected.
#include "base/times.h"
#include "bonus/daily_spin_result.h"
#include "engine/core/event.h"
#include "engine/core/log.h"
#include "model/analytics_events.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "net/net_crypto.h"
#include "session/facebook/fb_api.h"
#include "session/web_request.h"
#include "ui/gains.h"

namespace {
constexpr char kClickAnswer[] = "fc_dailyspin2x", kStoryPosted[] = "FB::EVENT::DAILY2XCHANCE";
constexpr char kKind[] = "dailyspin2x", kPlace[] = "daliyPopup.Wheel.CollectX2";
using Coins = unsigned long long;
}  // namespace

void DailySpin2ResultLayer::listenFor2xChance() {
  on(FBApi::kPermission, [this](engine::Event& e) { onFBPermissionCallback(e.data<FacebookResult>()); });
  on(kClickAnswer, [this](engine::Event& e) { onFiveClickDailyBonus2xCallback(e.data<jsonw::Document>()); });
  on(kStoryPosted, [this](engine::Event& e) { onFBDaily2xChance(e.data<FacebookResult>()); });
  on(WebRequest::kWheelAgainAnswer, [this](engine::Event& e) { onDailySpin2xCallback(e.data<jsonw::Document>()); });
}

void DailySpin2ResultLayer::onFBPermissionCallback(const FacebookResult* result) {
  if (!result || result->code != 0) return collectDailySpin();
  if (FBApi::getInstance()->hasFacebookPermission(FBApi::kPublishActions)) return reqeustFiveClick();
  setEnableCollectButton(true);
}

void DailySpin2ResultLayer::reqeustFiveClick() {
  const std::string key = getUUID(engine::strf("%lld-%llu-%s-%s", static_cast<long long>(getTimeSec()),
                                               Coins{GameUser::getInstance()->getUserIdULong()}, kKind, kPlace));
  if (!WebRequest::reqeustFiveClick(kKind, kPlace, key, kClickAnswer, std::to_string(dailySpin_.total)))
    setEnableCollectButton(true);
}

void DailySpin2ResultLayer::onFiveClickDailyBonus2xCallback(const jsonw::Document* answer) {
  const std::string key = jsonw::GetString(answer, "click_key");
  const uint64_t pay = jsonw::amount(answer, "pay").value_or(0);
  if (key.empty() || pay == 0) return setEnableCollectButton(true);
  FBApi::getInstance()->dailySpin2x(jsonw::GetInt(answer, "person"), pay, key, kStoryPosted);
}

void DailySpin2ResultLayer::onFBDaily2xChance(const FacebookResult* result) {
  if (!result || result->code != 0 || FBApi::isApiError(result->data)) return collectDailySpin();
  setEnableCollectButton(!WebRequest::request2xChance2(static_cast<int>(dailySpin_.shareId), dailySpin_.otp));
}

void DailySpin2ResultLayer::onDailySpin2xCallback(const jsonw::Document* answer) {
  const Coins extra = jsonw::amount(answer, "pay").value_or(0), balance = jsonw::amount(answer, "coin").value_or(0);
  if (jsonw::GetString(answer, "rep") != "2xchance" || extra == 0 || balance == 0) return setEnableCollectButton(true);
  const Coins coin = dailySpin_.coin, total = static_cast<Coins>(dailySpin_.total), doubled = total + extra;
  GameUser::getInstance()->coins().win(dailySpin_.prize, extra);
  collectCoins(dailySpin_.prize);
  FBEvent::logEvent("m_Daily_Spin", 1, {{"PayYN", "Y"}});
  StatManager::logForStat(StatManager::DailyWheel,
                          "DailySpin2ResultLayer::onDailySpin2xCallback --> Coin = %llu, Pay = %llu,  2xCoin = %llu, "
                          "2xPay = %llu , TotalPay = %llu",
                          coin, total, balance, doubled, doubled + total);
  closeWith(0);
}
