#pragma once

// A popup put together in code: a board, a picture on it, a title, a message and buttons. A press is reported through
// the callbacks, with the button's tag as result; the dialog stays open until its owner closes it. Kept for others: the
// game itself makes none.
#include "ui/popup_layer.h"

class DialogLayer : public PopupLayer {
 public:
  using ButtonTag = int;

  static DialogLayer* create(engine::Sprite* board, engine::Sprite* image);
  bool onInit() override;

  // Places count from the middle of the screen; buttons stand relative to the background image.
  virtual void addButton(const char* normal, const char* selected, const char* disabled, engine::Vec2 offset,
                         const std::string& title, ButtonTag tag);
  virtual void onBtnClickCallbackFnc(engine::Widget* sender, engine::Touch phase);

  virtual void setFontSizeTitle(int px);
  virtual void setColorTitle(engine::Color c) { title_->setColor(c); }
  virtual void setPositionTitle(engine::Vec2 p) { title_->setPosition(p); }
  virtual void setFontNameTitle(const std::string& font);
  virtual void setFontSizeMsg(int px);
  virtual void setColorMsg(engine::Color c) { message_->setColor(c); }
  virtual void setPositionMsg(engine::Vec2 p) { message_->setPosition(p); }
  virtual void setFontNameMsg(const std::string& font);
  virtual void setTitleString(const std::string& text) { title_->setText(text); }
  virtual void setMessageString(const std::string& text) { message_->setText(text); }

  virtual void setBackgroundImagePosition(engine::Vec2 p);
  virtual void setBackgroundBorard(engine::Sprite* board);
  virtual void setBackgroundImage(engine::Sprite* image);  // the first one stays
  virtual void setTextInit();

 private:
  struct Font {
    std::string name{};
    int px = 20;
  };
  engine::Sprite* image_ = nullptr;
  engine::Text *title_ = nullptr, *message_ = nullptr;
  Font titleFont_, messageFont_;
  int childOrder_ = 1;
};
