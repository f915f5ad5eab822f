#pragma once

// Draws the pay lines of the nine windows: they run across, up and down, and enter the grid from all four sides.
#include "slot/core/pays/pay_line_node2.h"

class AmericanStarsPayLineNode : public PayLineNode2 {
 protected:
  engine::Vec2 numberPlace(const Rects& cells, const PayData& pay) const override;
  void drawPayLine(const Rects& cells, const PayData& pay, engine::Color color) override;

 private:
  engine::Vec2 inGrid(engine::Vec2 point) const;  // a point of the line table, in the slot layer
};
