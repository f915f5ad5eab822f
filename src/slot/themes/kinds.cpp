#include "slot/themes/kinds.h"

#include "slot/core/machine/slot_machine_factory.h"
#include "slot/themes/plain_theme.h"

void addMachineThemes(SlotMachineFactory& factory);  // written by the build from machines/*/machine.json

void addThemes() {
  SlotMachineFactory& factory = *SlotMachineFactory::getInstance();
  factory.add<PlainTheme>(SlotMachineFactory::kPlain);
  factory.add<PlainTheme>(SlotMachineFactory::kPlainHttp);
  addMachineThemes(factory);
}
