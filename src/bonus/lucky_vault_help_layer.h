#pragma once

// How the lucky vaults work, in three pages, and the question to a player whose gems do not reach for one.
#include <array>

#include "engine/views.h"
#include "ui/popup_layer.h"

class LuckyVaultHelpLayer : public PopupLayer {
 public:
  static LuckyVaultHelpLayer* create() { return engine::make<LuckyVaultHelpLayer>(); }
  bool init() override;

 private:
  static constexpr int kPages = 3;
  void setPageDot(int page);  // and the arrows

  engine::PageView* pages_ = nullptr;
  std::array<engine::Node*, kPages> dots_{};
  engine::Widget *left_ = nullptr, *right_ = nullptr;
};

class LuckyVaultPurchaseInfoLayer : public PopupLayer {  // "yes" leads to the gem shop
 public:
  static LuckyVaultPurchaseInfoLayer* create() { return engine::make<LuckyVaultPurchaseInfoLayer>(); }
  bool init() override;
};
