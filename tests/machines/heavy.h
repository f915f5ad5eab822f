#pragma once

// Precompiled: what the machines' tests include.
#include "slot/core/heavy.h"
#include "tests/heavy.h"
#include "tests/machines/machine_test.h"
