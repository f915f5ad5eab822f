#pragma once

// What a free turn of the daily wheel has brought, row by row; collecting pays it. Result 0: collected, 1: collected,
// and an ad follows that multiplies it.
#include <vector>

#include "model/daily_info.h"
#include "session/facebook_result.h"
#include "ui/popup_layer.h"

class DailySpin2ResultLayer : public PopupLayer {
 public:
  static DailySpin2ResultLayer* create() { return engine::make<DailySpin2ResultLayer>(); }
  bool init() override;
  void setDailySpin(const DailySpin& record);

 private:
  using Names = std::vector<const char*>;
  engine::ActionPtr reveal(const char* holder, const char* skeleton, const Names& parts);
  engine::ActionPtr count(const char* text, int64_t coins);
  void setEnableCollectButton(bool on);
  void collectDailySpin();

  // The 2x chance: the player posts a story, and the server pays the turn once more.
  void listenFor2xChance();
  void onFBPermissionCallback(const FacebookResult* result);
  void reqeustFiveClick();
  void onFiveClickDailyBonus2xCallback(const jsonw::Document* answer);
  void onFBDaily2xChance(const FacebookResult* result);
  void onDailySpin2xCallback(const jsonw::Document* answer);

  engine::Button *collect_ = nullptr, *ads_ = nullptr;
  DailySpin dailySpin_{};
};
