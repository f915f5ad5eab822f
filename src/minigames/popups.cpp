#include "minigames/popups.h"

#include "minigames/scratch_layer.h"

const std::vector<PopupEntry>& minigamePopups() {
  static const std::vector<PopupEntry> all = {
      {"scratch", [](const PopupArgs&) { return ScratchLayer::create(false); }},
      {"scratchCoupon",
       [](const PopupArgs& a) {
         ScratchLayer* popup = ScratchLayer::create(true);
         if (popup) popup->setBonusResutlCoinAndPay(a.number<uint64_t>("pay"));
         return popup;
       }},
  };
  return all;
}
