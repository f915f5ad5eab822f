#pragma once

// A lucky vault has been opened: it shakes, gives way, and the player collects what was in it.
#include "ui/popup_layer.h"

class LuckyVaultCongLayer : public PopupLayer {
 public:
  // `coins`: the player's new total, as the server says; 0: it did not.
  static LuckyVaultCongLayer* create(int kind, uint64_t pay, uint64_t coins) {
    return engine::make<LuckyVaultCongLayer>(kind, pay, coins);
  }
  using PopupLayer::init;
  bool init(int kind, uint64_t pay, uint64_t coins);
  void showPopup(engine::Node* parent, float unused = 0) override;

 private:
  void onClickButtonClaim();

  engine::Widget* claim_ = nullptr;
  engine::Node* burst_ = nullptr;
  uint64_t coins_ = 0;
};
