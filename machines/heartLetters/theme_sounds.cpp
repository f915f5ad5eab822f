// The sounds of reels and wins, and the music that steps aside for fanfares and popups.
#include "engine/core/random.h"
#include "machines/heartLetters/theme.h"
#include "slot/core/model/slot_spin_data.h"

void DiradevedOvozezu::playSpinSound() {
  reelStopVariant_ = engine::rng().range(1, 2);
  if (spin().isFreeSpin()) return;
  const int first = engine::rng().range(0, 9) < 8 ? 1 : 4;
  playSound({.name = "reel_spin", .number = Number::Random, .first = first, .last = first + 2});
}

void DiradevedOvozezu::playReelStopSound(int reel) {
  if (spin().getFreeSpinLastDisplay() || forceStopped()) return;
  sound.playSound(numbered("reel_stop%d_", reelStopVariant_), reel + 1);
  playScatterSound(reel);
}

void DiradevedOvozezu::playScatterSound(int reel) {
  if (landed(reel).scatters)
    sound.playSound("scatter", reel + 1);
  else if (landed(reel).bonus)
    sound.playSound("bonus");
}

WinSounds DiradevedOvozezu::getWinSounds() const {
  const char* fanfare = isCurrentSpinDataJackpot() ? "jackpot_win"
                        : isMegaWin()              ? "megawin"
                        : isBigWin()               ? "bigwin"
                                                   : "";
  return {.sound = {.name = fanfare, .loop = true}, .too = {.name = "win", .loop = true}, .end = {"win_end"}};
}

void DiradevedOvozezu::playWTBGMSound() {
  sound.stopBGMSound();
  sound.playBGMSound(spin().isFreeSpin() && !spin().getFreeSpinLastDisplay() ? spec.music.free : spec.music.main);
}

void DiradevedOvozezu::popupEnters(Popup popup, const PopupSpec&, engine::Node&) {
  if (popup == Popup::Notice)
    sound.stopBGMSound();
  else if (popup != Popup::Extra)
    forgetForceStop();
}

void DiradevedOvozezu::closeFreeSpinNotiLayer(std::string option) {
  if (popups.shown(Popup::Notice)) sound.playBGMSound(spec.music.free);
  SlotMachine::closeFreeSpinNotiLayer(std::move(option));
}

void DiradevedOvozezu::afterCloseLayout(int kind) {
  if (kind == Closed::BigWin) sound.stopSound(isMegaWin() ? "magawin_pop" : "bigwin_pop");
  if (kind == Closed::Summary) sound.stopSound("totalwin_pop");
  if (kind == Closed::LuckyWin) SlotMachine::afterCloseLayout(kind);
  if (kind != Closed::Summary || !isBigWin()) playWTBGMSound();
}

// A fanfare has stopped the music, and no popup has followed it.
void DiradevedOvozezu::beforeEnd(SlotSpinData&, StepChain&) {
  if (sound.musicName().empty()) playWTBGMSound();
}
