#pragma once

// What stands around a pay line on show: shining cells, the line's number at its beginning, the coins it pays.
#include <cstdint>
#include <vector>

#include "engine/nodes/node.h"

class PayMarks : public engine::Node {
 public:
  static PayMarks* create() { return engine::make<PayMarks>(); }

  // Origins of the cells are their centres.
  void cells(const std::vector<engine::Rect>& paid);
  void number(engine::Vec2 at, int line, engine::Color color);
  // Where a spared cell lies, it goes to the nearest of the others.
  void amount(engine::Vec2 at, uint64_t coins);
  void spare(std::vector<engine::Rect> cells, std::vector<engine::Rect> others);

 private:
  engine::Vec2 besideSpared(engine::Vec2 at) const;

  std::vector<engine::Rect> spared_, others_;
};
