#pragma once

// The commands `--simulate`, `--table` and `--tune` of the server program. They read the machines' sources, so nothing
// needs to be built between two tries.
#include <string>
#include <vector>

#include "server/odds/machine_file.h"

namespace odds {

// A folder of machines/ that has an odds file.
struct MachineFolder {
  std::string name, path;
  int kind = 0;
  std::string title{}, feature{};

  std::string oddsFile() const { return path + "/odds.json"; }
  std::shared_ptr<const MachineFile> load(std::string& why) const;
};
std::vector<MachineFolder> machineFolders(const std::string& home);  // by kind

// `words`: the command, a kind, a folder or "all", perhaps the spins, then options. Gives the exit status.
int runSimulator(const std::string& home, const std::vector<std::string>& words);

}  // namespace odds
