#pragma once

#include "assetc/records.h"

namespace art {

// The sounds that a machine's list brings along become jobs of their own: a changed line makes no other sound anew.
void splitSoundLists(std::vector<Job>& jobs, std::vector<std::string>& faults);

}  // namespace art
