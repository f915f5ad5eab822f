#include "store/ads_manager.h"

#include <memory>

#include "base/config.h"
#include "base/strings.h"
#include "base/system_util.h"
#include "engine/core/event.h"
#include "net/game_web.h"
#include "platform/platform.h"
#include "store/ad_play.h"
#include "ui/parent_scene.h"

namespace {

// Lives from `init` to `dispose`.
struct AdService {
  AdPlay play;
  engine::Listeners listeners;
};

std::unique_ptr<AdService>& adService() {
  static std::unique_ptr<AdService> it;
  return it;
}

}  // namespace

bool AdsManager::init() {
  if (adService()) return true;
  adService() = std::make_unique<AdService>();
  engine::Listeners& listeners = adService()->listeners;
  listeners.on(ParentScene::kPlayAd, [](engine::Event& e) {
    auto* request = e.data<AdRequest>();
    if (request) request->taken = load(request->zone, request->bigWin, request->vault);
  });
  listeners.on(kAdvertisingId, [](engine::Event& e) {
    if (const auto* id = e.data<std::string>()) callbackAdvertisingId(*id);
  });
  platform::services().ads->start(callStateCallback);
  ClearAdsTypeList();
  callbackAdvertisingId(SystemUtil::getInstance()->getAdvertisingId());
  return true;
}

void AdsManager::dispose() {
  setAdShown(false);
  adService().reset();
}

bool AdsManager::load(const std::string& zone, int64_t bigWin, int vault) {
  if (!adService() || platform::services().ads->ready() < 0) return false;
  adService()->play.ask(zone, bigWin, vault);
  return true;
}

bool AdsManager::isAdsPlaying() {
  return adService() && adService()->play.playing();
}

void AdsManager::clearCurInfo() {
  if (adService()) adService()->play.forget();
}

void AdsManager::callStateCallback(int network, int state, std::string key, std::string type, std::string message) {
  if (adService()) adService()->play.onNews({network, state, std::move(key), std::move(type), std::move(message)});
}

void AdsManager::callbackAdvertisingId(const std::string& id) {
  if (id.empty()) return;
  const Config::Ads& ads = Config::config().ads;
  GameWeb::getInstance()->sendGet(ads.origin + "/games/" + ads.gameId +
                                  "/install?advertisingTrackingId=" + UriEncode(id));
}
