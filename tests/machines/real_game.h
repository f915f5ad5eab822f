#pragma once

// The whole game with its real server, for a test that every machine passes. `results_`: what the server can be asked
// for by name.
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "app/script/player.h"
#include "tests/engine/headless_fixture.h"
#include "tests/machines/open_machines.h"

class RealGame : public ::testing::TestWithParam<std::string> {
 protected:
  void SetUp() override {
    ASSERT_EQ(game_.fault(), "");
    jsonw::Document known;
    ASSERT_EQ(player_.control("results", {{"kind", kind_}}, &known), "");
    for (const auto& name : known["names"].GetArray()) results_.push_back(name.GetString());
  }

  const std::string kind_ = std::to_string(kindOfMachine(GetParam()));
  const engine::TestFolder logs_;
  play::PrivateGame game_{11, false, logs_.path()};
  play::Player player_{game_, logs_.path()};
  std::vector<std::string> results_;
};
