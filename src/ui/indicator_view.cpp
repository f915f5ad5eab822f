#include "ui/indicator_view.h"

#include "engine/anim/action.h"
#include "engine/app/stage.h"
#include "engine/core/log.h"

bool IndicatorView::init() {
  if (!engine::Node::init()) return false;
  engine::frames().addSheet("common/indicator.plist");
  const engine::Size screen = engine::stage().design();
  setPosition({screen.w / 2, screen.h / 2});
  for (int i = 1; i <= 12; ++i) {
    engine::SpriteFrame* f = engine::frames().get(engine::strf("common/ccactivityindicator_%d.png", i));
    if (f) frames_.emplace_back(f);
  }
  if (frames_.empty()) return false;
  indicator_ = engine::Sprite::create(frames_.front().get());
  indicator_->setOpacity(64);
  add(indicator_);
  return true;
}

void IndicatorView::startAnimating() {
  if (animating_) return;
  animating_ = true;
  indicator_->setVisible(true);
  indicator_->run(engine::act::forever(engine::act::animate(engine::Animation::create(frames_, 0.1f))));
}

void IndicatorView::stopAnimating() {
  if (!animating_) return;
  animating_ = false;
  indicator_->stopActions();
  updateVisibility();
}

void IndicatorView::updateVisibility() {
  if (hidesWhenStopped_ && !animating_) indicator_->setVisible(false);
}

void IndicatorView::enter() {
  engine::Node::enter();
  updateVisibility();
}
