#pragma once

// A lucky vault has been opened: it shakes, gives way, and the player collects what was in it.
#include "bonus/lucky_vault_popup.h"
#include "model/balance.h"

class LuckyVaultCongLayer : public LuckyVaultPopup {
 public:
  // With the answer that has paid it. The balance is known from there.
  static LuckyVaultCongLayer* create(int kind, uint64_t pay, uint64_t /*balance*/ = 0) {
    return engine::make<LuckyVaultCongLayer>(kind, pay);
  }
  using PopupLayer::init;
  bool init(int kind, uint64_t pay);
  void showPopup(engine::Node* parent, float unused = 0) override;

 private:
  void onClickButtonClaim();

  engine::Widget* claim_ = nullptr;
  engine::Node* burst_ = nullptr;
  Balance::Held prize_;
};
