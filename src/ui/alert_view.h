#pragma once

// The alert box of the system around the game. The pressed button comes as "AlertViewNotification" with its code.
// Kept for others: the game itself makes none.
#include <string>

#include "engine/core/ref.h"

class AlertView : public engine::Ref {
 public:
  enum Button : int { Positive = 2, Neutral = 4, Negative = 8 };

  static AlertView* create() { return engine::make<AlertView>(); }
  virtual bool init() { return true; }
  virtual void show();  // a button without a label is left out

  virtual std::string getTitle() { return title_; }
  virtual void setTitle(std::string t) { title_ = std::move(t); }
  virtual std::string getMessage() { return message_; }
  virtual void setMessage(std::string t) { message_ = std::move(t); }
  virtual std::string getNegative() { return negative_; }
  virtual void setNegative(std::string t) { negative_ = std::move(t); }
  virtual std::string getPositive() { return positive_; }
  virtual void setPositive(std::string t) { positive_ = std::move(t); }
  virtual std::string getNeutral() { return neutral_; }
  virtual void setNeutral(std::string t) { neutral_ = std::move(t); }

  // For the system's side of the box.
  static void onPositive() { notify(Positive); }
  static void onNeutral() { notify(Neutral); }
  static void onNegative() { notify(Negative); }

 private:
  static void notify(int button);

  std::string title_, message_, negative_, positive_, neutral_;
};
