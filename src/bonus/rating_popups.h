#pragma once

// At some levels the player is asked how they like the game; a yes leads on to the store's page. Either answer brings
// a gift into the inbox, once.
#include "base/json.h"
#include "ui/popup_layer.h"

class RateUsLayer : public PopupLayer {
 public:
  enum Type { NoFun = 0, Fun = 1 };

  static RateUsLayer* create(Type type) { return engine::make<RateUsLayer>(type); }
  using PopupLayer::init;
  bool init(Type type);

 private:
  void askForBonus(Type type);
  void touchRateUsBtn();
  void onMobileBonusCallback(const jsonw::Document* answer);
};

class HavingFunLayer : public PopupLayer {
 public:
  static HavingFunLayer* create() { return engine::make<HavingFunLayer>(); }
  bool init() override;

 private:
  void answer(RateUsLayer::Type type);
};
