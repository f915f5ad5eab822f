#pragma once

// Pieces of a MachineSpec that several machines have in common.
#include <utility>
#include <vector>

#include "slot/core/machine/machine_spec.h"
#include "slot/core/machine/sound_rows.h"

// Short pauses after a count, and a second after the last free spin.
inline CountSpec briskCount() {
  return {
      .rest = 0.25f, .restBig = 0.25f, .restLast = 1, .empty = 0.5f, .emptyLast = 1, .cutRest = 0.3f, .cutFade = 0.05f};
}

// The notice of free spins that comes after three seconds of alarm.
inline PopupSpec noticeAfterAlarm(SoundRow sound, std::vector<PopupText> texts = {}) {
  return {.alarm = {"freespin1"},
          .sound = std::move(sound),
          .wait = 3,
          .dim = false,
          .texts = std::move(texts),
          .closable = 3.5f,
          .musicOff = true};
}

// The one that comes after four seconds; stop closes it too.
inline PopupSpec skippableNotice() {
  return {
      .alarm = {"freespin1"}, .sound = {"freespin_notice"}, .wait = 4, .hold = 30, .musicOff = true, .skippable = true};
}

// The summary that shows its child "congratulate" with the sum, or "completed" when the series won nothing.
inline PopupSpec congratulateSummary() {
  return {.texts = {{"congratulate/coinText", "$%s"}},
          .faces = {{1, {"congratulate", "closeBtn"}, forced("total_popup")}, {0, {"completed"}, forced("goodluck")}},
          .hold = 60,
          .musicOff = true};
}
