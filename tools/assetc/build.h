#pragma once

// One run of the compiler: copies, makes what changed, clears away what nobody names any more.
#include <rapidjson/document.h>

#include <filesystem>
#include <string>
#include <vector>

namespace art {

struct Order {
  std::filesystem::path source, out;  // the folder machines/ lies beside the source
  std::string only{};                 // make only names that begin so, and leave all else alone
};
int build(const Order& order);  // the program's exit code

// The assets' own files, for recipes that depend on them.
inline constexpr char kPrizesFile[] = "data/prizes.json";
std::string readFile(const std::filesystem::path& p);  // "" when missing
bool writeWhole(const std::filesystem::path& to, const std::string& bytes);
std::filesystem::path sourceOf(const std::string& name);  // "plum/x.json" lies in machines/plum/assets/
std::filesystem::path oddsFile(const std::string& machine);

}  // namespace art
