#pragma once

// Buying the offer of a great win, for the two popups that sell it.
#include <functional>

#include "engine/core/event.h"
#include "ui/popup_layer.h"

class ProgressingLayer;

class WinOfferPurchase {
 public:
  explicit WinOfferPurchase(PopupLayer& popup) : popup_(popup) {}

  void listen(std::function<void()> bought);  // the popup closes itself
  bool buy();                                 // false: another purchase is running, or there is no store

 private:
  void ended(engine::Event& event);

  PopupLayer& popup_;
  ProgressingLayer* progress_ = nullptr;
  std::function<void()> bought_;
};
