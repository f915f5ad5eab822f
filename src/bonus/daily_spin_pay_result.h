#pragma once

// The sum of bought turns of the daily wheel. The server has paid it; collecting, or closing, adds it to the counter.
#include <cstdint>

#include "model/balance.h"
#include "model/field.h"
#include "ui/popup_layer.h"

class DailySpinPayResultLayer : public PopupLayer {
 public:
  static DailySpinPayResultLayer* create() { return engine::make<DailySpinPayResultLayer>(); }
  bool init() override;
  void setDisplayTotalCoin(uint64_t coins, const Balance::Held& prize);

  // ---- kept for others: the game itself calls none of these ----
  FIELD(uint64_t, totalCoin_, getTotalCoin, setTotalCoin, 0);  // as it is logged; the server has paid its own sum

 private:
  void collectDailySpin();

  engine::Node* text_ = nullptr;
  Balance::Held prize_;
};
