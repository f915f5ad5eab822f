#pragma once

// A small sign of work going on: twelve pictures in a ring. Kept for others: the game itself makes none.
#include <vector>

#include "engine/gfx/picture.h"

class IndicatorView : public engine::Node {
 public:
  static IndicatorView* create() { return engine::make<IndicatorView>(); }
  bool init() override;
  virtual bool getHidesWhenStopped() { return hidesWhenStopped_; }
  virtual void setHidesWhenStopped(bool on) { hidesWhenStopped_ = on; }
  void startAnimating();
  void stopAnimating();
  void updateVisibility();

 protected:
  void enter() override;

 private:
  bool hidesWhenStopped_ = true, animating_ = false;
  std::vector<engine::RefPtr<engine::SpriteFrame>> frames_;
  engine::Sprite* indicator_ = nullptr;
};
