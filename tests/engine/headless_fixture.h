#pragma once

// A game of one empty scene, turned by hand. Each test has a folder of its own that is gone afterwards; files put
// there are found before the shipped ones.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <string_view>

#include "engine/app/app.h"
#include "engine/app/stage.h"
#include "engine/io/files.h"
#include "engine/nodes/node.h"
#include "tests/paths.h"

namespace engine {

class TestFolder {
 public:
  TestFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "engine_test_XXXXXX").string();
    if (mkdtemp(name.data())) path_ = name + "/";
  }
  ~TestFolder() {
    std::error_code ignored;
    if (!path_.empty()) std::filesystem::remove_all(path_, ignored);
  }
  TestFolder(const TestFolder&) = delete;
  TestFolder& operator=(const TestFolder&) = delete;
  const std::string& path() const { return path_; }  // ends in "/"

 private:
  std::string path_;
};

struct EmptySceneApp : App {
  bool launch() override { return stage().run(Scene::create()); }
};

class HeadlessTest : public ::testing::Test {
 protected:
  HeadlessTest() { files().addSearchPath(folder.path() + "files", true); }

  static AppConfig config(const std::string& writable) {
    AppConfig c;
    c.assets = assetsDir();
    c.writable = writable;
    c.seed = 1;
    return c;
  }
  // A file that the engine finds by this name.
  void put(std::string_view name, std::string_view data) {
    const std::filesystem::path file = folder.path() + "files/" + std::string(name);
    std::filesystem::create_directories(file.parent_path());
    ASSERT_TRUE(files().write(file.string(), data));
  }
  static Scene* scene() { return stage().running(); }
  // A new node on stage.
  template <class T = Node>
  static T* add(T* n) {
    if (n) scene()->add(n);
    return n;
  }

  TestFolder folder;
  EmptySceneApp app;
  Headless h{app, config(folder.path() + "player")};
};

}  // namespace engine
