#include "machines/lostCompass/spin_data.h"

namespace {
constexpr int kRecord = DrJonesSpinData::kCells + 2;
constexpr int kCoinPrize = 100001, kFreeSpins = 100002, kRespins = 100003;
}  // namespace

// Without a sound record it is an ordinary spin.
bool DrJonesSpinData::init(const jsonw::Value& answer) {
  if (!SlotSpinData::init(answer)) return false;
  const NumberList record = numbers("freewheel");
  if (getNumWheel() != kRecord || record.size() != kRecord) return true;
  const long long code = record.at(kCells), value = record.at(kCells + 1, -1);
  if (value < 0) return true;
  if (code == kRespins && value <= getRespinCount()) {
    respinSeries_ = true;
    respinIndex_ = static_cast<int>(value);
  } else if (code == kFreeSpins) {
    compass_ = true;
    wheelFreeSpinCount_ = static_cast<int>(value);
  } else if (code == kCoinPrize) {
    compass_ = true;
    setBonusGame();
    bonusPay_ = value;
  }
  return true;
}
