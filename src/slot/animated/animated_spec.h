#pragma once

// What the three animated bases do where a theme's record says nothing.
#include "slot/core/machine/machine_spec.h"

MachineSpec sequencedMachine(MachineSpec spec);
MachineSpec movieMachine(MachineSpec spec);
MachineSpec skeletonMachine(MachineSpec spec);
PopupSpec completePopup();  // of a skeleton machine's series that won nothing
