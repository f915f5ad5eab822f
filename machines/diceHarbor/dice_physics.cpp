#include "machines/diceHarbor/dice_physics.h"

#include <box2d/box2d.h>

#include "base/game_setting.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "ui/box_walls.h"

namespace {

constexpr float kStageUnits = 10, kWallInset = 10, kHalfDie = 40;
// The dice fly freely at first. Then the felt brakes them, enough to stop the hardest throw before its result is shown.
constexpr float kFreeSeconds = 1, kFeltDamping = 6;

}  // namespace

DicePhysics::DicePhysics() = default;
DicePhysics::~DicePhysics() = default;

b2Vec2 DicePhysics::getBoxAtLocation(engine::Vec2 point) const {
  return {point.x / ptmRatio_, point.y / ptmRatio_};
}

bool DicePhysics::initBox2DWorld(const engine::Node& table) {
  const engine::Node* stage = table.child("diceStage");
  if (!stage) {
    engine::logf("DiceBonusGame::initBox2DWorld -> Not Found Dice 2D Stage Layer");
    return false;
  }
  world_ = std::make_unique<b2World>(b2Vec2{0, 0});
  ptmRatio_ = stage->size().w / kStageUnits;
  addBoxWalls(*world_, *stage, kWallInset, ptmRatio_);
  return true;
}

void DicePhysics::initDiceFixture(engine::Node& die) {
  b2BodyDef body;
  body.type = b2_dynamicBody;
  body.position = getBoxAtLocation(die.position());
  body.userData.pointer = reinterpret_cast<uintptr_t>(&die);
  b2PolygonShape box;
  box.SetAsBox(kHalfDie / ptmRatio_, kHalfDie / ptmRatio_);
  b2FixtureDef fixture;
  fixture.shape = &box;
  fixture.friction = 0.4f;
  fixture.restitution = 0.7f;
  fixture.density = 0.5f;
  dice_.emplace_back(world_->CreateBody(&body))->CreateFixture(&fixture);
}

void DicePhysics::throwDice() {
  const auto push = [] { return static_cast<float>(engine::rng().range(0, 99)); };
  flown_ = 0;
  for (b2Body* die : dice_) die->ApplyLinearImpulse({push(), push()}, die->GetPosition(), true);
}

void DicePhysics::update(float dt) {
  if (!world_) return engine::logf("DiceBonusGame::update -> the world is null");
  flown_ += dt;
  const float damping = flown_ > kFreeSeconds ? kFeltDamping : 0;
  for (b2Body* die : dice_) {
    die->SetLinearDamping(damping);
    die->SetAngularDamping(damping);
  }
  world_->Step(dt, 2, 1);
  const float lift = GameSetting::getInstance()->isScreenHd() ? 3.0f : 1.6f;  // a die is drawn above its body
  for (b2Body* die : dice_) {
    auto* node = reinterpret_cast<engine::Node*>(die->GetUserData().pointer);
    node->setPosition(engine::Vec2{die->GetPosition().x, die->GetPosition().y + lift} * ptmRatio_);
  }
}
