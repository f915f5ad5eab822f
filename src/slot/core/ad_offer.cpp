#include "slot/core/ad_offer.h"

#include "base/json.h"
#include "engine/files.h"
#include "model/ads_zones.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

void AdOffer::start(uint64_t bigWin) {
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  if (!scene) return;
  started_ = true;
  scene->showAds(zone, static_cast<int64_t>(bigWin));
}

void AdOffer::ended(engine::Event& event, const std::function<void()>& paid, std::function<void()> seen) {
  const auto* answer = event.data<jsonw::Document>();
  if (!started_ || !answer || jsonw::GetString(*answer, "rewardType") != zone) return;
  started_ = false;
  const int error = jsonw::GetInt(*answer, "errorCode", -1);
  engine::logf("Ad for \"%s\" ended with %d", zone.c_str(), error);
  AdsZones::setAdsActive(zone, jsonw::GetBool(*answer, "active", true));
  if (error != 0) {
    presentPopup(MessageLayer::create(MessageLayer::Ok, error == 2 ? "You have already received coins for this.\n"
                                                                     "Please try after a moment."
                                                                   : "Please try after a moment or contact us."));
    return;
  }
  paid();
  openPopup("adsResult",
            {{"type", zone},
             {"origin", jsonw::GetInt64(*answer, "originCoin")},
             {"reward", jsonw::GetInt64(*answer, "rewardCoin")}},
            [seen = std::move(seen)](int) { seen(); });
}
