// Every scene file that ships with the game: built once without a complaint.
#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "engine/scenefile/scenefile.h"
#include "tests/paths.h"

namespace engine {
namespace {

class ShippedTest : public HeadlessTest {
 protected:
  ShippedTest() {
    watchLog([](void* who, const std::string& line) { *static_cast<std::string*>(who) += line + "\n"; }, &log);
  }
  ~ShippedTest() override { watchLog(nullptr, nullptr); }
  std::string log;
};

bool isScene(const rapidjson::Document& d) {  // the other JSON files hold data
  for (const char* key : {"kids", "parts", "use", "timeline"}) {
    if (d.HasMember(key)) return true;
  }
  return false;
}

TEST_F(ShippedTest, EverySceneBuildsWithoutAComplaint) {
  namespace fs = std::filesystem;
  const fs::path assets = assetsDir();
  ASSERT_TRUE(fs::exists(assets / "common")) << "build the target \"assets\" first";
  int scenes = 0;
  for (const auto& entry : fs::recursive_directory_iterator(assets)) {
    const std::string name = fs::relative(entry.path(), assets).string();
    if (entry.path().extension() != ".json" || !isScene(files().dict(name))) continue;
    log.clear();
    EXPECT_NE(loadScene(name), nullptr) << name;
    EXPECT_EQ(log, "") << name;
    ++scenes;
    h.frames(1);  // lets go of the tree
  }
  EXPECT_GT(scenes, 20);
}

}  // namespace
}  // namespace engine
