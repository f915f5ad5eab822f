#pragma once

// Three boxes, one choice. What lies under them is settled before: the player's present under the box that is opened,
// other amounts under the rest. Result 1: the player wants to see an ad for more.
#include <deque>
#include <vector>

#include "base/json.h"
#include "ui/popup_layer.h"

class WelcomePickGameLayer : public PopupLayer {
 public:
  enum class BoxType { Lucky, Special };

  static WelcomePickGameLayer* create() { return engine::make<WelcomePickGameLayer>(); }
  bool setJsonData(const jsonw::Document* answer);  // false: nothing to play
  void openBox(BoxType type, int index);            // from 1

 private:
  bool prepareBox(int index, bool special);
  void onTouchBox(BoxType type, int index);
  bool playOpening(BoxType type, int index);
  void callbackOpenBoxEnd();
  void showButtons(bool on);

  std::vector<engine::Node*> coinLabels_;
  engine::Widget *collectButton_ = nullptr, *adsButton_ = nullptr;
  bool boxOpened_ = false;
  int pickedIndex_ = 1;
  uint64_t payCoin_ = 0;
  std::deque<uint64_t> otherBoxCoins_;
};
