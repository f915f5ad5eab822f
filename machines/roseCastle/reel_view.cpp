#include "machines/roseCastle/reel_view.h"

#include <bit>

#include "engine/core/log.h"

bool ZevevadoVodovaReelView::init(SlotMachine& machine, int reel, engine::Size size) {
  constexpr float kSymbolsHigh = 3.6f, kRows = 3, kFaster = 5;  // the last in points a frame
  const float rowsHigh = size.h / kSymbolsHigh * kRows;
  if (!BatchReel::init(machine, reel, {size.w, rowsHigh})) return false;
  setSize(size);
  for (const auto& symbol : inner_->children()) symbol->setY(symbol->position().y + (size.h - rowsHigh) / 2);
  speed_ += kFaster;
  return true;
}

bool ZevevadoVodovaReelView::getSymbolLevel(int id, int& plain) {
  constexpr int kLevelBits = 0x30000;
  plain = id & ~kLevelBits;
  if (plain != id) engine::notef("ZevevadoVodovaReelView::getSymbolLevel -> differ symbol: %d decode: %d", id, plain);
  return plain != id;
}

std::string ZevevadoVodovaReelView::getProgressiveImage(int id) {
  static constexpr const char* kNames[] = {"low1",  "low2",  "low3",    "low4", "low5",   "high1",
                                           "high2", "high3", "jackpot", "wild", "scatter"};
  constexpr int kLow5 = 4, kJackpot = 8;
  const auto bits = static_cast<unsigned>(id);
  const int index = std::countr_zero(bits);
  if (!std::has_single_bit(bits) || index >= std::ssize(kNames)) return "";
  if (index < kJackpot) return engine::strf("zevevadoVodova/icon/%s/high_%d", kNames[index], index < kLow5 ? 11 : 10);
  engine::notef("ZevevadoVodovaReelView::getProgressiveImage -> %s", kNames[index]);
  return "";
}
