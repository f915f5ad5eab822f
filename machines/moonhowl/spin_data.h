#pragma once

// A result of Moonhowl: which symbols lie under a moon, and which jackpot the clouds hide.
#include "slot/core/model/slot_spin_data.h"

struct WolfJackpotMoonJackpotInfo {
  int reel = 0, row = 0, symbol = 0;
};

class WolfJackpotSpinData : public SlotSpinData {
 public:
  static constexpr int kScatter = 1024, kWildAdd = 4096, kBonusAdd = 8192;
  static constexpr int kMoon = 2048;  // also added to the id of a symbol that lies under one
  static bool underMoon(int id) { return id > kMoon && id < 2 * kMoon; }

  bool init(const jsonw::Value& answer) override;
  int getJackpot() const override { return 1; }  // no vault takes a win here

  const std::vector<WolfJackpotMoonJackpotInfo>& getMoonSymbols() const { return moonSymbols_; }  // reel by reel
  int getBucks() const { return bucks_; }  // 0 Grand, 1 Mega, 2 Major, 3 Minor; -1: none
  bool isJackpotBonus() const { return bucks_ >= 0; }

  // For the pay cycle: a closing display shows only the scatters' pay, a free spin all but that. The sums stay.
  void dropUnshownPays();

 private:
  std::vector<WolfJackpotMoonJackpotInfo> moonSymbols_;
  int bucks_ = -1;
};
