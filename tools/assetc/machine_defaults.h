#pragma once

// The recipes that are made once for each machine, in its colours.
#include "assetc/records.h"

namespace art {

inline constexpr char kMachineDefaults[] = "slot/per_";  // how the names of their records begin

// Each machine gets the defaults that it does not replace, and its colours are put into all its recipes.
void completeMachines(std::vector<Job>& jobs, std::vector<std::string>& faults);

}  // namespace art
