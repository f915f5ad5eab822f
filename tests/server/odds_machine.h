#pragma once

// Machines small enough to be worked out by hand, and those that the game ships with.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "server/odds/evaluator.h"

using MachinePtr = std::shared_ptr<const odds::MachineFile>;

inline MachinePtr machineOf(const std::string& model, const std::string& rules) {
  std::string folder = (std::filesystem::temp_directory_path() / "odds-XXXXXX").string();
  if (!mkdtemp(folder.data())) return nullptr;
  std::ofstream(folder + "/model.json") << model;
  std::ofstream(folder + "/rules.json") << rules;
  std::string why;
  MachinePtr machine = odds::MachineFile::load(8, folder + "/model.json", folder + "/rules.json", why);
  std::filesystem::remove_all(folder);
  EXPECT_TRUE(machine) << why;
  return machine;
}

// Five reels, three rows. A pays little, B more, W is wild, S scatters, C ends a run, "." pays nothing.
// `strips` are letters, one text for each reel; `more` goes into the server's file.
constexpr std::string_view kLetters = "ABWSC.";

inline std::string stripsOf(const std::vector<std::string>& strips) {
  std::string all;
  for (const std::string& strip : strips) {
    all += all.empty() ? "[" : ",[";
    for (const char c : strip) all += std::to_string(1 << kLetters.find(c)) + ',';
    all.back() = ']';
  }
  return "[" + all + "]";
}

inline MachinePtr letterMachine(const std::vector<std::string>& strips, const std::vector<std::string>& free,
                                const std::string& more = "") {
  return machineOf(R"({"reelCount":5,"rowCount":3,"freespin":{"notice":{"layer":"notice"}},
      "symbol":{"list":["A","B","W","S","C","."],"wild":[4],"scatter":[8],"bonus":[16]},
      "reel":{"reelArray":)" +
                       stripsOf(strips) + R"(,"freeArray":)" + stripsOf(free) + "}}",
                   R"({"lines":[[5,6,7,8,9],[0,1,2,3,4],[0,6,12,8,4]],"linebet":[10,100],
      "pay":{"1":[0,0,5,20,100],"2":[0,2,10,40,150],"4":[0,0,30,100,500]},
      "scatter":{"pay":[0,0,2,10],"free":[0,0,8]})" +
                       more + "}");
}

inline std::vector<int64_t> screen(std::string_view rows) {  // "AAA.. ..... ....."
  std::vector<int64_t> symbols;
  for (const char c : rows) {
    if (c != ' ') symbols.push_back(1 << kLetters.find(c));
  }
  return symbols;
}
