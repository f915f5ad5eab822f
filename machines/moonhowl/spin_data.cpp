#include "machines/moonhowl/spin_data.h"

bool WolfJackpotSpinData::init(const jsonw::Value& answer) {
  if (!SlotSpinData::init(answer)) return false;
  for (int reel = 0; reel < std::ssize(symbols_); ++reel)
    for (int row = 0; row < std::ssize(symbols_[reel]); ++row)
      if (underMoon(symbols_[reel][row])) moonSymbols_.push_back({reel, row, symbols_[reel][row]});
  const NumberList list = numbers("freewheel");
  const long long tier = list.size() == 5 ? list.at(3, -1) : -1;
  if (tier >= 0 && tier <= 3) bucks_ = static_cast<int>(tier);
  return true;
}

void WolfJackpotSpinData::dropUnshownPays() {
  const bool closing = getFreeSpinLastDisplay();
  if (!closing && !isFreeSpin()) return;
  const auto unshown = [closing](const auto& pay) { return (pay->getLine() == PayData::Scatters) != closing; };
  std::erase_if(pays_, unshown);
  std::erase_if(kept_, unshown);
}
