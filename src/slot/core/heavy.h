#pragma once

// Precompiled: what nearly every machine and most of the core include.
#include "engine/heavy.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/reels/batch_reel.h"
#include "slot/core/reels/reel_view.h"
