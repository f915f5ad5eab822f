#pragma once

// The game's message box: a text over Yes and No, over OK, or over no button at all.
#include "ui/popup_layer.h"
#include "ui/popups.h"

class MessageLayer : public PopupLayer {
 public:
  enum MessageType : int { YesNo = 0, Ok = 1, NoButton = 2 };
  static constexpr int kYes = 1;  // result of Yes and of OK; No is 0

  static MessageLayer* create(MessageType type, const std::string& text, bool alertIcon = false) {
    return engine::make<MessageLayer>(type, text, alertIcon);
  }
  using PopupLayer::init;
  bool init(MessageType type, const std::string& text, bool alertIcon);
};

void showMessage(const std::string& text, PopupClosed closed = {});  // over OK, on the current scene
