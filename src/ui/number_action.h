#pragma once

// Lets a number label count from one value to another. Cut short by stopActions() it writes its end value at once;
// when the label goes, it says nothing more.
#include <cstdint>
#include <functional>
#include <string>

#include "engine/anim/action.h"

enum class LabelTarget : int { Text = 0, BitmapText = 1, AtlasText = 2 };  // kind of the label it writes into

class NumberAction : public engine::Interval {
 public:
  using Callback = std::function<void(unsigned long long value, bool ended)>;

  static NumberAction* create(unsigned long long from, unsigned long long to, float duration,
                              const std::string& prefix = {}, LabelTarget target = LabelTarget::BitmapText) {
    return engine::make<NumberAction>(from, to, duration, prefix, target);
  }
  bool init(unsigned long long from, unsigned long long to, float duration, const std::string& prefix,
            LabelTarget target);
  void setCommaFlag(bool on) { comma_ = on; }                       // a count cut short ends with commas all the same
  void setActionCallback(Callback f) { callback_ = std::move(f); }  // at every value
  engine::ActionPtr clone() const override;                         // with commas and without the callback

 protected:
  void update(float progress) override;
  void stop() override;

 private:
  void write(bool comma) const;

  std::string prefix_;
  uint64_t from_ = 0, to_ = 0, current_ = 0;
  LabelTarget target_ = LabelTarget::BitmapText;
  bool comma_ = true, ended_ = false;
  Callback callback_;
};
