/*
 * Measures how loud a sound is and turns down its peaks. lufs filters each channel, sums the power
 * in steps of 0.1 s, averages these into overlapping blocks and leaves out the quiet ones. limit
 * works on the samples themselves and changes them in place.
 */
#include "assetc/loudness.h"

#include <algorithm>
#include <cmath>

namespace art {

namespace {

// z1 and z2 carry over from one sample to the next, so each channel needs a fresh filter.
struct Filter {
  double b0, b1, b2, a1, a2, z1 = 0, z2 = 0;
  double operator()(double x) {
    const double y = b0 * x + z1;
    // z1 takes the old z2, so it has to be set first.
    z1 = b1 * x - a1 * y + z2, z2 = b2 * x - a2 * y;
    return y;
  }
};

}  // namespace

double lufs(const Stereo& sound) {
  constexpr size_t kStep = kRate / 10, kWindow = 4;  // 0.4 s, one every 0.1 s
  std::vector<double> power(sound.left.size() / kStep);
  for (const auto* side : {&sound.left, &sound.right}) {
    // The head, which lifts high notes, and the ear, which is dull for low ones; both for 44.1 kHz.
    Filter head{1.5308412300503478, -2.6509799951547297, 1.1690790799215869, -1.6636551132560204, .7125954280732254};
    Filter ear{1, -2, 1, -1.9891696736297957, .9891990357870394};
    for (size_t i = 0; i < power.size() * kStep; ++i) {
      const double y = ear(head((*side)[i]));
      power[i / kStep] += y * y / kStep;
    }
  }
  // Sound under 0.4 s gives no block and so ends at -70.
  std::vector<double> blocks;
  for (size_t i = 0; i + kWindow <= power.size(); ++i)
    blocks.push_back((power[i] + power[i + 1] + power[i + 2] + power[i + 3]) / kWindow);
  const auto meanAbove = [&](double least) {
    double sum = 0, n = 0;
    for (const double p : blocks)
      if (p > least) sum += p, ++n;
    return n > 0 ? sum / n : 0;
  };
  constexpr double kSilence = 1.17e-7;
  // The first mean skips silence, about -70 LUFS; the second skips what lies 10 dB or more below
  // the first.
  const double mean = meanAbove(meanAbove(kSilence) / 10);
  return mean > 0 ? 10 * std::log10(mean) - .691 : -70;
}

void limit(const std::vector<std::vector<float>*>& channels, double top) {
  constexpr size_t kReach = kRate / 200;
  const size_t n = channels[0]->size();
  std::vector<float> gain(n, 1);
  for (size_t i = 0; i < n; ++i) {
    double peak = 0;
    for (const std::vector<float>* channel : channels) peak = std::max<double>(peak, std::abs((*channel)[i]));
    if (peak <= top) continue;
    // The reach is 5 ms to each side, cut at the ends of the sound. With peak 1 and top .5 the
    // gain is .5 up to half the reach and .75 at three quarters. Where reaches overlap, the lowest
    // gain holds.
    for (size_t k = i - std::min(i, kReach); k < std::min(n, i + kReach); ++k) {
      const double far = std::abs(double(k) - double(i)) / kReach;  // full in the middle, gone at the ends
      gain[k] = std::min(gain[k], static_cast<float>(1 - (1 - top / peak) * (far < .5 ? 1 : 2 - 2 * far)));
    }
  }
  // Applied only now, so that all peaks were read from unchanged samples; one gain for all
  // channels keeps their balance.
  for (std::vector<float>* channel : channels)
    for (size_t i = 0; i < n; ++i) (*channel)[i] *= gain[i];
}

}  // namespace art
