#pragma once

// Packs the machines that players download.
#include <filesystem>
#include <set>
#include <string>
#include <vector>

namespace art {

// Each of them lies in `folder` as a folder of its own. Those that have `changed`, or are not packed yet, become a ZIP
// archive beside it, and archives that no machine has any more go. Gives how many were packed.
int packMachines(const std::filesystem::path& folder, const std::set<std::string>& changed,
                 std::vector<std::string>& faults);

}  // namespace art
