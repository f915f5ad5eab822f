#include "machines/cinderForge/theme.h"

#include <algorithm>

#include "slot/core/machine/clip.h"
#include "slot/core/machine/sound_rows.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/popups/after_close.h"

namespace {

constexpr int kReels = 3, kScatter = 64, kBlank = 32768;
constexpr int kLines[][kReels] = {{1, 1, 1}, {2, 2, 2}, {3, 3, 3}, {1, 2, 3}, {3, 2, 1}};  // rows, by reel

}  // namespace

GreatFire::GreatFire()
    : LWFSlotMachine(
          {.scene = {.required = {"baseLayer", "congratulation/completed/okBtn"}},
           .reel = {.bounce = {0.14805195f, 0.23131169f, 0.26571429f, 0.24322078f, 0.20571429f, 0.10376623f,
                               0.044155844f, 0},
                    .halfSteps = true,
                    .height = 296,
                    .blank = kBlank},
           .length = {.list = {11, 20, 29}, .perTease = 30},
           .accel = {{.clip = movie("reel_accel")}},
           .sound = {.button = forced("spin_button"),
                     .spin = {"reel_spin", Number::Fixed},
                     .spinTooAfter = 0,
                     .stop = {"reel_stop", Number::Fixed},
                     .win = looping("win1"),
                     .winEnd = {"win2"},
                     .bigWins = bigWinMusic()},
           .music = {.main = "main_bgm", .after = 2},
           .start = {.stopEffects = false, .hideBackground = true},
           .count = {.plain = 0.3f, .rest = 0.25f, .restBig = 0.25f, .empty = 0.5f, .cutRest = 0.3f, .cutFade = 0.05f},
           .summary = {.faces = {{.when = 0, .nodes = {"completed"}, .alone = true},
                                 {1, {"won", "total"}, forced("popup_total_under")},
                                 {2, {"won", "title"}, forced("popup_total_exceed")}},
                       .musicAtClose = true},
           .bigWin = {.musicAtClose = true},
           .payTable = {.dim = true},
           .wins = {.common = true, .incredible = 100},
           .finish = {0.5f, 0.25f, 0.25f}}) {}

bool GreatFire::initTheme() {
  playClip(part("works"), timeline("/works.csb", true));
  return true;
}

void GreatFire::checkSymbol(SlotSpinData& spin, SpinPlan& plan) {
  if (spin.getFreeSpinLastDisplay()) return;
  for (int reel = 0; reel < kReels && spin.scatters(reel) > 0 && isValidateScatter(reel); ++reel) {
    plan.land(reel);
    if (reel == 1) plan.tease(2);
  }
}

bool GreatFire::isValidateScatter(int reel) const {
  return std::ranges::any_of(kLines, [&](const auto& rows) {
    for (int before = 0; before <= reel; ++before)
      if (spin().getSymbol(before, rows[before]) != kScatter) return false;
    return true;
  });
}

// All lines and all winning symbols at once, until the next spin.
void GreatFire::displayPayLine() {
  if (isHideFreeSpinLast() || spin().getPayCount() == 0) return LWFSlotMachine::displayPayLine();
  stopAnimation();
  for (const PayData* pay : spin().getPays())
    for (const int cell : pay->getPayPosition())
      if (ReelView* reel = getReelView(cell % kReels)) reel->runAnimation(cell / kReels, When::Paid);
  payCycle.showAll();
  endStepAfter(0.3f);
}

void GreatFire::playScatterSound(int reel) {
  bool scatter = false, wild = false;
  for (int row = 1; row <= 3; ++row) {
    const int id = spin().getSymbol(reel, row);
    scatter |= id == kScatter && isAnimationSymbol(reel, id);
    wild |= id == 16 || id == 32;
  }
  if (scatter) sound.playSound("scatter", 1);
  if (wild) sound.playSound("wild1", 1);
}

bool GreatFire::isWinCoinOverTotalBet() const {
  return getTotalWinCoin() > static_cast<uint64_t>(SlotModel::getInstance()->getTotalBet());
}

void GreatFire::afterCloseLayout(int kind) {
  LWFSlotMachine::afterCloseLayout(kind);
  for (const char* name : {"popup_total_under", "popup_total_exceed"}) sound.stopSound(name);
  if (kind == Closed::BigWin) shareWin(*this);
  if (kind == Closed::Summary) shareSeries(*this);
}
