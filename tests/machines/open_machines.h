#pragma once

// The machines that can be played: every folder of machines/ that has its odds.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "base/json.h"
#include "tests/paths.h"

inline std::vector<std::string> openMachines() {
  std::vector<std::string> folders;
  for (const auto& entry : std::filesystem::directory_iterator(sourceDir() + "/machines")) {
    if (std::filesystem::exists(entry.path() / "odds.json")) folders.push_back(entry.path().filename());
  }
  std::sort(folders.begin(), folders.end());
  return folders;
}

inline int kindOfMachine(const std::string& folder) {
  std::stringstream file;
  file << std::ifstream(sourceDir() + "/machines/" + folder + "/machine.json").rdbuf();
  jsonw::Document record;
  jsonw::parse(record, file.str());
  return jsonw::GetInt(record, "kind");
}
