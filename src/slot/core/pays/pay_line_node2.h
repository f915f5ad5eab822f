#pragma once

// Draws all pays one after the other and tells when it is through.
#include <functional>

#include "slot/core/pays/pay_line_node.h"

class PayLineNode2 : public PayLineNode {
 public:
  static PayLineNode2* create(engine::Size size, SlotMachine* machine);

  bool displayPayLine(SlotPayLine::PayLineType type, int index) override;
  void setShowAllInterval(float seconds) { interval_ = seconds; }                 // 0 or less: a pay each frame
  void setShowAllCallback(std::function<void()> f) { shownAll_ = std::move(f); }  // null: all at once

  // ---- kept for others: the game itself calls none of these ----
  float getShowAllInterval() const { return interval_; }

 protected:
  void drawPath(const Points& path, engine::Color color) override;

 private:
  void callbackShowAllScheduler();

  float interval_ = -1;
  int index_ = -1;
  std::function<void()> shownAll_;
};
