// What is heard of every machine, the real client against the real server: each result that has a name, watched to its
// end and hurried.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "app/script/stage_view.h"
#include "engine/core/timers.h"
#include "engine/io/audio.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/room/slot_scene.h"
#include "tests/machines/real_game.h"

namespace {

// Listens in each frame and writes down what no player should hear.
class Listener {
 public:
  Listener() {
    listeners_.on("SoundManager::Played", [this](engine::Event& e) { begins(*e.data<std::string>()); });
    listeners_.on("slotSpinBtnStateChangeEvent", [this](engine::Event&) { begun_.clear(); });  // the player cut it off
    listeners_.on(StepEngine::kStateEvent, [this](engine::Event& e) {
      const SlotSpinData& spin = *e.data<SlotSpinData>();
      if (spin.getState() == Step::Result && spin.isFreeSpin() && !spin.getFreeSpinLastDisplay()) freeSpinStands(spin);
      if (spin.getState() != Step::Begin) return;
      lastBeforeSpin_ = last_;
      frame_ = 0;
    });
    timers_.every("listen", 0, [this](float) { listen(); });
  }

  std::set<std::string> take() { return std::exchange(faults_, {}); }

  void spinOver() {
    const MusicSpec& music = machine()->spec.music;
    for (const Sound& sound : engine::audio().heard())
      if (sound.loop && !isMusic(sound.id)) report(names_[sound.id] + " goes on after the spin");
    if (!music.ringsOut && musicName() == music.free && musicName() != music.main && musicName() != "")
      report("the tune of a series goes on after it");
  }

 private:
  using Sound = engine::Audio::Sound;
  static constexpr int kRingsOut = 2 * 60, kSilence = 90, kPress = 12;  // frames

  static SlotMachine* machine() {
    const SlotScene* room = play::running<SlotScene>();
    return room ? room->getSlotMachine() : nullptr;
  }
  static std::string musicName() { return machine() ? machine()->sound.musicName() : ""; }
  static std::string fileOf(int id) {
    const auto all = engine::audio().heard();
    const auto sound = std::ranges::find(all, id, &Sound::id);
    return sound == all.end() ? "" : sound->file;
  }
  bool isMusic(int id) const { return names_.at(id) == musicName(); }
  static bool isTune(const Sound& sound) {  // common effects can be as long as a short tune
    return sound.seconds > 5 && (!sound.file.starts_with("common/") || sound.file.find("/music_") != sound.file.npos);
  }

  void begins(const std::string& keyOrFile) {
    for (const Sound& sound : engine::audio().heard()) last_ = std::max(last_, sound.id);
    const std::string name = names_[last_] = std::filesystem::path(keyOrFile).stem();
    const std::string file = fileOf(last_);
    if (name == "spin_button") button_ = file, sincePress_ = 0;
    if (name != "spin_button" && sincePress_ < kPress && file == button_) report(name + " repeats the button's sound");
    if (!isMusic(last_)) begun_.insert(last_);  // music may give way at once
  }

  void listen() {
    const std::vector<Sound> heard = engine::audio().heard();
    std::string tune;
    for (const Sound& sound : heard) {
      begun_.erase(sound.id);
      if (isTune(sound) && !tune.empty()) report(tune + " and " + names_[sound.id] + " play at once");
      if (isTune(sound)) tune = names_[sound.id];
      if (frame_ == kRingsOut && sound.id <= lastBeforeSpin_ && !isMusic(sound.id))
        report(names_[sound.id] + " rings on in the next spin");
    }
    for (const int id : std::exchange(begun_, {})) report(names_[id] + " is cut off as it begins");
    ++frame_, ++sincePress_;
    silent_ = machine() && machine()->winCount.running() && heard.empty() ? silent_ + 1 : 0;
    if (silent_ > kSilence) report("a win is counted in silence");
  }

  // Whatever a free spin has won, the next one has music again.
  void freeSpinStands(const SlotSpinData& spin) {
    if (spin.getFreeIndex() == 1) seriesHasMusic_ = !musicName().empty();
    if (seriesHasMusic_ && musicName().empty()) report("the tune of the series has not come back");
  }

  void report(const std::string& fault) {
    const SlotSpinData* spin = machine() ? machine()->currentSpin() : nullptr;
    faults_.insert(fault + " (state " + std::to_string(spin ? spin->getState() : -1) + ")");
  }

  engine::Listeners listeners_;
  engine::Timers timers_;
  std::map<int, std::string> names_;  // by id
  std::set<int> begun_;               // since the last frame
  std::set<std::string> faults_;
  int last_ = -1, lastBeforeSpin_ = -1;  // ids
  std::string button_;                   // the file that the last press of the spin button played
  int sincePress_ = kPress;              // frames
  bool seriesHasMusic_ = false;
  int frame_ = 0, silent_ = 0;  // since the spin began; without any sound while a win is counted
};

class EverySound : public RealGame {};

TEST_P(EverySound, EndsWithWhatItBelongsTo) {
  Listener listener;
  ASSERT_EQ(player_.run({"enter", kind_}), "");
  if (std::ranges::count(results_, "freespin")) {
    if (std::ranges::count(results_, "jackpot")) results_.push_back("freespin:3 jackpot@1 lose@2 lose@3");
    results_.push_back("freespin:2 bigwin@1 bigwin@2");
  }
  player_.idle(2);  // the room greets the player
  listener.take();
  const auto hear = [&](const std::string& result) {
    listener.spinOver();
    for (const std::string& fault : listener.take()) ADD_FAILURE() << result << ": " << fault;
  };
  for (const std::string& result : results_) {
    ASSERT_EQ(player_.run({"spin", result}), "") << result;
    hear(result);
    ASSERT_EQ(player_.run({"server", "next", result}), "") << result;
    ASSERT_EQ(player_.run({"tap", "spinBtn"}), "") << result;
    player_.idle(0.3);
    ASSERT_EQ(player_.run({"hurry"}), "") << result;
    hear(result + ", hurried");
  }
}

INSTANTIATE_TEST_SUITE_P(Machines, EverySound, ::testing::ValuesIn(openMachines()),
                         [](const auto& info) { return info.param; });

}  // namespace
