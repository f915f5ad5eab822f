#pragma once

// The jackpot popup that machines share.
#include <cstdint>
#include <string>

#include "base/spine_effect_layer.h"
#include "engine/widgets/widgets.h"

class SlotMachine;

class CommonJackpotLayer : public SpineEffectLayer {
 public:
  // Puts itself into its holder, which the caller puts on stage. Null: file or a child is missing.
  static CommonJackpotLayer* create(SlotMachine* machine, const std::string& sceneFile = {});
  bool init(SlotMachine* machine, const std::string& sceneFile);

  void runJackpotUI(uint64_t amount);  // 0: the machine's current win
  void runJackpotSpine(std::string skeleton = {}, std::string atlas = {});
  engine::Button* getCloseButton() const { return close_; }
  engine::Button* getShareButton() const { return share_; }
  engine::Button* getCollectButton() const { return collect_; }
  engine::Label* getMulTextBMFont() const { return multiplier_; }

 private:
  SlotMachine* machine_ = nullptr;
  engine::Label *coins_ = nullptr, *multiplier_ = nullptr;
  engine::Button *close_ = nullptr, *share_ = nullptr, *collect_ = nullptr;
};
