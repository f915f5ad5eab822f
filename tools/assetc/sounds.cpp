// The game's short sounds, written note by note.
#include <cmath>
#include <functional>
#include <map>

#include "assetc/kinds.h"
#include "assetc/wave.h"

namespace art {

Files makeMusic(Recipe& r, const std::string& name);

namespace {

struct Sound {
  double seconds, db;  // length and loudness
  std::function<void(Wave&, int n)> play;
  bool loop = false;
  double room = .25;
};

void run(Wave& w, double at, int from, int notes, double gap, double loud) {  // upward, each a little louder
  for (int i = 0; i < notes; ++i) {
    const double v = loud * (.6 + .4 * i / notes);
    w.kalimba(at + i * gap, step(from + i), v);
    w.celesta(at + i * gap, step(from + i + 5), v * .35);
  }
}
void sweep(Wave& w, double at, int from, int to, double seconds, double loud) {  // a hand over the harp
  const int n = std::abs(to - from) + 1;
  for (int i = 0; i < n; ++i)
    w.harp(at + seconds * i / n, step(from < to ? from + i : from - i), loud * (.5 + .5 * i / n));
}
void chord(Wave& w, double at, double loud, int root = 5) {
  for (const int d : {0, 2, 3, 5})
    w.harp(at, step(root + d), loud * .5, 1.3), w.celesta(at + .01 * d, step(root + d + 5), loud * .3, 1);
}
void coins(Wave& w, double at, double seconds, int n, double loud) {
  std::mt19937 dice(n);
  std::uniform_real_distribution<> u(0, 1);
  for (int i = 0; i < n; ++i)
    w.ping(at + seconds * u(dice), step(15 + static_cast<int>(5 * u(dice))), loud * (.4 + .6 * u(dice)));
}

const std::map<std::string, Sound>& sounds() {
  static const std::map<std::string, Sound> all = {
      {"tap", {.32, -21, [](Wave& w, int) { w.paper(0, .5, .018, 2600), w.kalimba(.006, step(7), .6, .16); }}},
      {"tick", {.08, -25, [](Wave& w, int) { w.wood(0, step(13), .6); }, false, 0}},
      {"knock", {.25, -20, [](Wave& w, int n) { w.wood(0, step(4 + n), 1); }}},
      {"pop", {.3, -21, [](Wave& w, int) { w.breath(0, .3, .06, 500, 2400), w.kalimba(.03, step(10), .6, .12); }}},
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
      {"coin", {.35, -19, [](Wave& w, int) { w.ping(0, step(17), .8), w.ping(.045, step(19), .7); }}},
      {"coins", {4, -22, [](Wave& w, int) { coins(w, 0, 4, 64, .5); }, true}},
      {"count",
       {1.2, -22,
        [](Wave& w, int) {
          for (int i = 0; i < 16; ++i)
            w.celesta(i * .075, step(10 + (i * 3) % 5 + i / 8), .4, .16), w.ping(i * .075, step(15 + i * 7 % 5), .12);
        },
        true}},
      {"tally",  // for as long as a win is counted: the more it is, the higher the run comes
       {6.5, -19,
        [](Wave& w, int) {
          run(w, 0, 2, 12, .1, .7);
          for (int i = 12; i < 60; ++i) {
            const double v = .3 * (1 - i / 70.);
            w.celesta(i * .1, step(10 + i * 3 % 5), v, .3);
            if (i % 4 == 0) w.kalimba(i * .1, step(5 + i / 4 % 4), v), w.ping(i * .1, step(15 + i / 4 % 5), v * .3);
          }
        }}},
      {"spin", {.7, -20, [](Wave& w, int) { w.breath(0, .42, .5, 400, 2600), sweep(w, .02, 3, 9, .2, .3); }}},
      {"reels",
       {1.6, -28,
        [](Wave& w, int) {
          for (int i = 0; i < 24; ++i)
            w.wood(i / 15., step(6 + i % 3), .35 + .2 * (i % 3 == 0)), w.paper(i / 15., .16, .02, 1500);
        },
        true, .15}},
      {"stop", {.34, -22, [](Wave& w, int n) { w.wood(0, step(n), 1), w.kalimba(.004, step(n + 5), .3, .18); }}},
      {"tease",
       {2.4, -22,
        [](Wave& w, int) {
          for (int i = 0; i < 32; ++i)
            w.celesta(i * .075, step(5 + (i % 2 ? 3 : 0) + i / 16), .3 + .02 * (i % 16), .14),
                w.wood(i * .075, 500, .12);
          w.choir(0, step(0), .25, 2.4);
        },
        true}},
      {"alarm",
       {1.5, -17,
        [](Wave& w, int) {
          for (int i = 0; i < 3; ++i) w.celesta(i * .3, step(10), .7, .4), w.celesta(i * .3 + .15, step(13), .7, .4);
        }}},
      {"scatter",
       {.9, -19,
        [](Wave& w, int n) {
          w.celesta(0, step(8 + n), .8, .7), w.harp(.05, step(10 + n), .5), w.celesta(.10, step(13 + n), .5, .7);
        }}},
      {"line", {.7, -20, [](Wave& w, int) { w.breath(0, .10, .45, 1500, 5000), run(w, .02, 5, 4, .07, .5); }}},
      {"note", {.6, -18, [](Wave& w, int n) { w.kalimba(0, step(5 + n), .8); }}},
      {"chime",
       {1.2, -18, [](Wave& w, int n) { w.celesta(0, step(10 + n), .7, 1), w.celesta(.12, step(12 + n), .5, 1); }}},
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
      {"whoosh", {.5, -21, [](Wave& w, int) { w.breath(0, .6, .45, 400, 3400); }, false, .1}},
      {"magic", {1.5, -20, [](Wave& w, int) { sweep(w, 0, 5, 19, .55, .4), coins(w, .4, .6, 10, .2); }}},
      {"level",
       {2.2, -17, [](Wave& w, int) { run(w, 0, 3, 8, .09, .7), chord(w, .74, .8), coins(w, .8, .8, 12, .15); }}},
      {"freespin",
       {2.6, -17,
        [](Wave& w, int) {
          sweep(w, 0, 0, 17, .7, .45), chord(w, .75, .9), run(w, 1.0, 8, 5, .11, .5);
          w.choir(.6, step(0), .3, 1.9);
        }}},
      {"bigwin",
       {4.2, -13,
        [](Wave& w, int) {
          sweep(w, 0, 0, 19, .6, .5);
          run(w, .55, 3, 12, .085, .8);
          for (int i = 0; i < 3; ++i)
            chord(w, 1.65 + i * .42, .8, 3 + i * 2), w.bass(1.65 + i * .42, step(-7 + i * 2), .6, .4);
          coins(w, 1.6, 2, 50, .2);
        }}},
      {"jackpot", {5.6, -13, [](Wave& w, int) {
                     sweep(w, 0, -2, 19, .8, .5), sweep(w, .8, 19, 5, .4, .3);
                     for (int i = 0; i < 6; ++i)
                       chord(w, 1.25 + i * .42, .75, i % 2 ? 5 : 3),
                           w.bass(1.25 + i * .42, step(i % 2 ? -5 : -7), .6, .4);
                     run(w, 1.3, 5, 12, .10, .6), run(w, 2.5, 7, 12, .10, .6);
                     coins(w, 1.2, 3.6, 90, .22);
                   }}}};
  return all;
}

Files makeSound(Recipe& r, const std::string& name) {
  const std::string kind = r.text("sound");
  const int n = r.whole("n", 0);
  const double quieter = 20 * std::log10(std::max(.001, r.number("volume", 1)));
  if (kind == "win") {  // a run of 3 to 12 notes by how much was won
    const int notes[] = {3, 5, 7, 9, 12};
    const int k = std::clamp(n, 0, 4);
    Wave w(notes[k] * .085 + 1, 44100);
    run(w, 0, 5 - k, notes[k], .085, .7);
    if (k > 2) sweep(w, 0, 0, 14, .5, .35), coins(w, .4, .8, 12, .2);
    w.room(.25), w.level(-16 + quieter);
    return {{name + ".ogg", w.ogg()}};
  }
  const auto it = sounds().find(kind);
  if (it == sounds().end()) throw Fault("no such sound: " + kind);
  const Sound& s = it->second;
  Wave w(s.seconds, 44100);
  w.loop = s.loop;
  s.play(w, n);
  if (s.room > 0) w.room(s.room, .8, s.loop);
  w.level(s.db + quieter);
  return {{name + ".ogg", w.ogg()}};
}

}  // namespace

void addSounds(Kinds& k) {
  k["sound"] = {.files = makeSound};
  k["music"] = {.files = makeMusic};
}

}  // namespace art
