#pragma once

// Hands the sections of the mobile-info answer to the models. Each section's reader also serves the small answers that
// have the shape of that section. False: the value has not the needed shape, and no model was touched. Main thread.
#include "base/json.h"

class WebMobileInfoParser {
 public:
  static bool parse(jsonw::From answer);

  static bool parseProfile(jsonw::From value);  // an object with the list "jsonUser"
  static bool parseJackpot(jsonw::From value);
  static bool parseTimeBonusInfo(jsonw::From value);
  static bool parseInboxInfo(jsonw::From value);
  static bool parseVIPInfo(jsonw::From value);  // "vip", the status, and "deal"
  static bool parseDailyInfo(jsonw::From value);
  static bool parseTTL(jsonw::From value);
  static bool parseMobileConfig(jsonw::From value);  // false also when a catalogue could not be saved
  static bool parseAdConfig(jsonw::From value);      // always true
  static bool parseCoinShopItems(jsonw::From value);
  static bool parseGemShopItems(jsonw::From value);
  static bool parseSlotRank(jsonw::From value);
  static bool pareseBingo(jsonw::From value);
  static bool pareseSlotOpenList(jsonw::From value);
  static bool pareseLuckyVaultInfo(jsonw::From value);
  static bool parseAdInfo(jsonw::From value);

  // ---- kept for others: the game itself calls none of these ----
  static bool parseMvpItems(jsonw::From value);
  static bool parseStepUpItems(jsonw::From value);
};
