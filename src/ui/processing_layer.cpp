#include "ui/processing_layer.h"

#include "base/game_setting.h"
#include "engine/anim/action.h"
#include "engine/app/app.h"
#include "engine/app/stage.h"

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
  setOpacity(0);
  setVisible(true);
  return true;
}

// A short wait is not worth a flicker: touches are stopped at once, the sheet follows. One that is hidden and shown in
// the same frame stays as dark as it was.
void ProcessingLayer::setVisible(bool on) {
  constexpr char kClear[] = "clear";
  constexpr float kShort = 0.25f, kFade = 0.2f;
  engine::stop(spinner_);
  stopActions();
  timers().cancel(kClear);
  if (on) {
    engine::run(spinner_, act::forever(act::rotateBy(2, 360)));
    run(act::seq({act::delay(opacity() > 0 ? 0 : kShort), act::fadeTo(kFade, 255)}));
  } else {
    timers().once(kClear, engine::kStep, [this](float) { setOpacity(0); });
  }
  engine::Layout::setVisible(on);
}
