#pragma once

// One run of the compiler: copies, makes what changed, clears away what nobody names any more.
#include <rapidjson/document.h>

#include <filesystem>
#include <string>
#include <vector>

namespace art {

struct Order {
  std::filesystem::path source, out;
  std::string only{};  // make only names that begin so, and leave all else alone
};
int build(const Order& order);  // the program's exit code

// The assets' own files, for recipes that depend on them.
std::string readFile(const std::filesystem::path& p);  // "" when missing
const std::filesystem::path& sourceRoot();

struct CatalogueEntry {  // how the lobby knows a machine
  std::string path, image, background;
  bool permanent = true;
  double release = 0;
};
const CatalogueEntry* catalogueEntry(const std::string& path);  // null: not in the catalogue

}  // namespace art
