#include "assetc/manifest.h"

#include <sstream>

#include "assetc/build.h"

namespace art {

namespace fs = std::filesystem;

Manifest readManifest(const fs::path& file) {
  Manifest all;
  std::istringstream text(readFile(file));
  for (std::string line; std::getline(text, line);) {
    std::istringstream words(line);
    std::string name, one;
    std::getline(words, name, '\t');
    Made& m = all[name];
    std::getline(words, m.digest, '\t');
    while (std::getline(words, one, '\t')) m.files.push_back(one);
  }
  return all;
}

bool writeManifest(const fs::path& file, const Manifest& all) {
  std::string text;
  for (const auto& [name, m] : all) {
    text += name + '\t' + m.digest;
    for (const auto& f : m.files) text += '\t' + f;
    text += '\n';
  }
  return writeWhole(file, text);
}

}  // namespace art
