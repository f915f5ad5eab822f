// What is heard of every machine, the real client against the real server: each result that has a name, watched to its
// end and hurried.
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <set>

#include "app/script/player.h"
#include "app/script/stage_view.h"
#include "engine/core/timers.h"
#include "engine/io/audio.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/room/slot_scene.h"
#include "tests/engine/headless_fixture.h"
#include "tests/machines/open_machines.h"

namespace {

// Listens in each frame and writes down what no player should hear.
class Listener {
 public:
  Listener() {
    listeners_.on("SoundManager::Played", [this](engine::Event& e) {
      int newest = -1;
      for (const Sound& sound : engine::audio().heard()) newest = std::max(newest, sound.id);
      const std::string name = std::filesystem::path(*e.data<std::string>()).stem();
      names_[newest] = name;
      last_ = newest;
      if (!machine() || machine()->sound.musicName() != name) begun_[newest] = name;  // music may give way at once
    });
    listeners_.on(StepEngine::kStateEvent, [this](engine::Event& e) {
      if (e.data<SlotSpinData>()->getState() != 0) return;
      lastOfOld_ = last_;
      frame_ = 0;
    });
    listeners_.on("slotSpinBtnStateChangeEvent", [this](engine::Event&) { begun_.clear(); });  // the player cuts it off
    timers_.every("listen", 0, [this](float) { listen(); });
  }

  std::set<std::string> take() { return std::exchange(faults_, {}); }
  void spinOver() {
    for (const Sound& sound : engine::audio().heard())
      if (sound.loop && names_[sound.id] != machine()->sound.musicName())
        report(names_[sound.id] + " goes on after the spin");
  }

 private:
  using Sound = engine::Audio::Sound;

  static SlotMachine* machine() {
    SlotScene* room = play::running<SlotScene>();
    return room ? room->getSlotMachine() : nullptr;
  }
  static bool isTune(const Sound& sound) {  // the longest of the common effects last 7 s
    return sound.seconds > 5 && (!sound.file.starts_with("common/") || sound.file.find("/music_") != sound.file.npos);
  }

  void listen() {
    std::set<int> ids;
    std::vector<std::string> tunes;
    for (const Sound& sound : engine::audio().heard()) {
      ids.insert(sound.id);
      if (isTune(sound)) tunes.push_back(names_[sound.id] + (sound.loop ? "" : "(once)"));
    }
    std::sort(tunes.begin(), tunes.end());
    if (tunes.size() > 1) report(tunes[0] + " and " + tunes[1] + " play at once");
    for (const auto& [id, name] : std::exchange(begun_, {}))
      if (!ids.contains(id)) report(name + " is cut off as it begins");
    if (++frame_ == 60)
      for (const Sound& sound : engine::audio().heard())
        if (sound.id <= lastOfOld_ && names_[sound.id] != machine()->sound.musicName())
          report(names_[sound.id] + " rings on in the next spin");
    silent_ = machine() && machine()->winCount.running() && ids.empty() ? silent_ + 1 : 0;
    if (silent_ > 90) report("a win is counted in silence");
  }
  void report(const std::string& fault) {
    const SlotSpinData* spin = machine() ? machine()->currentSpin() : nullptr;
    const std::string when = !spin                            ? ""
                             : spin->getFreeSpinLastDisplay() ? ", closing"
                             : spin->isFreeSpin()             ? ", free spin"
                                                              : "";
    faults_.insert(fault + " (state " + std::to_string(spin ? spin->getState() : -1) + when + ")");
  }

  engine::Listeners listeners_;
  engine::Timers timers_;
  std::map<int, std::string> begun_, names_;  // by id
  std::set<std::string> faults_;
  int silent_ = 0, frame_ = 0, last_ = -1, lastOfOld_ = -1;
};

class EverySound : public ::testing::TestWithParam<std::string> {
 protected:
  const std::string kind_ = std::to_string(kindOfMachine(GetParam()));
  const engine::TestFolder logs_;
  play::PrivateGame game_{11, false, logs_.path()};
  play::Player player_{game_, logs_.path()};
};

TEST_P(EverySound, EndsWithWhatItBelongsTo) {
  ASSERT_EQ(game_.fault(), "");
  Listener listener;
  ASSERT_EQ(player_.run({"enter", kind_}), "");
  jsonw::Document known;
  ASSERT_EQ(player_.control("results", {{"kind", kind_}}, &known), "");
  listener.take();
  for (const auto& name : known["names"].GetArray()) {
    const std::string result = name.GetString();
    ASSERT_EQ(player_.run({"spin", result}), "") << result;
    listener.spinOver();
    for (const std::string& fault : listener.take()) ADD_FAILURE() << result << ": " << fault;
    ASSERT_EQ(player_.run({"server", "next", result}), "") << result;
    ASSERT_EQ(player_.run({"tap", "spinBtn"}), "") << result;
    player_.idle(0.3);
    ASSERT_EQ(player_.run({"hurry"}), "") << result;
    listener.spinOver();
    for (const std::string& fault : listener.take()) ADD_FAILURE() << result << ", hurried: " << fault;
  }
}

INSTANTIATE_TEST_SUITE_P(Machines, EverySound, ::testing::ValuesIn(openMachines()),
                         [](const auto& info) { return info.param; });

}  // namespace
