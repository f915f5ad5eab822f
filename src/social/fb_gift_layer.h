#pragma once

// Shows what a friend's link has brought. The server has put it into the inbox.
#include "base/json.h"
#include "ui/popup_layer.h"

class FBGiftLayer : public PopupLayer {
 public:
  static FBGiftLayer* create(const jsonw::Value& answer) { return engine::make<FBGiftLayer>(answer); }
  using PopupLayer::init;
  bool init(const jsonw::Value& answer);  // false: it names no reward

 private:
  void onTouchOkBtn();
};
