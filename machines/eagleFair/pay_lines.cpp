// Where each of the forty lines comes in, and how it leaves its last window.
#include "machines/eagleFair/pay_lines.h"

#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/pay_data.h"

namespace {

using engine::Vec2;

enum Stub { Up, Down, Left, Right };
struct Line {
  Vec2 start, entry;
  Stub endStub;
};

constexpr Vec2 kMiddle{740, 238};  // of the grid, in the points of the table
constexpr Line kLines[] = {
    {{463, 255}, {488, 238}, Right},      {{463, 388}, {488, 388}, Right},      {{463, 88}, {488, 88}, Right},
    {{463, 413}, {488, 388}, Right},      {{463, 63}, {488, 88}, Right},        {{463, 280}, {488, 238}, Right},
    {{463, 221}, {488, 238}, Right},      {{463, 363}, {488, 388}, Right},      {{463, 113}, {488, 88}, Right},
    {{463, 196}, {488, 238}, Right},      {{1017, 213}, {992, 238}, Left},      {{1017, 263}, {992, 238}, Left},
    {{1017, 238}, {992, 238}, Left},      {{1017, 371}, {992, 388}, Left},      {{1017, 105}, {992, 88}, Left},
    {{1017, 346}, {992, 388}, Left},      {{1017, 130}, {992, 88}, Left},       {{542, 32.5f}, {542, 57.5f}, Up},
    {{542, 442.5f}, {542, 417.5f}, Down}, {{765, 442.5f}, {740, 417.5f}, Down}, {{740, 442.5f}, {740, 417.5f}, Down},
    {{913, 442.5f}, {938, 417.5f}, Down}, {{715, 442.5f}, {740, 417.5f}, Down}, {{567, 442.5f}, {542, 417.5f}, Down},
    {{938, 442.5f}, {938, 417.5f}, Down}, {{757, 32.5f}, {740, 57.5f}, Up},     {{782, 32.5f}, {740, 57.5f}, Up},
    {{938, 32.5f}, {938, 57.5f}, Up},     {{698, 32.5f}, {740, 57.5f}, Up},     {{723, 32.5f}, {740, 57.5f}, Up},
    {{963, 32.5f}, {938, 57.5f}, Up},     {{517, 32.5f}, {542, 57.5f}, Up},     {{1017, 46}, {992, 88}, Left},
    {{1017, 430}, {992, 388}, Left},      {{1017, 71}, {992, 88}, Left},        {{1017, 405}, {992, 388}, Left},
    {{913, 32.5f}, {938, 57.5f}, Up},     {{567, 32.5f}, {542, 57.5f}, Up},     {{517, 442.5f}, {542, 417.5f}, Down},
    {{963, 442.5f}, {938, 417.5f}, Down}};

const Line* lineOf(const PayData& pay) {
  return pay.getLine() >= 0 && pay.getLine() < std::ssize(kLines) ? &kLines[pay.getLine()] : nullptr;
}

Vec2 beyond(const engine::Rect& cell, Stub stub) {
  const Vec2 by[] = {{0, cell.h / 2}, {0, -cell.h / 2}, {-cell.w / 2, 0}, {cell.w / 2, 0}};
  return Vec2{cell.x, cell.y} + by[stub];
}

}  // namespace

Vec2 AmericanStarsPayLineNode::inGrid(Vec2 point) const {
  const engine::Rect middle = machine().getSymbolRect(4, 0);
  return point - kMiddle + Vec2{middle.x, middle.y};
}

Vec2 AmericanStarsPayLineNode::numberPlace(const Rects& cells, const PayData& pay) const {
  const Line* line = lineOf(pay);
  return line ? inGrid(line->start) : PayLineNode2::numberPlace(cells, pay);
}

void AmericanStarsPayLineNode::drawPayLine(const Rects& cells, const PayData& pay, engine::Color color) {
  const Line* line = lineOf(pay);
  if (!line || cells.size() < 2) return;
  Points path = {inGrid(line->start), inGrid(line->entry)};
  for (const engine::Rect& cell : cells) path.push_back({cell.x, cell.y});
  path.push_back(beyond(cells.back(), line->endStub));
  drawPath(path, color);
}
