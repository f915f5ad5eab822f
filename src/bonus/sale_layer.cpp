/*
 * Shows the sale popup with a Spine animation that starts once and then loops, and leads to the
 * coin shop. The buy and close buttons stay hidden for the first second.
 */
#include "bonus/sale_layer.h"

#include "base/spine_wrapper.h"
#include "engine/anim/action.h"
#include "ui/popups.h"

namespace act = engine::act;

bool SaleLayer::init() {
  constexpr float kButtonsAfter = 1;  // seconds
  engine::Node *buy = nullptr, *close = nullptr, *spine = nullptr;
  // A button is listed twice when both its node and its touch are needed: one entry fills the
  // pointer, the other binds the action.
  if (!PopupLayer::init() || !build("popup/sale/saleLayer.csb", {{"buyBtn", buy},
                                                                 {"buyBtn", [this] { onTouchBuyCallback(); }},
                                                                 {"closeBtn", close},
                                                                 {"closeBtn", [this] { closePopup(false); }},
                                                                 {"spine", spine}}))
    return false;
  SpineWrapper::create("motion/special_deal/Popup_special_deal.skel", "motion/special_deal/special_deal.atlas", spine,
                       "start", "loop");
  for (engine::Node* button : {buy, close}) {
    button->setVisible(false);
    button->run(act::seq({act::delay(kButtonsAfter), act::show()}));
  }
  return true;
}

void SaleLayer::onTouchBuyCallback() {
  // The shop is told of the sale by its arguments. If it cannot be made, this popup still closes.
  if (PopupLayer* shop = createPopup("coinShop", {{"from", "Buy"}, {"sale", 1}})) {
    switchPopup(shop);
    presentPopup(shop);
  }
  closePopup(false);
}
