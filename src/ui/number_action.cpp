#include "ui/number_action.h"

#include "base/numbers.h"
#include "engine/widgets/widgets.h"

bool NumberAction::init(unsigned long long from, unsigned long long to, float duration, const std::string& prefix,
                        LabelTarget target) {
  if (!engine::Interval::init(duration)) return false;
  from_ = current_ = from;
  to_ = to;
  prefix_ = prefix;
  target_ = target;
  return true;
}

engine::ActionPtr NumberAction::clone() const {
  return engine::makeOwned<NumberAction>(from_, to_, seconds(), prefix_, target_);
}

// Signed and unsigned arithmetic wrap the same way: it also counts down, and above 2^63.
void NumberAction::update(float progress) {
  const auto way = static_cast<int64_t>(to_ - from_);
  current_ = progress >= 1 ? to_ : from_ + static_cast<uint64_t>(static_cast<int64_t>(double(progress) * double(way)));
  ended_ = current_ == to_;
  write(comma_);
  if (const Callback f = callback_) f(current_, ended_);
}

void NumberAction::stop() {
  if (ended_) return;
  ended_ = true;
  current_ = to_;
  write(true);
  if (const Callback f = std::exchange(callback_, nullptr)) f(to_, true);
}

void NumberAction::write(bool comma) const {
  auto* label = dynamic_cast<engine::Label*>(target());
  const bool atlas = dynamic_cast<engine::AtlasText*>(label), bitmap = dynamic_cast<engine::BitmapText*>(label);
  const LabelTarget kind = atlas ? LabelTarget::AtlasText : bitmap ? LabelTarget::BitmapText : LabelTarget::Text;
  if (!label || kind != target_) return;
  label->setText(comma ? getCurrencyString(current_, prefix_.c_str()) : prefix_ + std::to_string(current_));
}
