#pragma once

// Precompiled: what nearly every test includes.
#include <gtest/gtest.h>

#include "engine/app.h"
#include "engine/heavy.h"
#include "engine/stage.h"
#include "engine/widgets.h"
