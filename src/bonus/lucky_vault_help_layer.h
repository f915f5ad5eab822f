#pragma once

// How the lucky vaults work, in three pages.
#include <array>

#include "bonus/lucky_vault_popup.h"
#include "engine/widgets/views.h"

class LuckyVaultHelpLayer : public LuckyVaultPopup {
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
