#include "slot/animated/animated_spec.h"

#include <algorithm>

#include "slot/core/machine/sound_rows.h"

namespace {

constexpr float kHold = 60;  // seconds until a popup closes by itself

void fill(SoundRow& row, SoundRow own) {
  if (row.name.empty()) row = std::move(own);
}

void fill(Clip& clip, Clip own) {
  if (clip.kind == Clip::None) clip = std::move(own);
}

// A record's face keeps what it says; a clip or sound that the record gives the whole popup holds for all faces.
void fillFaces(PopupSpec& popup, std::vector<Face> faces) {
  for (Face& own : faces) {
    if (popup.clip.kind != Clip::None) own.clip = {};
    if (!popup.sound.name.empty()) own.sound = {};
    const auto given = std::ranges::find(popup.faces, own.when, &Face::when);
    if (given == popup.faces.end()) {
      popup.faces.push_back(own);
      continue;
    }
    fill(given->clip, own.clip);
    fill(given->sound, own.sound);
  }
}

void fillRing(MachineSpec& s) {
  s.reel.kind = ReelKind::Bounce;  // for its table
  s.reel.windUp.fill(0);
  for (AccelSpec& effect : s.accel) effect.hurried.fill(false);
  s.notice.skippable.fill(true);
  s.notice.musicOff.fill(true);
  s.notice.musicAtClose.fill(true);
  s.summary.musicOff.fill(true);
  for (PopupSpec* popup : {&s.notice, &s.summary, &s.bigWin, &s.jackpot}) popup->hold.fill(kHold);
}

void fillMoviePopups(MachineSpec& s) {
  for (PopupSpec* popup : {&s.notice, &s.extra, &s.summary, &s.bigWin, &s.jackpot}) {
    popup->enter.fill(fade(0.5f));
    popup->closable.fill(popup->enter.get().seconds);
  }
  fill(s.notice.alarm, {"freegame_alarm"});
  fill(s.notice.sound, forced("popup_freegame"));
  fill(s.notice.clip, movie("freegame_popup"));
  s.notice.wait.fill(3);
  fill(s.extra.sound, {"more_popup"});
  fill(s.extra.clip, movie("extra_popup"));
  s.extra.hold.fill(2);
  fillFaces(s.summary, {{0, {"completed"}, forced("freegame_nopay"), movie("completed_popup"), true},
                        {1, {}, forced("total_popup"), movie("totalwin_popup")},
                        {2, {}, forced("cong_popup"), movie("congratulation_popup")}});
  std::vector<Face> wins;
  for (const char* name : {"bigwin_popup", "megawin_popup", "incredible_popup", "greatwin_popup", "luckywin_popup"})
    wins.push_back({.when = static_cast<int>(wins.size()) + 1, .sound = {name}, .clip = movie(name)});
  if (!s.wins.common) fillFaces(s.bigWin, std::move(wins));  // the shared popup plays no movie
  fill(s.jackpot.clip, movie("jackpot_popup"));
}

void fillEffect(PopupSpec& popup, float closable, float reveal) {
  popup.enter.fill(fade(0));
  popup.fadeOut.fill(0);
  popup.closable.fill(closable);
  popup.reveal.fill(reveal);
}

void fillSkeletonPopups(MachineSpec& s) {
  fillEffect(s.notice, 1.5f, 1);
  fill(s.notice.alarm, {"freegame_alarm"});
  fill(s.notice.sound, forced("s_popup_freegame"));
  fill(s.notice.clip, skeleton("freegame_popup"));
  s.notice.wait.fill(3.5f);

  fillEffect(s.extra, 0, 0.6f);
  fill(s.extra.alarm, forced("s_popup_extra"));
  fill(s.extra.clip, skeleton("extra_popup"));
  s.extra.wait.fill(0.5f);
  s.extra.hold.fill(2.5f);

  fillEffect(s.summary, 2, 1);
  fillFaces(s.summary, {{0, {}, forced("s_popup_total"), skeleton("total_popup")},
                        {1, {}, forced("s_popup_cong"), skeleton("cong_popup")}});

  fillEffect(s.bigWin, 1.5f, 1);
  std::vector<Face> wins;
  for (const std::string skin : {"bigwin", "megawin", "incredible", "greatwin", "luckwin"})
    wins.push_back({.when = static_cast<int>(wins.size()) + 1,
                    .sound = {.name = "s_popup_" + skin, .forced = true},
                    .clip = skeleton("win_popup", "start", "loop", skin)});
  fillFaces(s.bigWin, std::move(wins));
  s.bigWin.musicOff.fill(true);

  fillEffect(s.jackpot, 1.5f, 1);
  fill(s.jackpot.sound, forced("s_popup_jackpot"));
  fill(s.jackpot.clip, skeleton("jackpot_popup"));
  for (PopupSpec* popup : {&s.summary, &s.bigWin, &s.jackpot}) popup->musicAtClose.fill(true);
}

void fillSkeletonSounds(MachineSpec& s) {
  if (s.sound.spinToo.name.empty()) s.sound.spinTooAfter = 0;
  fill(s.sound.stop, {.name = "reel_stop", .number = Number::ByReel, .first = 0});
  fill(s.sound.win, looping("win"));
  fill(s.sound.winEnd, {"win_end"});
  if (s.sound.bigWin.name.empty() && s.sound.bigWins.empty())
    for (const char* name : {"bigwin_bgm", "megawin_bgm", "incredible_bgm", "greatwin_bgm", "luckywin_bgm"})
      s.sound.bigWins.push_back({.name = name, .loop = true});
  s.sound.winEndOnBig.fill(true);
  s.sound.musicOffOnBigWin = true;
  if (s.music.main.empty()) s.music.main = "main_bgm";
  if (s.music.free.empty()) s.music.free = "freegame_bgm";
  s.music.intro = true;
  s.start.stopEffects = false;
}

void fillSkeletonWins(MachineSpec& s) {
  s.pays.leave.fill(0);
  s.pays.every.fill(0);  // by the kind of win
  s.pays.first.fill(0.1f);
  s.pays.offLineFirst.fill(false);
  s.pays.skip.fill(PayCycleSpec::OffLine);
  s.count.plain.fill(0.5f);
  for (Own<float>* pause : {&s.count.rest, &s.count.restBig, &s.count.empty, &s.count.cutFade, &s.count.fade})
    pause->fill(0.25f);
  s.count.cutRest.fill(0);
  s.count.lockLong = true;
  s.wins.incredible.fill(100);
  for (Own<float>* pause : {&s.finish.automatic, &s.finish.hurried, &s.finish.manual}) pause->fill(0);
}

}  // namespace

