#include "slot/themes/kinds.h"

#include "slot/animated/lwf_slot_machine.h"
#include "slot/animated/spine_slot_machine.h"
#include "slot/core/machine/slot_machine_factory.h"
#include "slot/themes/plain_theme.h"

void addMachineThemes(SlotMachineFactory& factory);  // written by the build from machines/*/machine.json

void addThemes() {
  SlotMachineFactory& factory = *SlotMachineFactory::getInstance();
  factory.add<PlainTheme>(SlotMachineFactory::kPlain);
  factory.add<SlotMachine2>(SlotMachineFactory::kPlainHttp);
  factory.add<LWFSlotMachine>(SlotMachineFactory::kMovies);
  factory.add<SpineSlotMachine>(SlotMachineFactory::kSkeletons);
  addMachineThemes(factory);
}
