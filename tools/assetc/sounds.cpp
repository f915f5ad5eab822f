// The game's short sounds, written note by note.
#include <array>
#include <cmath>
#include <functional>
#include <map>

#include "assetc/kinds.h"
#include "assetc/wave.h"

namespace art {

namespace {

// play puts the notes into a Wave of this length; its n is the recipe's number, often a shift in
// pitch. With room 0 makeSound leaves out w.room.
struct Sound {
  double seconds, db;  // length and loudness
  std::function<void(Wave&, int n)> play;
  bool loop = false;
  double room = .25;
};

// Upward, each note a little louder and doubled an octave above.
void run(Wave& w, double at, int from, int notes, double gap, double loud, const char* low = "marimba",
         const char* high = "glockenspiel") {
  for (int i = 0; i < notes; ++i) {
    const double v = loud * (.6 + .4 * i / notes);
    w.play(low, at + i * gap, from + i, .25, v);
    w.play(high, at + i * gap, from + i + 5, .5, v * .7);
  }
}
void sweep(Wave& w, double at, int from, int to, double seconds, double loud) {  // a hand over the harp
  const int n = std::abs(to - from) + 1;
  for (int i = 0; i < n; ++i)
    w.play("harp", at + seconds * i / n, from < to ? from + i : from - i, .6, loud * (.6 + .4 * i / n));
}
// Brass strikes and lets go, as it would drown all else; harp, strings and bells ring on.
void chord(Wave& w, double at, double length, double loud, const std::vector<int>& steps = {0, 2, 3, 5}) {
  // Steps from 3 up go to the trumpet, lower ones to the trombone. The list must not be empty: the
  // bell takes its last step plus 5, which is 10 for the default.
  for (const int d : steps) {
    w.play(d >= 3 ? "trumpet" : "trombone", at, d, std::min(length, .45), loud * .68);
    w.play("harp", at, d, length, loud);
    if (length > .5) w.play("strings", at, d, length * .7, loud * .5);
  }
  w.play("glockenspiel", at, steps.back() + 5, length, loud);
}
void roll(Wave& w, double at, double seconds) {
  // Sixteen strokes a second, cut to a whole number: .55 seconds make 8, growing from .28 towards
  // .8.
  const int n = static_cast<int>(seconds * 16);
  for (int i = 0; i < n; ++i) w.play("timpani", at + i / 16., -10, .2, .8 * (.35 + .65 * i / n));
}
void hit(Wave& w, double at, double loud, const char* cymbal = nullptr) {
  w.play("timpani", at, -10, 1.2, loud);
  if (cymbal) w.play(cymbal, at, 0, 1, loud);
}
// A harp over soft strings, ever softer, for as long as a board stands.
void ringOn(Wave& w, double at, double until) {
  constexpr double kGap = 4 * kTinkle;
  // makeSound starts this .65 before the end of the sound, so the strings get ring + .05 seconds,
  // a length above 0 however short the ring.
  for (const int d : {0, 3}) w.play("strings", at, d, until - at - .6, .2);
  for (int i = 0; at + i * kGap < until - .8; ++i) {
    const double loud = .45 * (1 - .7 * i * kGap / (until - at));
    // A cycle of five notes and one of six make a pattern that comes round only after 30: steps 5,
    // 8, 7, 10, 9, 7 and so on.
    w.play("harp", at + i * kGap, 5 + i * 3 % 5 + i / 2 % 3, 1.2, loud);
    if (i % 4 == 0) w.play("celesta", at + i * kGap, 10 + i % 3, 1.2, loud * .7);
  }
}
void coins(Wave& w, double at, double seconds, int n, double loud) {
  // Seeded with the count, the dice fall the same way each time, so a sound made anew keeps its
  // scatter of coins.
  std::mt19937 dice(n);
  std::uniform_real_distribution<> u(0, 1);
  for (int i = 0; i < n; ++i)
    w.ping(at + seconds * u(dice), step(15 + static_cast<int>(5 * u(dice))), loud * (.4 + .6 * u(dice)));
}

// Built once, at the first call, and looked up by the recipe's "sound". The players keep no state,
// so an entry can be used again and again. "win" is not among them, as its length depends on the
// tier.
const std::map<std::string, Sound>& sounds() {
  static const std::map<std::string, Sound> all = {
      {"tap", {.32, -21, [](Wave& w, int) { w.paper(0, .5, .018, 2600), w.kalimba(.006, step(7), .6, .16); }}},
      {"press",
       {.3, -20,
        [](Wave& w, int) { w.wood(0, step(3), .8), w.paper(0, .4, .02, 1800), w.kalimba(.03, step(5), .4, .12); }}},
      {"tick", {.08, -25, [](Wave& w, int) { w.wood(0, step(13), .6); }, false, 0}},
      {"knock", {.25, -20, [](Wave& w, int n) { w.wood(0, step(4 + n), 1); }}},
      {"pop",
       {.3, -21, [](Wave& w, int n) { w.breath(0, .3, .06, 500, 2400), w.kalimba(.03, step(10 + n), .6, .12); }}},
      {"open",
       {.7, -21,
        [](Wave& w, int) {
          w.breath(0, .22, .26, 500, 3000), w.kalimba(.06, step(5), .6), w.kalimba(.14, step(8), .7),
              w.celesta(.14, step(13), .2);
        }}},
      {"close",
       {.6, -21,
        [](Wave& w, int) {
          w.breath(0, .18, .22, 2600, 500), w.kalimba(.02, step(8), .6), w.kalimba(.10, step(5), .6);
        }}},
      {"refuse", {.6, -21, [](Wave& w, int) { w.bass(0, step(2), .8, .22), w.bass(.15, step(0), .8, .3); }}},
      {"coin", {.35, -19, [](Wave& w, int n) { w.ping(0, step(17 - n), .8), w.ping(.045, step(19 - n), .7); }}},
      {"coins", {4, -22, [](Wave& w, int n) { coins(w, 0, 4, 64 - 20 * n, .5); }, true}},
      {"count",
       {64 * kTinkle, -24,  // not every count loops it
        [](Wave& w, int n) {
          // 64 notes of one kTinkle fill the loop to its end. The celesta goes round five steps in
          // the order 0, 3, 1, 4, 2, and every other group of eight lies one step higher.
          for (int i = 0; i < 64; ++i)
            w.celesta(i * kTinkle, step(10 - n + (i * 3) % 5 + i / 8 % 2), .4, .16),
                w.ping(i * kTinkle, step(15 + i * 7 % 5), .12);
        },
        true}},
      {"tally",  // for as long as a win is counted: the more it is, the higher the run comes
       {6.5, -19,
        [](Wave& w, int) {
          run(w, 0, 2, 12, .1, .7);
          // Takes over at 1.2 seconds, when the run of 12 notes .1 apart is through. The loudness
          // sinks from about .25 to .05; dividing by 70 keeps it above 0 up to the last note.
          for (int i = 12; i < 60; ++i) {
            const double v = .3 * (1 - i / 70.);
            w.celesta(i * .1, step(10 + i * 3 % 5), v, .3);
            if (i % 4 == 0) w.kalimba(i * .1, step(5 + i / 4 % 4), v), w.ping(i * .1, step(15 + i / 4 % 5), v * .3);
          }
        }}},
      {"spin",
       {.7, -20,
        [](Wave& w, int n) { w.breath(0, .42, .5, 400 + 60 * n, 2600), sweep(w, .02, 3 + n, 9 + n, .2, .3); }}},
      {"reels",
       {1.6, -28,
        [](Wave& w, int n) {
          // 24 knocks at 15 a second are just the 1.6 seconds of the loop, and 24 is a multiple of
          // the 3 in the pattern, so neither beat nor accent stumbles at the seam.
          for (int i = 0; i < 24; ++i)
            w.wood(i / 15., step(6 + (i + n) % 3 - n), .35 + .2 * (i % 3 == 0)), w.paper(i / 15., .16, .02, 1500);
        },
        true, .15}},
      {"stop", {.34, -22, [](Wave& w, int n) { w.wood(0, step(n), 1), w.kalimba(.004, step(n + 5), .3, .18); }}},
      {"tease",  // grows, and begins anew
       {2.4, -22,
        [](Wave& w, int n) {
          for (const int d : {-1, 0, 3}) w.play("tremolo", 0, d + n, 2.4, .45);
          // 8 strokes .3 apart and 16 plucks .15 apart both fill the 2.4 seconds, so the loop
          // closes on the beat. The loudness climbs within it and drops back at the seam.
          for (int i = 0; i < 8; ++i) w.play("timpani", i * .3, -6 + i % 2 + n, .25, .7 + .04 * i);
          for (int i = 0; i < 16; ++i) w.play("pizzicato", i * .15, 5 + n + (i % 2 ? 3 : 0), .12, .75 + .015 * i);
        },
        true, 0}},
      {"alarm",  // until the board comes
       {3, -17,
        [](Wave& w, int) {
          for (int i = 0; i < 12; ++i) {
            w.play("glockenspiel", i * .15, i % 2 ? 8 : 5, .3, .9);
            w.play("trumpet", i * .15, i % 2 ? 3 : 0, .1, .65);
          }
          hit(w, 1.8, .6, "triangle");
        },
        false, 0}},
      {"scatter",
       {1.1, -19,
        [](Wave& w, int n) {
          w.play("vibraphone", 0, 3 + n, .9, .9), w.play("glockenspiel", .05, 8 + n, .8, .7);
          w.play("vibraphone", .1, 5 + n, .9, .8), w.play("triangle", .1, 0, .8, .5);
        },
        false, 0}},
      {"line", {.7, -20, [](Wave& w, int) { w.breath(0, .10, .45, 1500, 5000), run(w, .02, 5, 4, .07, .5); }}},
      {"note",
       {.7, -18, [](Wave& w, int n) { w.play("marimba", 0, 5 + n, .5, .9), w.play("glockenspiel", 0, 5 + n, .4, .35); },
        false, 0}},
      {"chime",
       {1.8, -18,
        [](Wave& w, int n) {
          w.play("vibraphone", 0, 5 + n, 1.2, .8), w.play("glockenspiel", .12, 7 + n, 1, .8);
          w.play("celesta", .12, 12 + n, 1, .6);
        },
        false, 0}},
      {"scratch",
       {.42, -24,
        [](Wave& w, int n) {
          for (int i = 0; i < 3; ++i) w.breath(i * .12, .5, .13, 2200 + 500 * n + 700 * (i % 2), 5200);
        },
        false, .05}},
      {"thunder",  // crackles, cracks and rolls away
       {1.7, -18,
        [](Wave& w, int) {
          for (int i = 0; i < 4; ++i) w.paper(i * .02, .2 + .1 * i, .01, 4800 - 500 * i);
          w.paper(.08, .9, .05, 2200), w.paper(.08, 2.2, .16, 500);
          for (int i = 0; i < 7; ++i) w.breath(.04 + i * .15, 1.5 - .19 * i, .4 + .03 * i, 260 - 40 * (i % 2), 110);
        }}},
      {"whoosh", {.5, -21, [](Wave& w, int n) { w.breath(0, .6, .45, 400 + 150 * n, 3400 + 600 * n); }, false, .1}},
      {"magic", {1.5, -20, [](Wave& w, int) { sweep(w, 0, 5, 19, .55, .4), coins(w, .4, .6, 10, .2); }}},
      {"level",
       {2.4, -17,
        [](Wave& w, int n) {
          run(w, 0, n, 8, .09, .9), chord(w, .74, 1.2, .8), hit(w, .74, .7, "splash");
          w.play("glockenspiel", .74, 10, 1, .9);
        },
        false, 0}},
      {"freespin",
       {2.9, -17,
        [](Wave& w, int n) {
          sweep(w, 0, -5 + n, 12 + n, .7, .7), roll(w, .2, .5);
          chord(w, .75, .11, .8), chord(w, .9, .11, .8), chord(w, 1.05, 1.4, .95, {0, 2, 3, 5, 7});
          hit(w, 1.05, .9, "crash"), run(w, 1.3, 5 + n, 5 + n, .11, .6, "celesta");
          for (const int d : {0, 3}) w.play("choir", 1.05, d, 1.3, .45);
        },
        false, 0}},
      {"bigwin",  // the greater the win, the more chords
       {4.4, -13,
        [](Wave& w, int n) {
          static const std::vector<int> kChords[] = {{0, 2, 3, 5}, {1, 3, 4, 6}, {0, 3, 5, 7}};
          roll(w, 0, .55), sweep(w, 0, -5, 14, .6, .7), run(w, .6, n, 6, .11, .8, "trumpet");
          // The last chord lands at 1.3 + .84 = 2.14 seconds whatever n is: n = 0 sets 3 chords
          // .42 apart, n = 2 sets 5 at .21. So a greater win presses its chords closer together
          // and needs no longer sound.
          const int last = 2 + n;
          const double beat = .84 / last;
          for (int i = 0; i <= last; ++i) {
            // The first two of kChords take turns and the third is kept for the end. From n = 0
            // up, that is the only one long enough for chord to add strings.
            chord(w, 1.3 + i * beat, i < last ? beat * .85 : 1.7, .95, kChords[i == last ? 2 : i % 2]);
            hit(w, 1.3 + i * beat, .8, i == 0 || i == last ? "crash" : nullptr);
          }
          run(w, 2.3, 5, 10, .11, .6, "xylophone");
        },
        false, 0}},
      {"jackpot",
       {6, -13,
        [](Wave& w, int) {
          roll(w, 0, .8), sweep(w, 0, -5, 17, .8, .7), sweep(w, .8, 17, 3, .4, .8);
          for (int i = 0; i < 6; ++i) {
            // Six chords .42 apart: the last falls at 3.35, where the choir joins it.
            const double at = 1.25 + i * .42;
            chord(w, at, i < 5 ? .34 : 2.2, .9,
                  i == 5  ? std::vector{0, 2, 3, 5, 7}
                  : i % 2 ? std::vector{-1, 2, 4, 6}
                          : std::vector{0, 2, 3, 5});
            hit(w, at, .8, i % 5 == 0 ? "crash" : nullptr);
            if (i % 2 == 0) w.play("bells", at, 5, 1.5, .8);
          }
          run(w, 3.4, 5, 10, .1, .7, "xylophone");
          for (const int d : {0, 3, 5}) w.play("choir", 3.35, d, 1.8, .5);
        },
        false, 0}}};
  return all;
}

// A run of 3 to 12 notes by how much was won.
Sound win(int tier) {
  // tier must lie within 0 to 4, which makeSound sees to with its clamp.
  const int notes = std::array{3, 5, 7, 9, 12}[tier];
  // Where one more note of the run would fall, and where the closing plucks do: .255 for 3 notes,
  // 1.02 for 12. The sound lasts a second beyond it.
  const double end = notes * .085;
  return {1 + end, -16,
          [=](Wave& w, int) {
            // A greater win starts lower and still ends higher: steps 5 to 7 at tier 0, 1 to 12 at
            // tier 4. The lambda holds copies, as the locals are gone by the time it plays.
            run(w, 0, 5 - tier, notes, .085, .9);
            if (tier > 0) {
              for (const int d : {0, 3, 5}) w.play("pizzicato", end, d, .4, .8);
              w.play("triangle", end, 0, .6, .5);
            }
            if (tier > 2) sweep(w, .5, 0, 14, .5, .5), w.play("belltree", end - .1, 0, 1, .6);
          },
          false, 0};
}

Files makeSound(Recipe& r, const std::string& name) {
  const std::string kind = r.text("sound");
  const int n = r.whole("n", 0);
  const auto it = sounds().find(kind);
  if (kind != "win" && it == sounds().end()) throw Fault("no such sound: " + kind);
  // For "win" the iterator is the map's end and must not be followed. Only here is n clamped; the
  // other sounds take it as written.
  const Sound s = kind == "win" ? win(std::clamp(n, 0, 4)) : it->second;
  const double ring = r.number("ring", 0);
  // The ring needs its time in the Wave from the start, as ringOn plays beyond the sound's own
  // seconds.
  Wave w(s.seconds + ring);
  w.loop = s.loop;
  s.play(w, n);
  if (ring > 0) ringOn(w, s.seconds - .65, s.seconds + ring);
  if (s.room > 0) w.room(s.room, .8, s.loop);
  w.perform();  // in a room of their own
  // Comes last, so that the level takes in the ring, the room and the performed notes. A volume of
  // 1 changes nothing, 2 adds about 6 dB, and 0 is held at .001, which is -60 dB, as 0 has no
  // logarithm.
  w.level(s.db + 20 * std::log10(std::max(.001, r.number("volume", 1))));
  return {{name + ".ogg", w.ogg()}};
}

}  // namespace

void addSounds(Kinds& k) {
  k["sound"] = {.files = makeSound};
}

}  // namespace art
