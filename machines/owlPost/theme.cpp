#include "machines/owlPost/theme.h"

#include <algorithm>

#include "slot/core/model/slot_spin_data.h"

namespace {

constexpr int kLow = 3, kWild = 32, kScatter = 64, kMystery = 128, kBlank = 32768;
constexpr int kReels = 3, kFirstRow = 1, kLastRow = 3;  // the rows above and below are half hidden
constexpr float kPayPause = 2.48f;

bool showsScatter(const SlotSpinData& spin, int reel) {
  for (int row = kFirstRow; row <= kLastRow; ++row)
    if (spin.getSymbol(reel, row) == kScatter) return true;
  return false;
}

// By the first high symbol of its three, else by a wild; "": none.
std::string soundOf(const PayData& pay, const std::vector<int>& symbols) {
  static const std::map<int, std::string> kSounds = {
      {4, "pay_high01"}, {8, "pay_high02"}, {16, "pay_high03"}, {kWild, "pay_wild"}};
  if (pay.getPayPosition().size() != kReels) return kSounds.at(kWild);
  int main = 0;
  for (const size_t cell : pay.getPayPosition())
    if (cell < symbols.size() && symbols[cell] > kLow && (main == 0 || main == kWild)) main = symbols[cell];
  return kSounds.contains(main) ? kSounds.at(main) : "";
}

}  // namespace

VidOravaZuzuze::VidOravaZuzuze()
    : SpineSlotMachine({.scene = {.winCoins = true},
                        .reel = {.halfSteps = true, .blank = kBlank},
                        .length = {.list = {17, 25, 33}, .perTease = 40, .closing = 0},
                        .symbols = {.dark = SymbolSpec::AllPays},
                        .pays = {.every = kPayPause, .firstAll = kPayPause, .first = kPayPause},
                        .count = {.least = 1.7f},
                        .wins = {.common = true}}) {
  ringOptions.fillers = {1, 2, 4, 8, 16, kWild};
}

bool VidOravaZuzuze::initTheme() {
  setGloablPayLineColor({255, 255, 255, 255}, true);
  return true;
}

// Scatters count from the left, without a gap; two of them tease the last reel.
void VidOravaZuzuze::checkSymbol(SlotSpinData& spin, SpinPlan& plan) {
  mysterySymbol_ = 0;
  clearNode("letters");
  const int named = static_cast<int>(spin.numbers("extras").at(0));
  if (spin.getFreeSpinLastDisplay()) {  // standing reels show the result as it is, and its letters are open
    if (named != 0)
      for (const int cell : spin.cellsWith(kMystery)) spin.setSymbolAt(cell, named);
    return;
  }
  mysterySymbol_ = named;
  for (int reel = 0; reel < kReels && showsScatter(spin, reel); ++reel) {
    plan.land(reel);
    if (reel == 1) plan.tease(2);
  }
}

void VidOravaZuzuze::checkPaySound() {
  if (spin().getFreeSpinLastDisplay() || spin().getPayCount() == 0) return;
  paySoundMapActive = true;
  for (int i = 0; i < spin().getPayCount(); ++i) {
    const std::string sound = soundOf(*spin().getPays()[i], spin().getOrgSymbols());
    if (sound.empty()) continue;
    paySoundMap.emplace(-1, sound);
    paySoundMap.emplace(i, sound);
  }
}

// A letter whose symbol nobody has named stays sealed.
int VidOravaZuzuze::getDrawSymbol(int id, int, int) const {
  return id == kMystery && mysterySymbol_ != 0 ? mysterySymbol_ : id;
}

bool VidOravaZuzuze::isAnimationSymbol(int reel, int row, int id) const {
  return row >= kFirstRow && row <= kLastRow && SpineSlotMachine::isAnimationSymbol(reel, row, id);
}

// The letters of a reel open as it stops.
void VidOravaZuzuze::playReelStopSound(int reel) {
  SpineSlotMachine::playReelStopSound(reel);
  for (int row = kFirstRow; row <= kLastRow && mysterySymbol_ != 0; ++row)
    if (spin().getSymbol(reel, row) == kMystery)
      fx(part("letters"), skeleton("letter", "open", ""), row * kReels + reel);
}
