#pragma once

// Plays rewarded ads, one at a time: asks the server for a reward key, lets the system show the ad, tells the server
// how it went, and raises "ADS::EVENT::POPUP::RESULT" with the answer. Scenes start one with ParentScene::showAds.
#include <cstdint>
#include <string>

#include "model/ads_zones.h"

class AdsManager : public AdsZones {
 public:
  static bool init();  // once; `dispose` lets it begin anew
  static void dispose();

  // False: no ad is ready. `bigWin`: coins won, for "bigwin"; `vault`: its number, for "luckyvault". A new ad replaces
  // one that still runs.
  static bool load(const std::string& zone, int64_t bigWin, int vault);
  static bool isAdsPlaying();

  // From the system: how the ad goes, and the device's id.
  static void callStateCallback(int network, int state, std::string key, std::string type, std::string message);
  static void callbackAdvertisingId(const std::string& id);  // tells the ad network of the install; not without an id

  // ---- kept for others: the game itself calls none of these ----
  static void clearCurInfo();
  static bool load(const std::string& zone, bool /*unused*/, int64_t bigWin, int vault) {
    return load(zone, bigWin, vault);
  }
};
