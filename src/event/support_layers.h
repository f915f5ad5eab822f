#pragma once

// Messages to Pilu, who helps the players, and what he answers.
#include <string>

#include "engine/widgets/views.h"
#include "ui/popup_layer.h"

class TalkToPiluLayer : public PopupLayer {
 public:
  enum Kind : int { SideMenu = 1, Purchase = 2 };  // where the player needed help

  static TalkToPiluLayer* create(int kind);
  bool init() override;

 private:
  void touchSendBtn();
  void setWaiting(bool on);
  void sent(bool arrived);
  std::string messageForm(const std::string& message) const;  // as a form

  engine::Label *date_ = nullptr, *message_ = nullptr;
  engine::Widget* send_ = nullptr;
  int kind_ = SideMenu;
};

class TalkToPiluReplyLayer : public PopupLayer {
 public:
  static TalkToPiluReplyLayer* create() { return engine::make<TalkToPiluReplyLayer>(); }
  bool init() override;
  void setMessage(const std::string& text);

 private:
  engine::ListView* scroll_ = nullptr;
  engine::Label* message_ = nullptr;
};
