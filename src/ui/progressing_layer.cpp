#include "ui/progressing_layer.h"

#include "base/spine_wrapper.h"
#include "engine/app/stage.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "ui/node_list.h"

namespace {
constexpr auto kTimer = "ProgressingTimeoutTimer";
}

ProgressingLayer* ProgressingLayer::over(engine::Node* popup) {
  constexpr int kFront = 999;
  ProgressingLayer* overlay = create();
  if (!overlay) return nullptr;
  overlay->setVisible(false);
  popup->add(overlay, kFront);
  return overlay;
}

bool ProgressingLayer::init() {
  if (!engine::Layout::init()) return false;
  root_ = engine::loadScene("common/ProgressingLayer.csb");
  if (!root_) return false;
  add(root_);
  engine::Node *picture = nullptr, *spine = nullptr;
  if (!findNodes(root_, "ProgressingLayer",
                 {{"Sprite_1", picture, NodeSlot::Optional}, {"timeoutText", timeoutText_}, {"spine", spine}}))
    return false;
  engine::setVisible(picture, false);
  timeoutText_->setVisible(false);
  const engine::Size screen = engine::stage().design();
  root_->setPosition({screen.w / 2, screen.h / 2});
  setSize(screen);
  setPosition({-screen.w / 2, -screen.h / 2});  // a popup's origin is the middle of the screen
  setFill({0, 0, 0, 128});
  setTouchable(true);
  SpineWrapper::create("motion/loading/171107_intro_loading_eff.skel", "motion/loading/loading.atlas", spine,
                       "animation", 0);
  return true;
}

void ProgressingLayer::setVisible(bool on) {
  if (on) {
    timers().every(
        kTimer, 1, [this](float elapsed) { onTimeoutCallback(elapsed); }, 0.1f);
  } else {
    timeOut_ = kUsualTimeOut;
    timers().cancel(kTimer);
    engine::stop(root_);
  }
  engine::Layout::setVisible(on);
}

void ProgressingLayer::onTimeoutCallback(float elapsed) {
  engine::stop(root_);
  timeOut_ -= elapsed;
  const int left = static_cast<int>(timeOut_);
  timeoutText_->setVisible(false);
  timeoutText_->setText(engine::strf("%d", left));
  if (left > 0) return;
  setVisible(false);
  engine::raise(kTimeout);
}
