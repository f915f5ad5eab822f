#pragma once

// Results that can be asked for by name in every machine.
#include <string>
#include <vector>

#include "server/odds/machine_file.h"

namespace odds {

std::vector<std::string> generalScripts(const MachineFile& machine);

}  // namespace odds
