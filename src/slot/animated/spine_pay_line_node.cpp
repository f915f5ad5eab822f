#include "slot/animated/spine_pay_line_node.h"

#include <cmath>

#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_spin_data.h"

bool SpinePayLineNode::displayPayLineNotClear(SlotPayLine::PayLineType type, int index) {
  if (!machine().currentSpin()) return false;
  const SlotSpinData& spin = machine().spin();
  for (int i = 0; i < spin.getPayCount(); ++i) {
    const PayData& pay = *spin.getPays()[i];
    const engine::Color color = getPayLineColor(pay.getLine());
    if (onLine(pay) && (index < 0 || (i == index && type == SlotPayLine::Line)))
      drawPayLine(getPayRectList(pay), pay, color);
    else if (i == index)
      drawPayRect(getPayRectList(pay), pay, color);
  }
  pen().write();
  return true;
}

void SpinePayLineNode::drawPayRect(const Rects& cells, const PayData& pay, engine::Color color) {
  const size_t paid = pay.getPayPosition().size();
  if (pay.getLine() < 0 || paid == 0 || paid >= cells.size()) return PayLineNode::drawPayRect(cells, pay, color);
  PayLineNode::drawPayRect(Rects(cells.begin(), cells.begin() + static_cast<ptrdiff_t>(paid)), pay, color);
  const float forward = isBackPayLine(pay) ? -0.5f : 0.5f;
  const engine::Rect &framed = cells[paid - 1], &last = cells.back();
  const float rise = cells[paid].y - framed.y;
  Points path = {
      {framed.x + forward * framed.w, framed.y + (std::abs(rise) < 2 ? 0 : std::copysign(framed.h / 2, rise))}};
  for (size_t i = paid; i < cells.size(); ++i)
    if (cells[i].w != 0 && cells[i].h != 0) path.push_back({cells[i].x, cells[i].y});
  if (last.w != 0) path.push_back({last.x + forward * last.w, last.y});
  drawPath(path, color);
}

void SpinePayLineNode::drawPath(const Points& path, engine::Color color) {
  for (size_t i = 1; i < path.size(); ++i)
    if (!(path[i] == path[i - 1])) drawLine(path[i - 1], path[i], color);
}
