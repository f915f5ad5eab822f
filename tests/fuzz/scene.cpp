// Scene files with any mistake: they are read to an end, and there is always a timeline.
#include <cstdlib>

#include "engine/io/files.h"
#include "engine/scenefile/scene_data.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const std::string folder = [] {
    char name[] = "/tmp/fuzz_scene.XXXXXX";
    const std::string made = mkdtemp(name);
    engine::files().reset(made, made);
    return made + "/";
  }();
  engine::files().write(folder + "x.json", std::string(reinterpret_cast<const char*>(data), size));
  const auto scene = engine::readScene("x");
  if (scene && !scene->timeline) std::abort();
  return 0;
}
