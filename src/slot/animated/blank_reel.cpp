#include "slot/animated/blank_reel.h"

#include "engine/core/random.h"

void BlankReel::setCurrentReels() {
  RingReel::setCurrentReels();
  if (alike(symbols_.front()->getSymbol(), strip_[stripPos_])) ++stripPos_;
}

int BlankReel::nextPassing() {
  const std::vector<int>& fillers = options_.fillers;
  const bool aboveResult = resultIndex_ < 0, belowResult = !aboveResult && spinCount_ == 1;
  int id = RingReel::nextPassing();
  if (fillers.empty()) {
    if (alike(id, symbols_.front()->getSymbol())) id = RingReel::nextPassing();
    if (belowResult && alike(id, result_.back()) && !alike(id, symbols_.front()->getSymbol())) ++spinCount_;
    return id;
  }
  if ((!aboveResult && !belowResult) || !alike(id, aboveResult ? result_.front() : result_.back())) return id;
  return id == look().blank ? fillers[engine::rng().range(0, static_cast<int>(fillers.size()) - 1)] : look().blank;
}
