#pragma once

// Sells draws for the bingo, in two packs.
#include "ui/popup_layer.h"
#include "ui/progressing_layer.h"

class DrawShop : public PopupLayer {
 public:
  using PopupLayer::init;
  bool init(const std::function<void()>& close);

 private:
  void buy(const char* product);
  void setWaiting(bool on);

  engine::Button *bronzeButton_ = nullptr, *goldButton_ = nullptr;
  ProgressingLayer* shopWait_ = nullptr;
};
