#pragma once

// Scratch cards: five of them side by side, each at its price in gems; or the one card of a gift, which keeps the popup
// open until it is collected.
#include <cstdint>

#include "engine/widgets/views.h"
#include "ui/popup_layer.h"

class LottoLayer;

class ScratchLayer : public PopupLayer {
 public:
  static ScratchLayer* create(bool bonus) { return engine::make<ScratchLayer>(bonus); }
  using PopupLayer::init;
  bool init(bool bonus);

  void setBonusResutlCoinAndPay(uint64_t pay, uint64_t balance = 0);  // nothing without the card of a gift
  static int getLottoPageGem(int page);                               // its price; 0 where there is none

  // For the cards.
  void setCloseButtonEnabled(bool on);  // closing and turning pages; a gift's popup closes when they are allowed again
  void turnTo(const LottoLayer* card);
  void setMoveLottoPage();               // to a card that the player can pay, if not the one on show
  bool shows(engine::Vec2 world) const;  // the pages beside the one on show are there, but cut off

 private:
  bool addCard(int gem, uint64_t maxWin, const std::string& name);
  void callbackCouponPageView();

  engine::PageView* lottoView_ = nullptr;
  engine::Button *closeBtn_ = nullptr, *navLeftBtn_ = nullptr, *navRightBtn_ = nullptr;
  bool isBonus_ = false;
};
