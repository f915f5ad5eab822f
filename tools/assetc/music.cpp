// Loops of music by mood: a few chords, a wandering melody in five notes, and much air. All stand in C, as every effect
// does, so that a win fits whatever plays.
#include <array>
#include <cmath>
#include <map>

#include "assetc/kinds.h"
#include "assetc/wave.h"

namespace art {

Files makeMusic(Recipe& r, const std::string& name);

namespace {

struct Mood {
  double bpm;
  int bars;
  double db;                   // loudness on the whole
  std::array<int, 4> roots;    // of the chords, in steps of the scale
  double melody, harp, pulse;  // how much each part plays, 0 to 1
  bool minor = false;          // the same five notes, resting on A
  double coins = 0;            // pings a beat
};

const std::map<std::string, Mood>& moods() {
  static const std::map<std::string, Mood> all = {{"lobby", {92, 16, -33, {0, 4, 2, 3}, .45, .5, .15}},
                                                  {"meadow", {100, 16, -31, {0, 3, 4, 2}, .55, .7, .35}},
                                                  {"tide", {84, 12, -31, {0, 2, 4, 3}, .40, .9, .10}},
                                                  {"ember", {108, 16, -31, {4, 2, 4, 3}, .55, .5, .75, true}},
                                                  {"night", {80, 12, -31, {4, 0, 4, 2}, .40, .6, .20, true}},
                                                  {"party", {122, 20, -31, {0, 3, 4, 3}, .75, .5, .9}},
                                                  {"wonder", {96, 16, -31, {0, 2, 3, 4}, .50, .8, .25}},
                                                  {"tense", {112, 12, -31, {4, 4, 2, 4}, .35, .3, .9, true}},
                                                  {"free", {118, 16, -30, {0, 4, 3, 2}, .80, .9, .7}},
                                                  {"fortune", {132, 18, -21, {0, 3, 4, 2}, .9, 1, .8, false, 2}}};
  return all;
}

}  // namespace

Files makeMusic(Recipe& r, const std::string& name) {
  const auto it = moods().find(r.text("music"));
  if (it == moods().end()) throw Fault("no such music: " + r.text("music"));
  const Mood& m = it->second;
  const int bars = r.whole("bars", m.bars);
  const double beat = 60 / r.number("bpm", m.bpm), quieter = 20 * std::log10(std::max(.001, r.number("volume", 1)));
  std::mt19937 dice(static_cast<unsigned>(r.whole("seed", static_cast<int>(it->first.size() * 31 + it->first[0]))));
  const auto chance = [&](double p) { return std::uniform_real_distribution<>(0, 1)(dice) < p; };
  const auto any = [&](int from, int to) { return std::uniform_int_distribution<>(from, to)(dice); };
  if (bars < 1 || bars > 64 || beat <= 0 || beat > 3) throw Fault("\"bars\" or \"bpm\" make no loop");

  Wave w(bars * 4 * beat, 22050);
  w.loop = r.flag("loop", true);
  // A melody of two bars comes back every fourth bar, so that the ear has something to hold on to.
  struct Note {
    int half, degree;  // place in half beats
  };
  std::vector<Note> theme;
  int at = any(5, 8);
  for (int half = 0; half < 16; half += chance(.35) ? 1 : chance(.6) ? 2 : 3) {
    if (half == 0 || chance(m.melody + .25)) theme.push_back({half, at});
    at = std::clamp(at + any(-2, 2), 3, 12);
  }
  for (int bar = 0; bar < bars; ++bar) {
    const double start = bar * 4 * beat;
    const int root = m.roots[bar / 2 % 4] - 5;
    for (const int d : {0, 2, 3}) w.choir(start, step(root + 5 + d), .055, 4 * beat * 1.15);
    w.bass(start, step(root) * (step(root) > 200 ? .5 : 1), .24, 1.3);
    if (chance(m.pulse)) w.bass(start + 2.5 * beat, step(root) * .5, .16, .5);
    for (int half = 0; half < 8; ++half) {
      if (chance(m.harp * (half % 2 ? .75 : .95))) {
        static const int figure[] = {0, 2, 3, 5, 7, 5, 3, 2};
        w.harp(start + half * beat / 2, step(root + 5 + figure[half]), .13, .8);
      }
      if (m.pulse > .3 && (half % 2 || chance(m.pulse * .3)))
        w.wood(start + half * beat / 2, half % 4 == 3 ? 900 : 640, .05 * m.pulse);
    }
    for (int i = 0; i < 4 * m.coins; ++i) w.ping(start + beat * any(0, 15) / 4, step(any(15, 19)), .05);
    if (bar % 4 < 2) {
      for (const Note& n : theme)
        if (n.half / 8 == bar % 2)
          w.kalimba(start + n.half % 8 * beat / 2, step(n.degree + (m.minor ? -1 : 0)), .34, .7);
    } else if (chance(.8)) {
      int d = any(6, 11);
      for (int half = any(0, 2); half < 8; half += any(1, 3), d = std::clamp(d + any(-2, 2), 5, 13))
        if (chance(m.melody)) w.celesta(start + half * beat / 2, step(d), .17, .8);
    }
  }
  w.room(.45, 1.6, w.loop);
  w.level(m.db + quieter, bars * 4 * beat);
  return {{name + ".ogg", w.ogg()}};
}

}  // namespace art
