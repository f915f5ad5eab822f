#pragma once

// Carries the dice across the table: a Box2D world seen from above, four walls and a box for each die. It decides
// nothing; the faces are the server's.
#include <memory>
#include <vector>

#include "engine/nodes/node.h"

class b2Body;
class b2World;
struct b2Vec2;

class DicePhysics {
 public:
  static constexpr float kThrowSeconds = 2.5f;  // by then the dice lie still

  DicePhysics();
  ~DicePhysics();

  bool initBox2DWorld(const engine::Node& table);  // false: it has no stage
  void initDiceFixture(engine::Node& die);         // a child of the table
  void throwDice();                                // from where they came to rest
  void update(float dt);

 private:
  b2Vec2 getBoxAtLocation(engine::Vec2 point) const;

  std::unique_ptr<b2World> world_;
  std::vector<b2Body*> dice_;
  float ptmRatio_ = 1;  // points of the table in one unit of the world
  float flown_ = 0;     // seconds since the throw
};
