#include "slot/core/reels/quiet_start.h"

#include <algorithm>

#include "engine/core/random.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/reels/reel_view.h"

namespace {

// Lines begin on the first reel, so the second one need only differ from it. Empty for all others.
std::vector<int> toAvoid(const SlotMachine& machine) {
  std::vector<int> ids;
  if (machine.getReels().size() != 1) return ids;
  for (int row = 0; row < SlotModel::getInstance()->getRowCount(0); ++row) {
    const engine::Node* symbol = machine.getReels().front()->getSymbolNode(row);
    const SymbolData* data = symbol ? symbol->userObject<SymbolData>() : nullptr;
    if (data && data->id != machine.spec.reel.blank) ids.push_back(data->id);
  }
  return ids;
}

}  // namespace

int quietStart(const SlotMachine& machine, const std::vector<int>& strip, int hidden, int rows) {
  constexpr int kSpecial = 100;  // worse than any number of equal symbols
  const SlotModel& model = *SlotModel::getInstance();
  const std::vector<int> avoid = toAvoid(machine);
  const auto length = static_cast<int>(strip.size());
  std::vector<int> best;
  int least = INT32_MAX;
  for (int start = 0; start < length; ++start) {
    int loud = 0;
    for (int row = 0; row < rows; ++row) {
      const int id = strip[(start + hidden + row) % length];
      if (model.isScatterSymbol(id) || model.isBonusSymbol(id) || model.isWildSymbol(id)) loud += kSpecial;
      loud += static_cast<int>(std::ranges::count(avoid, id));
    }
    if (loud < least) best.clear();
    least = std::min(least, loud);
    if (loud == least) best.push_back(start);
  }
  return best.empty() ? 0 : best[engine::rng().range(0, static_cast<int>(best.size()) - 1)];
}
