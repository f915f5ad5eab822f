#include "slot/core/popups/give_up_freespin_layer.h"

GiveUpFreespinLayer* GiveUpFreespinLayer::create() {
  return engine::make<GiveUpFreespinLayer>();
}

bool GiveUpFreespinLayer::init() {
  return PopupLayer::init() && build("popup/message/GiveUpFreeSpinLayer.csb",
                                     {{"yesBtn", [this] { closeWith(1); }}, {"noBtn", [this] { closeWith(0); }}});
}
