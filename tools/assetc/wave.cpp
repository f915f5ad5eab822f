/*
 * Builds a sound with one channel in the buffer s. Synthesized tones and noises go in at once
 * through add, whereas play only stores notes, which perform later renders with the sampled
 * instruments. The buffer needs its length beforehand, since add does not lengthen it. Then room
 * and level rework what is already there, so they come after perform, and ogg encodes the result.
 */
#include "assetc/wave.h"

#include <algorithm>
#include <cmath>

#include "assetc/loudness.h"
#include "assetc/ogg.h"

namespace art {

namespace {

// Five steps make an octave, rounded down for negative degrees too, so the index into the scale
// stays within 0 to 4: degree -1 gives octave -1 and index 4, which is key 57.
int keyOfStep(int degree) {
  static const int scale[] = {0, 2, 4, 7, 9};
  const int octave = degree >= 0 ? degree / 5 : -((4 - degree) / 5);
  return 60 + 12 * octave + scale[degree - octave * 5];
}

constexpr std::pair<const char*, int> kDrumKeys[] = {
    {"crash", 49}, {"splash", 55}, {"triangle", 81}, {"belltree", 84}, {"shaker", 82}};

}  // namespace

// Equal temperament from middle C: degree 4 is key 69, nine semitones up, at about 440 Hz.
double step(int degree) {
  return 261.63 * std::pow(2, (keyOfStep(degree) - 60) / 12.);
}

void Wave::play(const std::string& who, double at, int degree, double length, double loud) {
  // The channel 0 is a placeholder until perform assigns one. The velocity stays at 1 or more,
  // since 0 means note off in MIDI.
  notes_[who].push_back({at, at + length, 0, keyOfStep(degree), std::clamp(static_cast<int>(127 * loud), 1, 127)});
}

// The notes stay stored afterwards, so a second call would add them all again.
void Wave::perform() {
  if (notes_.empty()) return;
  constexpr int kConcertKit = 48;
  std::vector<Strike> all;
  std::map<int, int> instruments;
  for (auto& [who, notes] : notes_) {
    const auto drum = std::ranges::find(kDrumKeys, who, [](const auto& d) { return std::string(d.first); });
    const bool isDrum = drum != std::end(kDrumKeys);
    // Drums share one channel and do not count as a seat; other instruments that would land on or
    // past the drum channel move up by one.
    const int seat = static_cast<int>(instruments.size() - instruments.count(kDrums));
    const int channel = isDrum ? kDrums : seat + (seat >= kDrums);
    instruments[channel] = isDrum ? kConcertKit : instrument(who);
    for (Strike& n : notes) {
      n.channel = channel;
      if (isDrum) n.key = drum->second;
      all.push_back(n);
    }
  }
  constexpr double kTail = 2;
  constexpr float kLouder = 6;  // for as much as the instruments below
  // A loop is rendered with two more seconds, which add wraps round to the beginning.
  const Stereo sound = Players().play(all, instruments, double(s.size()) / kRate + (loop ? kTail : 0));
  for (size_t i = 0; i < sound.left.size(); ++i) add(i, kLouder * (sound.left[i] + sound.right[i]));
}

// Past the end a loop carries on at its start, so index 1030 of 1000 samples lands on 30; other
// sounds drop the sample.
void Wave::add(size_t i, double v) {
  if (i >= s.size()) {
    if (!loop || s.empty()) return;
    i %= s.size();
  }
  s[i] += static_cast<float>(v);
}

// A partial with decay 1 falls to about 1% after length seconds. The tone runs on to 2.2 times
// that, and its last 10 ms fade to zero against a click.
void Wave::tone(double at, double hz, double loud, double length, const std::vector<Partial>& partials, double attack) {
  const auto start = static_cast<size_t>(std::max(0., at) * kRate), n = static_cast<size_t>(length * 2.2 * kRate);
  for (const Partial& p : partials) {
    const double f = hz * p.ratio;
    // Partials this close to half the sample rate are left out, as beyond it they would fold back
    // as false tones.
    if (f > kRate * .45) continue;
    // A turning vector instead of a sine a sample; the decay is folded into its length.
    const double turn = 2 * M_PI * f / kRate, die = std::exp(-4.6 / (length * p.decay * kRate));
    const double c = std::cos(turn) * die, d = std::sin(turn) * die;
    double x = 0, y = loud * p.loud;
    for (size_t i = 0; i < n; ++i) {
      const double rise = std::min(1., i / (attack * kRate)), end = std::min(1., (n - i) / (.01 * kRate));
      add(start + i, x * rise * end);
      const double nx = x * c + y * d;
      y = y * c - x * d, x = nx;
    }
  }
}

void Wave::kalimba(double at, double hz, double loud, double length) {
  tone(at, hz, loud, length, {{1, 1, 1}, {2, .12, .5}, {5.4, .10, .12}, {.5, .06, .3}});
  paper(at, loud * .12, .012, 1800);
}
void Wave::celesta(double at, double hz, double loud, double length) {
  tone(at, hz, loud, length, {{1, .8, 1}, {2.001, .22, .8}, {4.01, .20, .35}, {8.03, .05, .12}}, .003);
}
void Wave::bass(double at, double hz, double loud, double length) {
  tone(at, hz, loud, length, {{1, 1, 1}, {2, .25, .6}, {3, .08, .3}}, .012);
}
void Wave::wood(double at, double hz, double loud) {
  tone(at, hz, loud, .09, {{1, 1, 1}, {2.76, .35, .5}, {5.2, .12, .3}}, .001);
  paper(at, loud * .5, .012, hz * 3);
}
void Wave::ping(double at, double hz, double loud) {
  tone(at, hz, loud, .22, {{1, .7, 1}, {1.49, .45, .7}, {2.31, .2, .4}}, .002);
}

void Wave::paper(double at, double loud, double length, double hz) {
  const auto start = static_cast<size_t>(at * kRate), n = static_cast<size_t>(length * kRate * 3);
  // The cap of kRate / 6 keeps f at 1 or below, where this filter stays stable.
  const double f = 2 * std::sin(M_PI * std::min(hz, kRate / 6.) / kRate);
  double low = 0, band = 0;
  for (size_t i = 0; i < n; ++i) {
    low += f * band;
    band += f * (noise() - low - .9 * band);
    const double rise = std::min(1., i / (.002 * kRate));
    add(start + i, band * loud * rise * std::exp(-3. * i / (length * kRate)));
  }
}

void Wave::breath(double at, double loud, double length, double fromHz, double toHz) {
  const auto start = static_cast<size_t>(at * kRate), n = static_cast<size_t>(length * kRate);
  double low = 0, band = 0;
  for (size_t i = 0; i < n; ++i) {
    // The pitch glides by equal ratios: from 400 to 1600 Hz it passes 800 halfway. Both ends must
    // be above zero.
    const double t = double(i) / n,
                 f = 2 * std::sin(M_PI * std::min(fromHz * std::pow(toHz / fromHz, t), kRate / 6.) / kRate);
    low += f * band;
    band += f * (noise() - low - .35 * band);
    const double swell = std::sin(M_PI * t);
    add(start + i, band * loud * swell * swell);
  }
}

// Adds a share of reverberation to the dry sound, which itself stays at full level.
void Wave::room(double share, double seconds, bool wrap) {
  // Four combs of unequal length, then two smears.
  const std::vector<float> dry = s;
  std::vector<float> wet(s.size());
  const size_t rounds = wrap ? 2 : 1;  // the second time round, the end already rings
  for (const double ms : {29.7, 37.1, 41.1, 43.7}) {
    const auto n = static_cast<size_t>(ms * kRate / 1000);
    // The feedback is chosen so that an echo drops by 60 dB, to a thousandth, after the given
    // seconds, whatever the comb's length.
    const double back = std::pow(.001, ms / 1000 / seconds);
    std::vector<float> line(n);
    float dull = 0;
    for (size_t round = 0, at = 0; round < rounds; ++round)
      for (size_t i = 0; i < s.size(); ++i, at = (at + 1) % n) {
        const float out = line[at];
        dull = out * .7f + dull * .3f;
        line[at] = dry[i] + static_cast<float>(dull * back);
        // With wrap the first round only fills the delay line, and the second is the one that is
        // heard.
        if (round + 1 == rounds) wet[i] += out * .25f;
      }
  }
  for (const double ms : {5., 1.7}) {
    const auto n = static_cast<size_t>(ms * kRate / 1000);
    std::vector<float> line(n);
    size_t at = 0;
    const auto smear = [&](float v) {
      const float out = line[at], in = v + out * .7f;
      line[at] = in, at = (at + 1) % n;
      return out - in * .7f;
    };
    // The end is run through once without being kept, so that the smear starts with what the
    // loop's end leaves behind.
    if (wrap)
      for (size_t i = wet.size() - std::min(wet.size(), 20 * n); i < wet.size(); ++i) smear(wet[i]);
    for (float& v : wet) v = smear(v);
  }
  for (size_t i = 0; i < s.size(); ++i) s[i] = dry[i] + static_cast<float>(share) * wet[i];
}

// Measures the loudest tenth of a second after the high-passes and scales all to it: at db = -20 a
// mean power of .02 gives .1 / .2, a gain of .5. The tiny start value of most keeps silence from
// dividing by zero.
void Wave::level(double db) {
  constexpr double kDull = 270, kHighestPeak = .65;  // Hz below which the ear is dull
  constexpr size_t kWindow = kRate / 10;
  const double keep = std::exp(-2 * M_PI * kDull / kRate);
  std::vector<double> power(s.size());
  double last = 0, once = 0, twice = 0, sum = 0, most = 1e-9;
  for (size_t i = 0; i < s.size(); ++i) {  // two high-passes, one after the other
    const double before = once;
    once = keep * (once + s[i] - last), last = s[i];
    twice = keep * (twice + once - before);
    power[i] = twice * twice;
    sum += power[i] - (i >= kWindow ? power[i - kWindow] : 0);
    most = std::max(most, sum);
  }
  const double gain = std::pow(10, db / 20) / std::sqrt(2 * most / kWindow);  // it leaves on both sides
  for (float& v : s) v *= static_cast<float>(gain);
  limit({&s}, kHighestPeak);
}

std::string Wave::ogg() const {
  std::vector<float> out = s;
  // A loop gets no fade, because its end runs on into its beginning; other sounds fade over at
  // most 20 ms, in a copy that leaves s as it is.
  const size_t fade = loop ? 0 : std::min<size_t>(out.size(), kRate / 50);
  for (size_t i = 0; i < fade; ++i) out[out.size() - 1 - i] *= static_cast<float>(i + 1) / fade;
  return art::ogg({&out}, kRate, .3f);
}

}  // namespace art
