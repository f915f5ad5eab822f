#pragma once

// The button of a popup that offers a rewarded ad: plays it, and takes in its end. Results of ads that others have
// started are not for this popup.
#include <cstdint>
#include <functional>
#include <string>

#include "engine/event.h"

class AdOffer {
 public:
  explicit AdOffer(std::string adZone) : zone(std::move(adZone)) {}
  const std::string zone;

  void start(uint64_t bigWin = 0);
  // "ADS::EVENT::POPUP::RESULT". An error gets its message; else `paid` runs, the reward shows, and `seen` follows when
  // the player has closed it.
  void ended(engine::Event& event, const std::function<void()>& paid, std::function<void()> seen);

 private:
  bool started_ = false;
};
