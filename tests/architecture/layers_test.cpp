// Keeps the architecture in order: a file includes its own folder and lower layers only.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <sstream>
#include <string>

#include "tests/paths.h"

namespace {

namespace fs = std::filesystem;

using Layers = std::map<std::string, int>;

// "engine ui lobby,store": 1, 2, 3 and 3.
Layers layersFrom(const std::string& list) {
  Layers layers;
  std::istringstream all(list);
  std::string layer, folder;
  for (int number = 1; all >> layer; ++number) {
    std::istringstream folders(layer);
    while (std::getline(folders, folder, ',')) layers[folder] = number;
  }
  return layers;
}
const Layers kLayers = layersFrom(LAYERS);  // as the build links them

// "slot/core/features/x.h" -> "slot/core". Empty: no layer.
std::string layerOf(const std::string& path) {
  const size_t first = path.find('/');
  if (first == std::string::npos) return {};
  std::string room = path.substr(0, first);
  if (room == "slot") room = path.substr(0, path.find('/', first + 1));
  return kLayers.contains(room) ? room : std::string();
}

TEST(Architecture, IncludesLeadDownward) {
  const fs::path source = fs::path(sourceDir()) / "src";
  const std::string include = "#include \"";
  int read = 0;
  for (const auto& entry : fs::recursive_directory_iterator(source)) {
    if (!entry.is_regular_file()) continue;
    const std::string file = fs::relative(entry.path(), source).generic_string();
    const std::string room = layerOf(file);
    ASSERT_FALSE(room.empty()) << file << " belongs to no layer";
    ++read;
    std::ifstream in(entry.path());
    for (std::string line; std::getline(in, line);) {
      if (line.compare(0, include.size(), include) != 0) continue;
      const std::string target = line.substr(include.size(), line.rfind('"') - include.size());
      const std::string other = layerOf(target);
      EXPECT_FALSE(other.empty()) << file << " includes " << target << ": write the path from src/";
      if (other.empty()) continue;
      EXPECT_TRUE(other == room || kLayers.at(other) < kLayers.at(room)) << file << " must not know " << target;
    }
  }
  EXPECT_GT(read, 0);
}

// A machine knows its own folder and what lies below the screens; its server.cpp the server instead, its tests also
// tests/.
TEST(Architecture, MachinesKeepToThemselves) {
  const std::string include = "#include \"";
  int read = 0;
  for (const auto& entry : fs::recursive_directory_iterator(fs::path(sourceDir()) / "machines")) {
    if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
    const std::string file = fs::relative(entry.path(), sourceDir()).generic_string();
    const std::string own = file.substr(0, file.find('/', file.find('/') + 1) + 1);
    const bool server = file.ends_with("/server.cpp"), test = file.ends_with("_test.cpp");
    const int highest = kLayers.at(test ? "app" : server ? "net" : "slot/animated");
    ++read;
    std::ifstream in(entry.path());
    for (std::string line; std::getline(in, line);) {
      if (!line.starts_with(include)) continue;
      const std::string target = line.substr(include.size(), line.find('"', include.size()) - include.size());
      const std::string layer = layerOf(target);
      EXPECT_TRUE(target.starts_with(own) || (!layer.empty() && kLayers.at(layer) <= highest) ||
                  ((server || test) && target.starts_with("server/")) || (test && target.starts_with("tests/")))
          << file << " must not know " << target;
    }
  }
  EXPECT_GT(read, 0);
}

TEST(Architecture, TheGuideNamesTheLayersAsTheyAre) {
  Layers told;
  std::ifstream guide(fs::path(sourceDir()) / "docs/architecture.md");
  const std::regex row(R"(\| (\d+) \|([^|]+)\|.*)"), name("`([^`]+)`");
  std::smatch cells;
  for (std::string line; std::getline(guide, line);) {
    if (!std::regex_match(line, cells, row)) continue;
    const std::string names = cells[2];
    for (std::sregex_iterator i(names.begin(), names.end(), name), end; i != end; ++i) {
      told[(*i)[1]] = std::stoi(cells[1]);
    }
  }
  EXPECT_EQ(kLayers, told);
}

}  // namespace
