/*
 * Follows one rewarded ad from the button to its payout. start() notes the offer in the static
 * running_ and has the scene play the ad; paidBy() accepts the result only for that offer and its
 * zone, and ended() adds the coin reward popup on top.
 */
#include "ui/ad_offer.h"

#include "engine/core/log.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

void tellOfAd(const std::string& text) {
  PopupLayer* box = MessageLayer::create(MessageLayer::Ok, text);
  if (box) box->comesUnasked();
  presentPopup(box);
}

void showAdError(int error) {
  constexpr int kPaidAlready = 2;
  tellOfAd(error == kPaidAlready ? "You have already received coins for this.\nPlease try after a moment."
                                 : "Please try after a moment or contact us.");
}

const AdOffer* AdOffer::running_ = nullptr;

AdOffer::~AdOffer() {
  // Another offer may have started since; its wait has to survive this one.
  if (running_ == this) running_ = nullptr;
}

void AdOffer::start(uint64_t bigWin, int vault) {
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  if (!scene) return;
  running_ = this;
  scene->showAds(zone, static_cast<int64_t>(bigWin), vault);
}

const jsonw::Document* AdOffer::paidBy(engine::Event& event) const {
  const auto* answer = event.data<jsonw::Document>();
  if (running_ != this || !answer || jsonw::GetString(*answer, "rewardType") != zone) return nullptr;
  // Cleared before the error is looked at: a failed ad ends the wait too, and a second result for
  // the same ad yields null.
  running_ = nullptr;
  // An answer without a code counts as failed and gets the general text of showAdError().
  const int error = jsonw::GetInt(*answer, "errorCode", -1);
  engine::notef("Ad for \"%s\" ended with %d", zone.c_str(), error);
  if (error == 0) return answer;
  showAdError(error);
  return nullptr;
}

void AdOffer::ended(engine::Event& event, const std::function<void()>& paid, std::function<void()> seen) const {
  const jsonw::Document* answer = paidBy(event);
  if (!answer) return;
  paid();
  openPopup("adsResult",
            {{"type", zone},
             {"origin", jsonw::GetInt64(*answer, "originCoin")},
             {"reward", jsonw::GetInt64(*answer, "rewardCoin")}},
            [seen = std::move(seen)](int) { seen(); });
}
