#pragma once

// Precompiled: what nearly every screen includes.
#include "base/json.h"
#include "engine/anim/action.h"
#include "engine/app/stage.h"
#include "engine/heavy.h"
#include "engine/scenefile/scenefile.h"
#include "engine/widgets/views.h"
#include "model/game_user.h"
#include "ui/parent_scene.h"
#include "ui/popup_layer.h"
#include "ui/popups.h"
