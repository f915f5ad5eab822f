#pragma once

// The first five days of a new player: one present a day, on the second and the fourth under one of three boxes.
#include <vector>

#include "base/json.h"
#include "engine/core/event.h"
#include "model/balance.h"
#include "ui/ad_offer.h"
#include "ui/popup_layer.h"

class WelcomeBonusLayer : public PopupLayer {
 public:
  static WelcomeBonusLayer* create() { return engine::make<WelcomeBonusLayer>(); }
  bool init() override;
  bool setJsonData(const jsonw::Document* answer);  // false: nothing to show

 private:
  bool findTrack();
  void showAmount(int day, uint64_t coins);  // on its card; 0: still under a box
  void showToday();
  void showCollected();  // the marks of the days collected, and where it goes on tomorrow
  void animationHand(int index);
  void animationTomorrow(int index);
  void ask(bool ad);
  void onResponseDailyBonus(const jsonw::Document* answer);
  void openPickGame(const jsonw::Document* answer);
  void callbackPickGameClose(int result);
  void credit(bool withAd);
  void onCallbackAdsResult(engine::Event& event);

  int newDays_ = 0, dayLeft_ = 0;  // days collected, days to come
  int64_t remainTime_ = -1, payCoin_ = 0;
  Balance::Held prize_;       // until a box is open
  bool adsSelected_ = false;  // the present was taken with the wish to see an ad
  AdOffer ad_{"welcomebonus"};
  engine::Node *handNode_ = nullptr, *tomorrowNode_ = nullptr;
  engine::Widget *goodButton_ = nullptr, *collectButton_ = nullptr, *adsButton_ = nullptr;
  std::vector<engine::Node*> todayLabels_, tomorrowLabels_, clearBgs_, clearTexts_;  // day 1 first
};
