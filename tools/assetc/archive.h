#pragma once

// Packs the machines that players download.
#include <filesystem>
#include <string>
#include <vector>

namespace art {

// Each of them lies in `folder` as a folder of its own. Those whose release is not packed yet become a ZIP archive
// beside it, and archives of other releases go. Gives how many were packed.
int packMachines(const std::filesystem::path& folder, std::vector<std::string>& faults);

}  // namespace art
