#pragma once

// What a guest sees in place of a list of friends: a way to sign in, and why.
#include "engine/widgets/widgets.h"

class GuestLayer : public engine::Layout {
 public:
  static GuestLayer* create() { return engine::make<GuestLayer>(); }
  bool init() override;
};
