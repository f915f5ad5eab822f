#pragma once

// How many rewarded ads the player may still watch, and what the shops pay for one.
#include <cstdint>
#include <map>

#include "base/json.h"

class AdInfo {
 public:
  bool enable = false;
  int remain = 0, max = 0, cur = 0;
  int64_t next = 0;  // seconds until the next ad
  int64_t rewardGem = 0, rewardCoin = 0;
  std::map<int, int> store{};  // kind of ad -> on or off; the first word counts

  void clear() { *this = {}; }
  bool parse(jsonw::From value);  // false, and nothing changed: no object

  // ---- kept for others: the game itself calls none of these ----
  bool isViewAdUI() const { return true; }
};
