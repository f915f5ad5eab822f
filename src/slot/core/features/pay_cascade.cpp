#include "slot/core/features/pay_cascade.h"

#include <algorithm>

#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/pay_data.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/reels/reel_view.h"

namespace act = engine::act;

namespace {

constexpr float kGap = 0.1f;  // seconds between two cells

engine::ActionPtr createPayLineSymbolAction(engine::Sprite* sprite, const std::string& symbol, int order, int count,
                                            const PayCascadeSpec& spec) {
  engine::Animation* own = engine::animations().get(symbol);
  if (!own || std::ssize(own->frames()) <= std::max({0, spec.lit, spec.out})) return nullptr;
  const auto show = [&](int place) {
    const engine::RefPtr<engine::SpriteFrame> picture(place == PayCascadeSpec::kStill  ? engine::frames().get(symbol)
                                                      : place == PayCascadeSpec::kLast ? own->frames().back().get()
                                                                                       : own->frames()[place].get());
    return act::call([sprite, picture] { sprite->setFrame(picture.get()); });
  };
  return act::seq({act::delay(kGap * static_cast<float>(order)), show(spec.lit),
                   act::delay(kGap * static_cast<float>(count - order)), show(spec.out), act::delay(spec.pause),
                   act::repeat(act::animate(own), 3)});
}

}  // namespace

void runPayCascade(SlotMachine& machine, const PayData& pay, const PayCascadeSpec& spec) {
  const SlotModel& model = *SlotModel::getInstance();
  std::vector<int> cells = pay.getPayPosition();
  std::ranges::sort(cells, {}, [&](int cell) { return std::pair(model.getReelIndex(cell), model.getRowIndex(cell)); });
  const int count = static_cast<int>(cells.size());
  int order = 0;
  for (const int cell : cells) {
    auto* sprite = dynamic_cast<engine::Sprite*>(machine.symbolNode(cell));
    if (!sprite) continue;
    if (const engine::ActionPtr lit = createPayLineSymbolAction(sprite, machine.symbolName(cell), order++, count, spec))
      sprite->run(lit);
    else
      machine.getReelView(model.getReelIndex(cell))->runAnimation(model.getRowIndex(cell), When::Paid);
  }
}
