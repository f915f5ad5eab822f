// Pearl Tide: its record, the sea behind the clam, and what happens as the reels land.
#include "machines/pearlTide/theme.h"

#include "slot/core/machine/common_records.h"
#include "slot/core/machine/sound_rows.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/pays/pay_line_node.h"
#include "slot/core/reels/soft_bounce.h"

OceansGift::OceansGift()
    : MultiplierMachine({.scene = {.required = {"frontLayer", "congratulation/completed/okBtn"}},
                         .reel = {.bounce = softBounce(), .windUp = 0.05f, .windUpSeconds = engine::kStep},
                         .length = {.list = {8, 16, 24, 32, 40}, .perTease = 28, .carry = true},
                         .tease = {{.reels = {1, 2, 3}, .teased = {3}}},
                         .accel = {{.clip = movie("reel_accel")}},
                         .symbols = {.landAtStop = true, .landHurried = false},
                         .sound = {.button = forced("spin_button"),
                                   .spin = {"slot_spin", Number::Fixed},
                                   .stop = {"reel_stop", Number::Fixed},
                                   .win = looping("win1"),
                                   .winEnd = {"win2"},
                                   .bigWins = bigWinMusic()},
                         .music = {.main = "main_bgm", .after = 2},
                         .start = {.stopEffects = false, .hideBackground = true},
                         .count = briskCount(),
                         .notice = {.texts = {{"spinText", "%s", Value::Count}}},
                         .summary = {.faces = {{.when = 2, .sound = forced("popup_total")}}, .musicAtClose = true},
                         .bigWin = {.musicAtClose = true},
                         .payTable = {.dim = true},
                         .wins = {.incredible = 100},
                         .finish = {0.5f, 0.25f, 0.25f}}) {}

bool OceansGift::initTheme() {
  constexpr float kNoticeLower = 25;
  constexpr int kAllLinesColor = 10, kGoldLinesColor = 0;
  for (const char* path : {"freeSpinNotice/spinBtnNotice", "freeSpinNotice/spinText", "freeSpinNotice/lwf"})
    if (engine::Node* node = part(path)) node->setY(node->position().y - kNoticeLower);
  if (PayLineNode* lines = payLineNode()) {
    goldLines_ = lines->getPayLineColor(kGoldLinesColor);
    lines->setGlobalPayLineColor(lines->getPayLineColor(kAllLinesColor), true);
  }
  setBackgroundAnimation(false);
  return true;
}

void OceansGift::setFreeSpinBackground(bool free) {
  MultiplierMachine::setFreeSpinBackground(free);
  setBackgroundAnimation(free);
}

void OceansGift::setBackgroundAnimation(bool free) {
  const char* name = free ? "bgani_freegame" : "bgani";
  stopMovie(free ? "bgani" : "bgani_freegame");
  if (!getMovie(name)) runMovie(name, "step_0", part(free ? "free_lwf" : "main_lwf"));
}

void OceansGift::checkSymbol(SlotSpinData& spin, SpinPlan&) {
  goldWilds_.clear();
  if (!spin.getFreeSpinLastDisplay()) checkGoldWild(spin);
}

// Bubbles rise for as long as the teased reel glows.
void OceansGift::displayReelStopAnimation(int reel, int) {
  stopMovie("reel_bubble");
  if (plan().teased(reel + 1) && !forceStopped())
    runMovie("reel_bubble", "step_0", part(numbered("reel%d_bubble", reel + 1)));
}

bool OceansGift::isAnimationSymbol(int reel, int row, int id) const {
  return isAnimationSymbol(reel, id) || isGoldWildWait(reel, row);
}

void OceansGift::playScatterSound(int reel) {
  bool scatter = false, gold = false;
  for (int row = 0; row < kRows; ++row) {
    scatter |= spin().getSymbol(reel, row) == kScatter && isAnimationSymbol(reel, kScatter);
    gold |= isGoldWildWait(reel, row);
  }
  if (scatter) sound.playSound("scatter", 1);
  if (gold) sound.playSound("wild1", 1);
}

void OceansGift::afterCloseLayout(int kind) {
  MultiplierMachine::afterCloseLayout(kind);
  if (kind == Closed::Summary) sound.stopSound("popup_total");
}