MachineSpec sequencedMachine(MachineSpec s) {
  constexpr int kNever = 1000;
  if (s.tease.empty()) s.tease = {{.need = kNever, .landing = Landing::None}};
  s.extra.hold.fill(1);
  return s;
}

MachineSpec movieMachine(MachineSpec s) {
  fillRing(s);
  fillMoviePopups(s);
  s.scene.winCoins.fill(true);
  s.scene.background.fill(153);
  s.reel.front.fill(Front::AsBuilt);
  s.free.countAfterExtra.fill(true);
  if (s.music.free.empty()) s.music.free = "freespin";
  return s;
}

MachineSpec skeletonMachine(MachineSpec s) {
  if (s.accel.empty()) s.accel.emplace_back();
  for (AccelSpec& effect : s.accel) {
    if (effect.node.empty()) effect.node = "reelAccel%d";
    fill(effect.clip, {.kind = Clip::Skeleton, .name = "reelAccel", .loop = true});
    fill(effect.sound, {.name = "reel_accel", .number = Number::ByReel, .first = 0});
  }
  fillRing(s);
  fillSkeletonPopups(s);
  fillSkeletonSounds(s);
  fillSkeletonWins(s);
  s.reel.front.fill(Front::Lower);
  if (s.length.list.empty()) s.length.list = {17, 22, 27, 32, 37, 42, 47, 52, 57};
  s.length.perTease.fill(0);
  s.symbols.landAtStop.fill(true);
  return s;
}

PopupSpec completePopup() {
  PopupSpec popup = {.sound = forced("s_popup_complete"),
                     .clip = skeleton("complete_popup"),
                     .hold = 2,
                     .musicOff = true,
                     .musicAtClose = true};
  fillEffect(popup, 1.5f, 1);
  return ownPopup(popup);
}
