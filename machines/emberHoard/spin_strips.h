#pragma once

// The strips that the reels of Ember Hoard roll through. They are built from the result upward, so what is appended
// last is seen first. Symbols and blanks alternate across every joint; a marker takes the place of a blank.
#include <span>
#include <vector>

class DragonsTreasureStrip {
 public:
  static constexpr int kBlank = 32768, kBlurred = 10000;
  static constexpr int kBreak = 20001, kSlowDown = 40000, kSpeedUp = 40001;  // markers, without pictures

  // Begins with the result between two entries of the model's strip, which must not be empty and must outlive this.
  DragonsTreasureStrip(std::span<const int> model, const std::vector<int>& result);
  const std::vector<int>& ids() const { return ids_; }

  // One of these three. With `fakeStops` the reel may slow down, and may speed up again.
  void createNormalSlotSpinArray(int length);
  void createBounsSpinArray(int run, bool fakeStops);
  void createInfinitySlotArray(int repeated, bool fakeStops);

  void appendRun(int entries);  // blurred, from anywhere in the model's strip

 private:
  void createStartSpinArray();
  void createFakeSpinArray(bool fakeStops);
  void createStartFakeSpinArray();
  void createStopFakeSpinArray();
  void createDummyFakeSpinArray();
  void prepareSlowArrival();

  int aligned(std::span<const int> source, int position) const;
  void appendBlurred(std::span<const int> source, int from, int entries);
  void appendMarker(int marker, int fillerSymbols);
  void appendPatternBackwards(int entries);

  std::span<const int> model_;
  std::vector<int> ids_;
  int stripCursor_ = 0, fakeCursor_ = -1, blurStartIndex_ = 0;
  bool fakeStartUsed_ = false;
};
