#include "machines/roseCastle/reel_view.h"

bool ZevevadoVodovaReelView::init(SlotMachine& machine, int reel, engine::Size size) {
  constexpr float kSymbolsHigh = 3.6f, kRows = 3, kFaster = 5;  // the last in points a frame
  const float rowsHigh = size.h / kSymbolsHigh * kRows;
  if (!BatchReel::init(machine, reel, {size.w, rowsHigh})) return false;
  setSize(size);
  for (const auto& symbol : inner_->children()) symbol->setY(symbol->position().y + (size.h - rowsHigh) / 2);
  speed_ += kFaster;
  return true;
}
