#pragma once

// How the lucky vaults work, in three pages.
#include <array>

#include "engine/widgets/views.h"
#include "ui/popup_layer.h"

class LuckyVaultHelpLayer : public PopupLayer {
 public:
  static LuckyVaultHelpLayer* create() { return engine::make<LuckyVaultHelpLayer>(); }
  bool init() override;
  void showPopup(engine::Node* parent, float unused = 0) override;

 private:
  static constexpr int kPages = 3;
  void setPageDot(int page);  // and the arrows

  engine::PageView* pages_ = nullptr;
  std::array<engine::Node*, kPages> dots_{};
  engine::Widget *left_ = nullptr, *right_ = nullptr;
};
