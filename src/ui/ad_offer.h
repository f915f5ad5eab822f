#pragma once

// The button of a popup that offers a rewarded ad: plays it, and takes in its end. Results of ads that others have
// started are not for this popup.
#include <cstdint>
#include <functional>
#include <string>

#include "base/json.h"
#include "engine/core/event.h"

void tellOfAd(const std::string& text);
void showAdError(int error);  // "errorCode" of an ad's result, other than 0

class AdOffer {
 public:
  // Data: the zone. The player collects what an ad has multiplied; whoever holds the plain prize back lets go of it, so
  // that both are counted as one.
  static constexpr char kCollected[] = "AdOffer::Collected";

  explicit AdOffer(std::string adZone) : zone(std::move(adZone)) {}
  AdOffer(const AdOffer&) = delete;
  ~AdOffer();
  const std::string zone;

  void start(uint64_t bigWin = 0, int vault = 0);  // see ParentScene::showAds
  // With "ADS::EVENT::POPUP::RESULT": what this offer's ad has paid. Null for another's ad, and for one that failed:
  // the player has been told why.
  const jsonw::Document* paidBy(engine::Event& event) const;
  // The same for an ad that multiplies coins: `paid` runs, the reward shows, and `seen` follows when the player has
  // closed it.
  void ended(engine::Event& event, const std::function<void()>& paid, std::function<void()> seen) const;

  // An offer that waits for the end of its ad; it will show what the ad has paid.
  static bool waits() { return running_ != nullptr; }

 private:
  static const AdOffer* running_;  // one ad plays at a time; null: none, or one that no popup waits for
};
