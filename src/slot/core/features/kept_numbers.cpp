#include "slot/core/features/kept_numbers.h"

#include "session/play_protocol.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"

void onKeptNumbers(SlotMachine& machine, std::function<void(const NumberList&)> tell) {
  machine.on(SlotProtocol::kBetChange, [tell = std::move(tell)](engine::Event& event) {
    const auto* answer = event.data<jsonw::Document>();
    const jsonw::Value* list = answer ? jsonw::getArray(answer, "freewheel") : nullptr;
    if (list) tell({list, SlotModel::getInstance()->getReelCount()});
  });
}
