#pragma once

// One scene file read once and built many times.
#include <string>

#include "engine/scenefile/scenefile.h"

namespace DesignerLoaderUtil {
using Data = engine::RefPtr<engine::SceneFile>;

bool loadData(const std::string& file, Data& out);  // false: missing or of another version; its sheets are loaded
engine::Node* createNode(const Data& data);         // a new tree; null without data
}  // namespace DesignerLoaderUtil
