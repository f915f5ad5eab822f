#pragma once

// Precompiled: what nearly every test includes.
#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/stage.h"
#include "engine/heavy.h"
#include "engine/widgets/widgets.h"
