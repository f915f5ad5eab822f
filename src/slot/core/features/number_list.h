#pragma once

// A list of numbers that a spin answer carries for its machine. It may be missing or too short.
#include "base/json.h"

class NumberList {
 public:
  NumberList(const jsonw::Value* array, int reels) : array_(array), reels_(reels) {}  // the answer must outlive it

  int size() const;
  // `otherwise` for an entry outside the list, or one that is no whole number.
  long long at(int index, long long otherwise = 0) const;
  long long cell(int reel, int row, long long otherwise = 0) const;  // of a list with one entry per cell

 private:
  const jsonw::Value* array_;
  int reels_;
};
