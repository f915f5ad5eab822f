#pragma once

// Tells of a sale, and leads to the coin shop.
#include "ui/popup_layer.h"

class SaleLayer : public PopupLayer {
 public:
  static SaleLayer* create() { return engine::make<SaleLayer>(); }
  bool init() override;

 private:
  void onTouchBuyCallback();
};
