#pragma once

// Packs a machine for download.
#include <filesystem>
#include <map>
#include <string>

namespace art {

// A ZIP archive of names and bytes, whole or not at all; pictures and sounds are stored as they are, the rest is
// deflated.
bool writeZip(const std::filesystem::path& archive, const std::map<std::string, std::string>& files);

}  // namespace art
