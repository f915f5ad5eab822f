#include "machines/goldMenagerie/bulletin.h"

#include <algorithm>

#include "engine/anim/action.h"
#include "machines/goldMenagerie/symbols.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"

namespace act = engine::act;
using menagerie::kCollected;

bool Bulletin::init(SlotMachine& machine, engine::Node* parent) {
  machine_ = &machine;
  root_ = parent ? loadMachineScene("/popup/bulletin/Bulletin.csb") : nullptr;
  if (!root_) return false;
  root_->setName("bulletin");
  parent->add(root_);
  for (const char* name : {"piggy/sprite", "piggy/text", "sheet"})
    if (!root_->find(name)) return false;
  for (int collector = 0; collector < kCollectors; ++collector)
    if (!initCollector(collector)) return false;
  reset();
  return true;
}

bool Bulletin::initCollector(int collector) {
  engine::Node* node = getCollector(collector);
  if (!node || !node->find("bg") || !node->find("blinker")) return false;
  auto* sprite = node->find<engine::Sprite>("sprite");
  engine::SpriteFrame* frame = engine::frames().get(SlotModel::getInstance()->getSymbolName(kCollected[collector]));
  if (!sprite || !frame) return false;
  sprite->setFrame(frame);
  return true;
}

void Bulletin::reset() {
  resetFixedCollector();
  for (int collector = 0; collector < kCollectors; ++collector) {
    engine::Node* node = getCollector(collector);
    for (const auto& child : node->children()) child->stopActions();
    if (engine::Node* shine = node->find("shine")) shine->removeFromParent();
    node->find("bg")->setVisible(false);
    for (int light = 0; light < kLights; ++light) setDisplayCollectorBlinker(collector, light, false);
  }
}

int Bulletin::getGoldenSymbol(int collector) {
  return collector >= 0 && collector < kCollectors ? kCollected[collector] : -1;
}

engine::Node* Bulletin::getCollector(int collector) const {
  return root_->find(numbered("collector_%d", collector));
}

void Bulletin::setDisplayCollectorBlinker(int collector, int light, bool on) {
  engine::setVisible(getCollector(collector)->find(numbered("blinker/on_%d", light)), on);
  engine::setVisible(getCollector(collector)->find(numbered("blinker/off_%d", light)), !on);
}

int Bulletin::getLatestTurnOnLight(int collector) const {
  for (int light = kLights - 1; light >= 0; --light) {
    const engine::Node* on = getCollector(collector)->find(numbered("blinker/on_%d", light));
    if (on && on->visible()) return light;
  }
  return -1;
}

void Bulletin::playAnimalCollector(int goldenId, Done next) {
  const int collector = static_cast<int>(std::ranges::find(kCollected, goldenId) - kCollected.begin());
  if (collector == kCollectors || getLatestTurnOnLight(collector) == kLights - 1) return next();
  machine_->playSound({.name = "light_on", .forced = true});
  engine::Animation* golden = engine::animations().get(SlotModel::getInstance()->getSymbolName(goldenId));
  getCollector(collector)->find("sprite")->run(act::seq(
      {golden ? act::animate(golden) : nullptr, act::call([this, collector, next] { setBlinker(collector, next); })}));
}

void Bulletin::setBlinker(int collector, Done next) {
  const int light = getLatestTurnOnLight(collector) + 1;
  setDisplayCollectorBlinker(collector, light, true);
  if (light == kLights - 1) {
    fixedCollector_ = collector;
    next = [this, collector, next] { changeToFixingdGold(collector, next); };
  }
  machine_->later(root_, 0.25f, std::move(next));
}

void Bulletin::changeToFixingdGold(int collector, Done next) {
  machine_->playSound({.name = "collect_done", .forced = true});
  engine::Node* bg = getCollector(collector)->find("bg");
  bg->setScale(0.005f, 1);
  bg->run(act::seq({act::show(), act::scaleTo(0.61875f, 1), act::delay(0.25f), act::call(std::move(next))}));
  machine_->fx(getCollector(collector), timeline("/effect/shine/Shine.csb"))->setName("shine");
}
