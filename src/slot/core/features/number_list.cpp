#include "slot/core/features/number_list.h"

int NumberList::size() const {
  return array_ ? static_cast<int>(array_->Size()) : 0;
}

long long NumberList::at(int index, long long otherwise) const {
  if (index < 0 || index >= size()) return otherwise;
  const jsonw::Value& entry = (*array_)[index];
  return entry.IsInt64() ? entry.GetInt64() : otherwise;
}

long long NumberList::cell(int reel, int row, long long otherwise) const {
  return reel >= 0 && reel < reels_ && row >= 0 ? at(row * reels_ + reel, otherwise) : otherwise;
}
