#pragma once

// The pay lines of skeleton machines: past the paying cells the line runs from centre to centre, and lines can be added
// to those on show.
#include "slot/core/pays/pay_line_node.h"

class SpinePayLineNode : public PayLineNode {
 public:
  bool displayPayLineNotClear(SlotPayLine::PayLineType type, int index);  // a negative index: all on a line

 protected:
  void drawPayRect(const Rects& cells, const PayData& pay, engine::Color color) override;
  void drawPath(const Points& path, engine::Color color) override;
};
