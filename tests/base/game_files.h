#pragma once

// A game's folders without the game: assets and the player's folder under a temporary one, the committed settings file,
// and a clock that stands still until it is moved.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>

#include "base/config.h"
#include "engine/app/loop.h"
#include "engine/io/files.h"
#include "engine/io/store.h"
#include "tests/paths.h"

struct StillClock : engine::Clock {
  int64_t now = 1'700'000'000'000;
  int64_t ms() const override { return now; }
};

class GameFiles : public testing::Test {
 protected:
  GameFiles() {
    char name[] = "/tmp/base_test.XXXXXX";
    folder = mkdtemp(name);
    std::filesystem::create_directories(folder + "/player");
    engine::files().reset(folder + "/assets", folder + "/player/");
    engine::store().open(folder + "/player/settings.json");
    engine::setClock(clock);
    loadConfig(sourceDir() + "/config/loopback.json");
  }
  ~GameFiles() override {
    engine::setClock(nullptr);
    std::filesystem::permissions(folder + "/player", std::filesystem::perms::owner_all);
    std::filesystem::remove_all(folder);
  }
  void put(const std::string& name, const std::string& text) {  // among the assets
    const std::filesystem::path path = folder + "/assets/" + name;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << text;
  }

  std::string folder;
  std::shared_ptr<StillClock> clock = std::make_shared<StillClock>();
};
