#include "slot/core/popups/common_jackpot_layer.h"

#include "slot/core/machine/slot_machine.h"
#include "slot/core/popups/shared_win.h"
#include "ui/node_list.h"

CommonJackpotLayer* CommonJackpotLayer::create(SlotMachine* machine, const std::string& sceneFile) {
  return engine::make<CommonJackpotLayer>(machine, sceneFile);
}

bool CommonJackpotLayer::init(SlotMachine* machine, const std::string& sceneFile) {
  machine_ = machine;
  engine::Node* holder = createParent(sceneFile.empty() ? "common/popup/JackpotLayer.csb" : sceneFile);
  if (!machine || !holder) return false;
  if (!findNodes(holder, "CommonJackpotLayer",
                 {{"coinText", coins_},
                  {"mulText", multiplier_},
                  {"closeBtn", close_},
                  {"shareBtn", share_},
                  {"collectBtn", collect_}}))
    return false;
  for (engine::Node* node : std::initializer_list<engine::Node*>{coins_, multiplier_, close_, share_, collect_})
    node->setVisible(false);
  holder->add(this);
  return true;
}

void CommonJackpotLayer::runJackpotUI(uint64_t amount) {
  playShow(getParent());
  countWin({coins_, multiplier_, close_, collect_}, amount != 0 ? amount : machine_->getCurrentTotalWinCoin());
}

void CommonJackpotLayer::runJackpotSpine(std::string skeleton, std::string atlas) {
  dressHolder(getParent());
  if (skeleton.empty() && showMachineWord(getParent(), "word_jackpot")) return;
  playSpine(skeleton.empty() ? "common/popup/common_popup_Jackpot.skel" : skeleton,
            atlas.empty() ? kTitleAtlas : atlas);
}
