#include "ui/processing_layer.h"

#include "base/game_setting.h"
#include "engine/action.h"
#include "engine/stage.h"

namespace act = engine::act;

bool ProcessingLayer::init(engine::Node* parent, int zOrder) {
  if (!parent || !engine::Layout::init()) return false;
  const engine::Size screen = engine::stage().design();
  setSize(screen);
  if (GameSetting::getInstance()->isIPhoneX()) setPosition({-145.5f, 0});  // the scene stands right of a curtain
  spinner_ = engine::Sprite::create("common/loading_ing.png");
  if (spinner_) {
    spinner_->setPosition({screen.w / 2, screen.h / 2});
    add(spinner_);
  }
  setFill({0, 0, 0, 128});
  setTouchable(true);
  parent->add(this, zOrder >= 1 ? zOrder : z());
  return true;
}

void ProcessingLayer::setVisible(bool on) {
  engine::stop(spinner_);
  if (on) engine::run(spinner_, act::forever(act::rotateBy(2, 360)));
  engine::Layout::setVisible(on);
}
