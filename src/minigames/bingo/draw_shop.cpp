#include "minigames/bingo/draw_shop.h"

#include "slot/core/offers/store_purchase.h"

bool DrawShop::init(const std::function<void()>& close) {
  if (!PopupLayer::init() || !build("event/bingo/bingoDrawShop.csb",
                                    {{"btnClose", close},
                                     {"btnReturn", close},
                                     {"bronzePack/btnBronze", bronzeButton_},
                                     {"bronzePack/btnBronze", [this] { buy("com.tobrakin.quillora.9900001"); }},
                                     {"goldPack/btnGold", goldButton_},
                                     {"goldPack/btnGold", [this] { buy("com.tobrakin.quillora.9900002"); }}})) {
    return false;
  }
  engine::setVisible(root()->child("freeOfCharge"), StoreState::ask().freeOfCharge);
  on(StorePurchase::kEnded, [this](engine::Event&) { setWaiting(false); });  // a credited one has closed the shop
  shopWait_ = ProgressingLayer::over(this);
  return shopWait_ != nullptr;
}

void DrawShop::buy(const char* product) {
  setWaiting(true);
  StorePurchase purchase{.productId = product};
  engine::raise(StorePurchase::kEvent, purchase);
  if (!purchase.taken) setWaiting(false);
}

void DrawShop::setWaiting(bool on) {
  shopWait_->setTimeOut(999);
  shopWait_->setVisible(on);
  bronzeButton_->setEnabled(!on);
  goldButton_->setEnabled(!on);
}
