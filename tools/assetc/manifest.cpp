/*
 * Keeps a table on disk as lines of text, with a name, its digest and its files parted by tabs.
 * writeManifest puts down the whole table, noteBegun adds a line at the end, and readManifest
 * folds lines of the same name into one entry.
 */
#include "assetc/manifest.h"

#include <fstream>
#include <sstream>

#include "assetc/build.h"

namespace art {

namespace fs = std::filesystem;

namespace {

std::string lineOf(const std::string& name, const Made& m) {
  std::string line = name + '\t' + m.digest;
  for (const auto& f : m.files) line += '\t' + f;
  return line + '\n';
}

}  // namespace

Manifest readManifest(const fs::path& file) {
  Manifest all;
  std::istringstream text(readFile(file));
  for (std::string line; std::getline(text, line);) {
    std::istringstream words(line);
    std::string name, one;
    std::getline(words, name, '\t');
    Made& m = all[name];
    // A line from noteBegun empties the digest of an earlier one, while the files of both lines
    // add up.
    std::getline(words, m.digest, '\t');
    while (std::getline(words, one, '\t')) m.files.push_back(one);
  }
  return all;
}

bool writeManifest(const fs::path& file, const Manifest& all) {
  std::string text;
  for (const auto& [name, m] : all) text += lineOf(name, m);
  return writeWhole(file, text);
}

void noteBegun(const fs::path& file, const std::string& name, const std::vector<std::string>& files) {
  std::ofstream(file, std::ios::app) << lineOf(name, {"", files});
}

}  // namespace art
