#pragma once

// The three popups of a new player's guided spin. Lobby and slot room decide when each is shown and what follows it.
#include "ui/popup_layer.h"

// In the lobby: a welcome, and the way into the first machine.
class TutorialSlotLayer : public PopupLayer {
 public:
  static TutorialSlotLayer* create() { return engine::make<TutorialSlotLayer>(); }
  bool init() override;

 private:
  void onTouchPlayNowCallback();
};

// In the room: an arrow over the spin button, which is all that can be touched.
class TutorialSlotGuideLayer : public PopupLayer {
 public:
  static TutorialSlotGuideLayer* create() { return engine::make<TutorialSlotGuideLayer>(); }
  bool init() override;
  void showPopup(engine::Node* parent, float unused = 0) override;  // at once, without growing in
  bool getInitComplete() override { return visible(); }
};

// After the free spins: congratulations, and where the side menu is.
class TutorialCongLayer : public PopupLayer {
 public:
  static TutorialCongLayer* create() { return engine::make<TutorialCongLayer>(); }
  bool init() override;
};
