#pragma once

// Which keys a node of a scene file may have, and how their values are read.
#include <rapidjson/document.h>

#include <string>
#include <string_view>

#include "engine/scenefile/scene_data.h"

namespace engine {

// Where a value is written: the folder completes names, the numbers of a range replace "{i}" and "{j}".
struct WrittenIn {
  std::string folder;  // "" or ending in "/"
  int i = -1, j = -1;  // -1: no range
};

std::string fullName(const WrittenIn& w, std::string_view name);  // numbers, and "./" as the folder
std::string withNumbers(const WrittenIn& w, std::string_view text);

// Takes over all keys that describe the node itself. Those of other business (kids, use, step…) are passed over.
void readKeys(const rapidjson::Value& object, const WrittenIn& w, NodeData& n, const Fault& fault);

}  // namespace engine
