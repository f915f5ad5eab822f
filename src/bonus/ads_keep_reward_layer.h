#pragma once

// A ladder of rewards that the player climbs one video ad at a time, with a wait after each step.
#include <cstdint>
#include <string>
#include <vector>

#include "base/json.h"
#include "ui/popup_layer.h"

class AdsKeepRewardLayer : public PopupLayer {
 public:
  static AdsKeepRewardLayer* create(const std::string& zone) { return engine::make<AdsKeepRewardLayer>(zone); }
  using PopupLayer::init;
  bool init(const std::string& zone);
  bool setData();  // from the zone's record; false: it has no steps, or more than can be shown

 private:
  struct KeepRewardItem {
    engine::Node *text, *completed, *nowPick, *nextPick;
  };

  void updateRemainTime();
  void setRemainTime(int64_t seconds);
  void onClickWatchButton();
  void onCallbackAdsResult(const jsonw::Document* answer);

  std::string zone_;
  int64_t remainSeconds_ = 0;
  engine::Node *watchButton_ = nullptr, *remainTimeNode_ = nullptr, *completedNode_ = nullptr;
  std::vector<KeepRewardItem> items_;
};
