// What one frame of a machine with five turning reels costs, without drawing.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "base/json.h"
#include "engine/app/stage.h"
#include "engine/io/files.h"
#include "slot/animated/lwf_slot_machine.h"
#include "slot/animated/spine_slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "tests/slot/core/small_machine.h"

using namespace engine;

namespace {

constexpr char kAnswer[] = R"({"rep":"spin","retcode":1,"coin":"99970","progressive":0,"userlevel":1,"userxp":0,
  "freespin":0,"freeindx":0,"respin":0,"symbols":[1,2,4,8,16,2,4,8,16,1,4,8,16,1,2],"pays":[]})";

struct Empty : App {
  bool launch() override { return stage().run(Scene::create()); }
};

// Null: the machine was refused.
template <class Machine>
SlotMachine* enter(const std::string& folder, TestRoom& room) {
  const SmallMachine small;
  small.write([&](const std::string& name, const std::string& data) {
    const std::filesystem::path file = folder + "/" + name;
    std::filesystem::create_directories(file.parent_path());
    files().write(file.string(), data);
  });
  files().addSearchPath(folder, true);
  SlotModel& model = *SlotModel::getInstance();
  model.setKind(8);
  jsonw::Document lines;
  jsonw::parse(lines, SmallMachine::kLines);
  if (!model.loadSlotModel(SmallMachine::kFolder) || !model.setJsonPayLine(&lines)) return nullptr;
  GameUser::getInstance()->setCoin(1'000'000);
  const auto machine = RefPtr<Machine>::adopt(new Machine);
  room.stage = stage().running();
  if (!machine->init("demo/MainLayer.csb", &room)) return nullptr;
  room.stage->add(machine.get());
  return machine.get();
}

template <class Machine>
int measure(const char* base) {
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "quillora_bench_spin";
  AppConfig config;
  config.writable = folder.string();
  config.seed = 1;
  Empty app;
  int result = 1;
  {
    TestRoom room;
    Headless h(app, config);
    if (const SlotMachine* machine = enter<Machine>((folder / "files").string(), room)) {
      constexpr int kSpins = 200;
      jsonw::Document answer;
      jsonw::parse(answer, kAnswer);
      int frames = 0;
      std::chrono::duration<double, std::milli> turning{}, whole{};
      for (int spin = 0; spin < kSpins; ++spin) {
        SlotModel::getInstance()->setJsonSpinData(&answer);
        while (SlotModel::getInstance()->hasMoreSpinData()) {
          const bool turns = machine->spinActive() && machine->spin().getState() == 10;
          const auto start = std::chrono::steady_clock::now();
          h.frames(1);
          const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
          whole += took;
          if (!turns) continue;
          turning += took;
          ++frames;
        }
      }
      std::printf("%s: frame of five turning reels: %.4f ms (bar 0.2), a whole spin: %.2f ms\n", base,
                  turning.count() / frames, whole.count() / kSpins);
      result = 0;
    }
    SlotModel::getInstance()->clear();
  }
  std::error_code ignored;
  std::filesystem::remove_all(folder, ignored);
  return result;
}

}  // namespace

int main() {
  return measure<PlainMachine>("classic") | measure<LWFSlotMachine>("movie") | measure<SpineSlotMachine>("skeleton");
}
