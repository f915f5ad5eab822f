/*
 * Compares the machines' tunes by sound and prints the result. readTunes gathers the Ogg files and
 * joins phrases that belong together; listen then measures each tune's loudness and turns it,
 * through spectrum and timbre, into a row of numbers that distance can compare. The spread over
 * the tunes sets the scale, and tunes of the same machine give the yardstick by which two machines
 * count as alike. Timbres have to be filled in before spread and distances are taken, and side
 * tunes are dropped only after that, just before the medley.
 */
#include "assetc/listen.h"

#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <cstdio>
#include <fstream>
#include <map>
#include <optional>

#include "assetc/loudness.h"
#include "assetc/ogg.h"

namespace art {

namespace fs = std::filesystem;

namespace {

constexpr size_t kFrame = 2048, kBands = 32;
constexpr double kShortest = 4.5;  // seconds of a tune; what is shorter is an effect

// Gives nothing for a file that does not open, is not stereo or lasts no longer than kShortest. A
// negative read result, an error, ends the loop just as the end of the file does, so what was
// decoded before it is kept. ov_clear also closes the file.
std::optional<Stereo> decode(const fs::path& file) {
  OggVorbis_File ogg;
  if (ov_fopen(file.c_str(), &ogg) != 0) return {};
  Stereo sound;
  const vorbis_info* info = ov_info(&ogg, -1);
  const bool tune = info->channels == 2 && ov_time_total(&ogg, -1) > kShortest;
  float** samples = nullptr;
  int section = 0;
  for (long n; tune && (n = ov_read_float(&ogg, &samples, 4096, &section)) > 0;) {
    sound.left.insert(sound.left.end(), samples[0], samples[0] + n);
    sound.right.insert(sound.right.end(), samples[1], samples[1] + n);
  }
  ov_clear(&ogg);
  return tune ? std::optional(std::move(sound)) : std::nullopt;
}

// Works in place and needs a power of two as size. The first loop puts the values into
// bit-reversed order, j counting with its bits mirrored: for 8 values, i = 1, 2, 3 gives j = 4, 2,
// 6. Swapping only when i < j moves each pair once; a second swap would undo the first.
void transform(std::vector<std::complex<double>>& x) {  // a fast Fourier transform
  const size_t n = x.size();
  for (size_t i = 1, j = 0; i < n; ++i) {
    size_t bit = n >> 1;
    for (; j & bit; bit >>= 1) j ^= bit;
    j ^= bit;
    if (i < j) std::swap(x[i], x[j]);
  }
  // Joins neighbouring transforms of length half into one of twice that length, until a single one
  // is left. The result is not divided by n.
  for (size_t half = 1; half < n; half *= 2) {
    const std::complex<double> turn = std::polar(1., -M_PI / static_cast<double>(half));
    for (size_t start = 0; start < n; start += 2 * half) {
      std::complex<double> w = 1;
      for (size_t i = start; i < start + half; ++i, w *= turn) {
        const std::complex<double> odd = x[i + half] * w;
        // The upper value is written first, as it still needs the old x[i].
        x[i + half] = x[i] - odd, x[i] += odd;
      }
    }
  }
}

using Bands = std::array<double, kBands>;

std::vector<Bands> spectrum(const Stereo& sound) {  // in dB, 60 Hz to 14 kHz
  std::vector<Bands> all;
  std::vector<std::complex<double>> x(kFrame);
  // Frames overlap by half, and a rest shorter than a frame is left out.
  for (size_t at = 0; at + kFrame <= sound.left.size(); at += kFrame / 2) {
    for (size_t i = 0; i < kFrame; ++i)
      x[i] = (sound.left[at + i] + sound.right[at + i]) * (.5 - .5 * std::cos(2 * M_PI * double(i) / kFrame));
    transform(x);
    Bands power{};
    // Bands are equally wide in the logarithm of the pitch: at 44.1 kHz bin 46 is about 990 Hz and
    // falls into band 16. Starting above 0 keeps log(0) out.
    for (size_t i = 2; i < kFrame / 2; ++i) {
      const double hz = double(i) * kRate / kFrame, band = std::log(hz / 60) / std::log(14000. / 60) * kBands;
      if (band >= 0 && band < kBands) power[static_cast<size_t>(band)] += std::norm(x[i]);
    }
    // The addend keeps the logarithm finite; a band without any power reads -30 dB.
    for (double& p : power) p = 10 * std::log10(p + 1e-3);
    all.push_back(power);
  }
  return all;
}

// What an ear goes by: how strong the bands are and how much they change.
std::vector<double> timbre(const std::vector<Bands>& frames) {
  // The means come first in the result and the mean distances from them second, 64 numbers in all.
  // The changes need the finished means, hence two passes over the frames.
  std::vector<double> mean(kBands), change(kBands);
  for (const Bands& f : frames)
    for (size_t b = 0; b < kBands; ++b) mean[b] += f[b] / static_cast<double>(frames.size());
  for (const Bands& f : frames)
    for (size_t b = 0; b < kBands; ++b) change[b] += std::abs(f[b] - mean[b]) / static_cast<double>(frames.size());
  mean.insert(mean.end(), change.begin(), change.end());
  return mean;
}
struct Heard {
  std::string machine;
  bool main;  // else the same band at another moment
  Stereo sound;
  double loudness = 0;
  // Empty until listen fills it in; distance and spreadOf rely on equal lengths.
  std::vector<double> timbre{};
};

// In each part of the timbre, as a share of how much all tunes differ there.
double distance(const Heard& a, const Heard& b, const std::vector<double>& spread) {
  // A root mean square: two tunes that differ by exactly one spread in each number are 1 apart.
  double sum = 0;
  for (size_t i = 0; i < spread.size(); ++i) sum += std::pow((a.timbre[i] - b.timbre[i]) / spread[i], 2);
  return std::sqrt(sum / static_cast<double>(spread.size()));
}

// The standard deviation of each number over all tunes, side tunes included. There has to be at
// least one tune.
std::vector<double> spreadOf(const std::vector<Heard>& tunes) {
  std::vector<double> mean(tunes[0].timbre.size()), spread(mean.size());
  const double n = static_cast<double>(tunes.size());
  for (const Heard& t : tunes)
    for (size_t i = 0; i < mean.size(); ++i) mean[i] += t.timbre[i] / n;
  for (const Heard& t : tunes)
    for (size_t i = 0; i < mean.size(); ++i) spread[i] += std::pow(t.timbre[i] - mean[i], 2) / n;
  // Where all tunes agree the deviation is 0, and the addend keeps distance from dividing by it.
  for (double& s : spread) s = std::sqrt(s) + 1e-9;
  return spread;
}

void writeMedley(const std::vector<Heard>& tunes, const fs::path& file) {
  constexpr size_t kTunes = 10, kEach = 12 * kRate, kFade = kRate / 2;
  Stereo all;
  for (size_t n = 0; n < kTunes; ++n) {
    // Picks evenly over the list: of 71 tunes it takes 0, 7, 14 and so on to 63. With fewer than
    // ten some are taken more than once.
    const Stereo& tune = tunes[n * tunes.size() / kTunes].sound;
    // A tune shorter than 12 seconds starts over, by the remainder. The gain stays at 1 until the
    // last half second and then falls in a straight line.
    for (const auto& [from, to] : {std::pair(&tune.left, &all.left), std::pair(&tune.right, &all.right)})
      for (size_t i = 0; i < kEach; ++i)
        to->push_back((*from)[i % from->size()] * static_cast<float>(std::min(kFade, kEach - i)) / kFade);
  }
  std::ofstream(file, std::ios::binary) << ogg({&all.left, &all.right}, kRate, .4f);
}

void append(Stereo& all, const Stereo& more) {
  all.left.insert(all.left.end(), more.left.begin(), more.left.end());
  all.right.insert(all.right.end(), more.right.begin(), more.right.end());
}

// Each machine's tunes, the main one first; its phrases are put together again.
std::vector<Heard> readTunes(const fs::path& assets) {
  std::vector<fs::path> files;
  for (const fs::path& folder : {assets, assets.parent_path() / "archives"})  // those to download lie apart
    for (const auto& machine : fs::directory_iterator(folder))
      if (fs::exists(machine.path() / "model.json") && fs::exists(machine.path() / "sound"))
        for (const auto& f : fs::directory_iterator(machine.path() / "sound")) files.push_back(f.path());
  // Directory order is not fixed, so sorting is what puts the phrases of a tune in sequence and
  // makes the output repeatable.
  std::ranges::sort(files);
  std::vector<Heard> tunes;
  std::map<std::string, size_t> mains;
  for (const fs::path& file : files) {
    std::optional<Stereo> sound = file.extension() == ".ogg" ? decode(file) : std::nullopt;
    if (!sound) continue;
    const std::string machine = file.parent_path().parent_path().stem(), name = file.stem();
    const bool main = std::ranges::none_of(std::array{"free", "bonus", "respin", "wheel", "pick", "dice"},
                                           [&](const char* moment) { return name.find(moment) != name.npos; });
    // try_emplace notes the index that the tune is about to get, so the push_back below has to
    // follow at once. If the machine is known already, the sound is a further phrase of its main
    // tune. Side tunes are not noted and stay separate.
    if (main && !mains.try_emplace(machine, tunes.size()).second)
      append(tunes[mains[machine]].sound, *sound);
    else
      tunes.push_back({machine, main, std::move(*sound)});
  }
  return tunes;
}

}  // namespace

int listen(const fs::path& assets, const fs::path& medley) {
  std::vector<Heard> tunes = readTunes(assets);
  if (tunes.empty()) return std::fprintf(stderr, "no tunes in %s\n", assets.c_str()), 1;
  for (Heard& t : tunes) t.loudness = lufs(t.sound), t.timbre = timbre(spectrum(t.sound));
  const auto [quietest, loudest] = std::ranges::minmax_element(tunes, {}, &Heard::loudness);
  std::printf("%zu tunes, %.1f (%s) to %.1f LUFS (%s)\n", tunes.size(), quietest->loudness, quietest->machine.c_str(),
              loudest->loudness, loudest->machine.c_str());

  const std::vector<double> spread = spreadOf(tunes);
  std::vector<double> own;
  std::map<double, std::string> others;
  for (const Heard& a : tunes)
    for (const Heard& b : tunes) {
      // A machine has one main tune at most, so each pair within a machine is measured once, from
      // the main tune. Between machines only main tunes count, and comparing the names keeps a
      // pair from being entered twice.
      if (!a.main || &a == &b) continue;
      if (a.machine == b.machine) own.push_back(distance(a, b, spread));
      if (b.main && a.machine < b.machine) others[distance(a, b, spread)] = a.machine + " and " + b.machine;
    }
  std::ranges::sort(own);
  // The median, which a single odd tune hardly moves.
  const double near = own.empty() ? 0 : own[own.size() / 2];
  std::printf("two tunes of one machine are %.2f apart, two machines %.2f\n", near,
              std::next(others.begin(), static_cast<long>(others.size() / 2))->first);
  std::printf("the most alike: %s, %.2f\n", others.begin()->second.c_str(), others.begin()->first);
  // The map is sorted by distance, so this counts the pairs of machines that are closer than near.
  // Any such pair makes the return value 1.
  const auto alike = std::distance(others.begin(), others.lower_bound(near));
  std::printf("as alike as two tunes of one machine: %td pairs\n", alike);

  std::erase_if(tunes, [](const Heard& t) { return !t.main; });
  if (!medley.empty()) writeMedley(tunes, medley);
  return alike > 0;
}

}  // namespace art
