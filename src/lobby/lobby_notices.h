#pragma once

// The small notices of loading scene and lobby.
#include <cstdint>

#include "ui/popup_layer.h"

// This version is too old. Stays until the game has been updated.
class UpdateAppLayer : public PopupLayer {
 public:
  static UpdateAppLayer* create() { return engine::make<UpdateAppLayer>(); }
  bool init() override;
};

// A bonus for a player who has been away; it lies in the inbox.
class WelcomeBackLayer : public PopupLayer {
 public:
  static WelcomeBackLayer* create() { return engine::make<WelcomeBackLayer>(); }
  bool init() override;
  void setPay(uint64_t pay);

 private:
  engine::Label* payText_ = nullptr;
};

// The machine that is being entered still owes free games. However it is closed, the machine starts.
class MissingFreespinLayer : public PopupLayer {
 public:
  static MissingFreespinLayer* create() { return engine::make<MissingFreespinLayer>(); }
  bool init() override;
};
