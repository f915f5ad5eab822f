#include "slot/core/pays/pay_line_node2.h"

#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/pay_data.h"
#include "slot/core/model/slot_spin_data.h"

namespace {
constexpr char kAllLinesTimer[] = "_PAYLINE_SHOWALL_SCHEDULER_";
constexpr float kFrame = 1.0f / 60;
}  // namespace

PayLineNode2* PayLineNode2::create(engine::Size size, SlotMachine* machine) {
  return engine::make<PayLineNode2>(size, machine);
}

bool PayLineNode2::displayPayLine(SlotPayLine::PayLineType type, int index) {
  if (index >= 0 || !shownAll_) return PayLineNode::displayPayLine(type, index);
  if (!machine().currentSpin()) return false;
  if (machine().spin().getPayCount() == 0) {
    shownAll_();
    return true;
  }
  clearLines();
  index_ = 0;
  timers().every(
      kAllLinesTimer, interval_ > 0 ? interval_ : kFrame, [this](float) { callbackShowAllScheduler(); }, kFrame);
  return true;
}

void PayLineNode2::callbackShowAllScheduler() {
  const PayData* pay = machine().spin().getPayDataFromIndex(index_);
  if (!pay) {
    timers().cancel(kAllLinesTimer);
    if (shownAll_) shownAll_();
    return;
  }
  drawAmongAll(*pay);
  pen().write();
  ++index_;
}

void PayLineNode2::drawPath(const Points& path, engine::Color color) {
  for (size_t i = 1; i < path.size(); ++i)
    if (!(path[i] == path[i - 1])) drawLine(path[i - 1], path[i], color);
}
