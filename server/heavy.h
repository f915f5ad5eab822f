#pragma once

// Precompiled: what the pages and the mechanics include.
#include "engine/heavy.h"
#include "server/core.h"
#include "server/odds/mechanic.h"
