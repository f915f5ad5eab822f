#pragma once

// Four walls in a Box2D world, around what tumbles in a node. Who includes this links Box2D.
#include <box2d/box2d.h>

#include "engine/nodes/node.h"

// `box` stands by its middle; the walls lie `inset` points inside its edges.
inline void addBoxWalls(b2World& world, const engine::Node& box, float inset, float pointsPerMeter) {
  const auto meters = [=](engine::Vec2 p) { return b2Vec2{p.x / pointsPerMeter, p.y / pointsPerMeter}; };
  const auto [w, h] = box.size();
  b2BodyDef ground;
  ground.position = meters(box.position() - engine::Vec2{w / 2, h / 2});
  b2Body* walls = world.CreateBody(&ground);
  const engine::Vec2 corners[] = {{inset, inset}, {w - inset, inset}, {w - inset, h - inset}, {inset, h - inset}};
  for (size_t i = 0; i < std::size(corners); ++i) {
    b2EdgeShape edge;
    edge.SetTwoSided(meters(corners[i]), meters(corners[(i + 1) % std::size(corners)]));
    walls->CreateFixture(&edge, 0);
  }
}
