#pragma once

// The win popup that machines share: a title that moves, the win counting up, buttons to close, share and collect, and
// for plain big wins an ad that multiplies the win. Lives in its holder, a scene-file tree.
#include <string>

#include "base/spine_effect_layer.h"
#include "engine/core/event.h"
#include "engine/widgets/widgets.h"
#include "ui/ad_offer.h"

class SlotMachine;

class CommonWinLayer : public SpineEffectLayer {
 public:
  // Puts itself into its holder, which the caller puts on stage. Null: file or a child is missing.
  static CommonWinLayer* create(SlotMachine* machine, const std::string& sceneFile = {});
  bool init(SlotMachine* machine, const std::string& sceneFile);

  void runWinUI();                                                        // counts, then shows the buttons
  void runWinSpine(std::string skeleton = {}, std::string atlas = {});    // title by kind of win
  void runLuckySpine(std::string skeleton = {}, std::string atlas = {});  // title with the vault
  static std::string getWinSkeleton(int kind);                            // "" for no known kind
  engine::Button* getCloseButton() const { return close_; }
  engine::Button* getShareButton() const { return share_; }
  engine::Button* getCollectButton() const { return collect_; }
  engine::Label* getMulTextBMFont() const { return multiplier_; }

 private:
  void onClickAdstBtn();
  void onCallbackAdsResult(engine::Event& event);
  void showAdOffer(bool on);

  SlotMachine* machine_ = nullptr;
  engine::Label *coins_ = nullptr, *multiplier_ = nullptr;
  engine::Button *close_ = nullptr, *share_ = nullptr, *collect_ = nullptr, *ad_ = nullptr;
  AdOffer offer_{"bigwin"};
};
