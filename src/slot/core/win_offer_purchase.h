#pragma once

// Buying the offer of a great win, for the two popups that sell it.
#include <functional>

#include "engine/event.h"
#include "ui/popup_layer.h"

class ProgressingLayer;

class WinOfferPurchase {
 public:
  explicit WinOfferPurchase(PopupLayer& popup) : popup_(popup) {}

  void listen(std::function<void()> bought);  // the popup closes itself
  void buy();                                 // nothing while a purchase is running

 private:
  void ended(engine::Event& event);

  PopupLayer& popup_;
  ProgressingLayer* progress_ = nullptr;
  std::function<void()> bought_;
};
