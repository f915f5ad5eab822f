#pragma once

// A scene file after reading: fragments used, ranges spread, names completed. Building nodes from it parses nothing.
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/anim/tracks.h"
#include "engine/core/types.h"

namespace engine {

enum class Kind { Node, Sprite, Image, Panel, Button, Text, Digits, Bar, Check, Field, Scroll, List, Pages, Particle };

struct Rim {  // round glyphs
  int width = 0;
  Color color{};
};

struct NodeData {
  std::string name;
  Kind kind = Kind::Node;

  // every node
  Vec2 at, scale{1, 1};
  std::optional<Vec2> anchor{};
  std::optional<Size> size{};
  float rot = 0;
  int z = 0, tag = -1, alpha = 255;
  bool flip = false, hide = false, off = false, dim = false;
  std::optional<Color> tint{};
  std::optional<bool> touch{};
  std::string data;

  // some kinds
  std::vector<std::string> pictures;  // in the order of the kind's value; of particles their file
  std::string text;                   // of labels, the hint of a field, the title of a button
  std::string font;
  std::optional<float> px{};
  std::optional<Color> ink{};
  std::optional<Rim> outline{};
  Size box{}, area{};  // of panels and views; of wrapped text
  std::optional<Size> inner{};
  Color fill{0, 0, 0, 0};
  float percent = 100, room = 0;
  int align = 0, max = 0;
  bool clip = false, selected = false, vertical = false, idle = false;

  std::vector<NodeData> kids;  // in order of adding

  const NodeData* kid(std::string_view kidName) const {
    for (const NodeData& k : kids) {
      if (k.name == kidName) return &k;
    }
    return nullptr;
  }
};

struct SceneData {
  std::string file;
  std::vector<std::string> sheets;  // without ending, in order
  NodeData root;
  std::shared_ptr<const TimelineData> timeline;  // never null
  mutable std::set<std::string> missing;         // pictures already complained about
};

// "a/B.csb", "a/B" and "a/B.json" are one file.
std::string sceneName(std::string_view file);  // without ending

// Null when the file is missing, unreadable or of another version; every lesser fault is logged and passed over.
std::shared_ptr<const SceneData> readScene(std::string_view file);

// A new tree; its sheets must have been added.
class Node;
Node* buildScene(const SceneData& scene);

}  // namespace engine
