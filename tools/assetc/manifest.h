#pragma once

// What lay in the output after the last run: for each name the digest of its recipe and its files.
#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace art {

struct Made {
  std::string digest;
  std::vector<std::string> files;
};
using Manifest = std::map<std::string, Made>;

Manifest readManifest(const std::filesystem::path& file);
bool writeManifest(const std::filesystem::path& file, const Manifest& all);
// Before its files are written: after a run that was stopped, the next one makes them anew or removes them.
void noteBegun(const std::filesystem::path& file, const std::string& name, const std::vector<std::string>& files);

}  // namespace art
