// Plain, teasing and endless strips, and the stretches that make a reel slow down.
#include "machines/emberHoard/spin_strips.h"

#include "engine/core/random.h"

namespace {

constexpr int kGap = DragonsTreasureStrip::kBlank;
constexpr int kFakeSymbolPattern[] = {64,   kGap, 1,    kGap, 2,    kGap, 128,  kGap, 128,  kGap, 2,    kGap, 1,
                                      kGap, 16,   kGap, 64,   kGap, 64,   kGap, 4,    kGap, 8,    kGap, 16,   kGap};
constexpr int kPatternSize = std::size(kFakeSymbolPattern);
constexpr int kAboveResult = 4, kSlowStretch = 6;
constexpr int kAllSymbols = 8, kWithoutEgg = 7;

int randomBelow(size_t n) {
  return engine::rng().range(0, static_cast<int>(n) - 1);
}

}  // namespace

DragonsTreasureStrip::DragonsTreasureStrip(std::span<const int> model, const std::vector<int>& result) : model_(model) {
  size_t cursor = randomBelow(model.size());
  if (!result.empty() && (result[0] == kBlank) == (model[cursor] == kBlank)) ++cursor;
  ids_.push_back(model[cursor % model.size()]);
  ids_.insert(ids_.end(), result.begin(), result.end());
  cursor += ids_.size();
  ids_.push_back(model[cursor % model.size()]);
  stripCursor_ = static_cast<int>(cursor) + 1;
}

// ---- the three kinds ----

void DragonsTreasureStrip::createNormalSlotSpinArray(int length) {
  createStartSpinArray();
  appendBlurred(model_, aligned(model_, stripCursor_), length - static_cast<int>(ids_.size()));
}

void DragonsTreasureStrip::createBounsSpinArray(int run, bool fakeStops) {
  createStartSpinArray();
  const bool longer = !fakeStops && randomBelow(2) == 0;
  if (fakeStops || longer) createFakeSpinArray(fakeStops);
  appendRun(run + (longer ? kPatternSize : 0));
  prepareSlowArrival();
}

void DragonsTreasureStrip::createInfinitySlotArray(int repeated, bool fakeStops) {
  createStartSpinArray();
  createFakeSpinArray(fakeStops);
  appendMarker(kBreak, kAllSymbols);
  appendBlurred(model_, 0, static_cast<int>(model_.size()) + repeated);
  prepareSlowArrival();
}

// ---- stretches ----

void DragonsTreasureStrip::createStartSpinArray() {
  blurStartIndex_ = static_cast<int>(ids_.size());
  appendBlurred(model_, stripCursor_, kAboveResult);
  stripCursor_ += kAboveResult;
}

void DragonsTreasureStrip::createFakeSpinArray(bool fakeStops) {
  if (!fakeStops) return createDummyFakeSpinArray();
  if (randomBelow(2) == 0) {
    if (randomBelow(2) == 0) createStartFakeSpinArray();
    return;
  }
  createStartFakeSpinArray();
  createDummyFakeSpinArray();
  fakeCursor_ = -1;
  createStopFakeSpinArray();
  createStartFakeSpinArray();
  createDummyFakeSpinArray();
}

void DragonsTreasureStrip::createStartFakeSpinArray() {
  fakeStartUsed_ = true;
  appendMarker(kSlowDown, kWithoutEgg);
  appendPatternBackwards(kSlowStretch);
}

void DragonsTreasureStrip::createStopFakeSpinArray() {
  appendMarker(kSpeedUp, kWithoutEgg);
  appendPatternBackwards(2 * randomBelow(3) + 2);
}

void DragonsTreasureStrip::createDummyFakeSpinArray() {
  appendBlurred(kFakeSymbolPattern, aligned(kFakeSymbolPattern, randomBelow(kPatternSize)), kPatternSize);
}

// A reel that arrives slowly shows sharp symbols above its result.
void DragonsTreasureStrip::prepareSlowArrival() {
  if (!fakeStartUsed_) return;
  for (int& id : std::span(ids_).subspan(blurStartIndex_, kAboveResult))
    if (id != kBlank) id -= kBlurred;
  appendRun((kSlowStretch - static_cast<int>(ids_.size()) % kSlowStretch) % kSlowStretch);
}

// ---- appending ----

int DragonsTreasureStrip::aligned(std::span<const int> source, int position) const {
  return position + ((source[position % source.size()] == kBlank) == (ids_.back() == kBlank));
}

void DragonsTreasureStrip::appendRun(int entries) {
  appendBlurred(model_, aligned(model_, randomBelow(model_.size())), entries);
}

void DragonsTreasureStrip::appendBlurred(std::span<const int> source, int from, int entries) {
  for (int i = from; i < from + entries; ++i) {
    const int id = source[i % source.size()];
    ids_.push_back(id == kBlank ? id : id + kBlurred);
  }
}

void DragonsTreasureStrip::appendMarker(int marker, int fillerSymbols) {
  if (ids_.back() == kBlank) ids_.push_back(1 << randomBelow(fillerSymbols));
  ids_.push_back(marker);
}

// Sharp, and beginning with a symbol.
void DragonsTreasureStrip::appendPatternBackwards(int entries) {
  const auto back = [this] { fakeCursor_ = (fakeCursor_ + kPatternSize - 1) % kPatternSize; };
  if (fakeCursor_ < 0) fakeCursor_ = randomBelow(kPatternSize);
  if (kFakeSymbolPattern[fakeCursor_] == kBlank) back();
  for (int i = 0; i < entries; ++i, back()) ids_.push_back(kFakeSymbolPattern[fakeCursor_]);
}
