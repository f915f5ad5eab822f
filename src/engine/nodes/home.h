#pragma once

// Where a node rests. Timelines add to it, so that one effect fits nodes in different places and leaves no trace.
#include <memory>

#include "engine/nodes/node.h"

namespace engine {

struct SceneData;

struct Home {
  Vec2 at, scale{1, 1};
  float rot = 0;
  // What a timeline wrote last. A node that code has placed and that stands elsewhere now has been moved for good.
  Vec2 lastAt, lastScale{1, 1};
  float lastRot = 0;
};

// Nodes of a scene file rest where the file puts them. The file's root is placed by the game, like nodes made in code.
void rememberTree(Node* root, std::shared_ptr<const SceneData> scene);
std::shared_ptr<Home> homeOf(Node& n);

}  // namespace engine
