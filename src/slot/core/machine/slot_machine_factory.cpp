#include "slot/core/machine/slot_machine_factory.h"

void SlotMachineFactory::add(int kind, Creator creator) {
  creators_.emplace(kind, std::move(creator));
}

SlotMachine* SlotMachineFactory::createSlotMachine(int kind, const std::string& sceneFile, SlotRoom* room,
                                                   bool http) const {
  auto found = creators_.find(kind);
  if (found == creators_.end()) found = creators_.find(http ? kPlainHttp : kPlain);
  return found != creators_.end() && found->second ? found->second(sceneFile, room) : nullptr;
}
