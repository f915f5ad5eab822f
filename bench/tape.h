#pragma once

// Writes down what the loudspeakers would play. Without a device the mixer is silent, so the tape mixes by itself what
// the game asks for, and keeps what is above full scale.
#include <SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "assetc/loudness.h"
#include "engine/core/log.h"
#include "engine/core/timers.h"
#include "engine/io/audio.h"
#include "engine/io/files.h"

class Tape {
 public:
  Tape() {
    timers_.every("tape", 0, [this](float) { frame(); });
  }

  art::Stereo cut() {  // since the last cut
    silent_ = 0;
    return std::exchange(tape_, {});
  }
  void forgetSilence() { silent_ = 0; }
  double seconds() const { return frames_ / 60.; }
  double silence() const { return silent_ / 60.; }               // seconds until now
  std::string takeNames() { return std::exchange(names_, {}); }  // of what has begun, each with its second
  void note(const std::string& text) { names_ += " " + text; }

 private:
  static constexpr int kFrame = art::kRate / 60, kFade = art::kRate * 3 / 20;  // samples

  struct Voice {
    const std::vector<Sint16>& samples;  // left and right in turn
    bool loop;
    size_t at = 0;
    double volume = 1;
    int left = kFade;  // of a sound that is cut off
  };

  const std::vector<Sint16>& samplesOf(const std::string& file) {
    const auto [known, isNew] = files_.try_emplace(file);
    Mix_Chunk* chunk = isNew ? Mix_LoadWAV(engine::files().find(file).c_str()) : nullptr;
    if (chunk) {
      const auto* first = reinterpret_cast<const Sint16*>(chunk->abuf);
      known->second.assign(first, first + chunk->alen / sizeof *first);
      Mix_FreeChunk(chunk);
    }
    return known->second;
  }

  void frame() {
    ++frames_;
    for (const engine::Audio::Sound& sound : engine::audio().heard())
      if (voices_.try_emplace(sound.id, Voice{.samples = samplesOf(sound.file), .loop = sound.loop}).second)
        note(engine::strf("%.1f:", seconds()) + std::filesystem::path(sound.file).stem().string() +
             (sound.loop ? "*" : ""));
    tape_.left.resize(tape_.left.size() + kFrame), tape_.right.resize(tape_.left.size());
    for (auto v = voices_.begin(); v != voices_.end();) v = add(v->first, v->second) ? std::next(v) : voices_.erase(v);
    constexpr float kAudible = .001f;
    const auto heard = [](float v) { return std::abs(v) > kAudible; };
    silent_ = std::any_of(tape_.left.end() - kFrame, tape_.left.end(), heard) ? 0 : silent_ + 1;
  }

  bool add(int id, Voice& v) {  // false: it is over
    const double volume = engine::audio().volume(id);
    const bool stopped = volume == 0, paused = !stopped && !engine::audio().playing(id);
    if (paused) return true;
    if (!stopped) v.volume = volume;
    const size_t start = tape_.left.size() - kFrame;
    for (int i = 0; i < kFrame; ++i, v.at += 2) {
      if (v.at >= v.samples.size() && v.loop) v.at = 0;
      if (v.at >= v.samples.size() || (stopped && --v.left <= 0)) return false;
      const double gain = v.volume * v.left / kFade / 32768;
      tape_.left[start + i] += static_cast<float>(gain * v.samples[v.at]);
      tape_.right[start + i] += static_cast<float>(gain * v.samples[v.at + 1]);
    }
    return true;
  }

  engine::Timers timers_;
  std::map<std::string, std::vector<Sint16>> files_;
  std::map<int, Voice> voices_;  // by id
  art::Stereo tape_;
  std::string names_;
  int silent_ = 0, frames_ = 0;
};
