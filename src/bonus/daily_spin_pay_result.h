#pragma once

// The sum of bought turns of the daily wheel. The server has paid it; collecting, or closing, adds it to the counter.
#include <cstdint>

#include "ui/popup_layer.h"

class DailySpinPayResultLayer : public PopupLayer {
 public:
  static DailySpinPayResultLayer* create() { return engine::make<DailySpinPayResultLayer>(); }
  bool init() override;
  // `balance`: the player's coins with them, if the server has told it. The counter may have learnt of them meanwhile.
  void setDisplayTotalCoin(uint64_t coins, uint64_t balance = 0);

 private:
  void collectDailySpin();

  engine::Node* text_ = nullptr;
  uint64_t totalCoin_ = 0, balance_ = 0;
};
