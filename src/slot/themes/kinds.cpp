#include "slot/themes/kinds.h"

#include "slot/core/slot_machine_factory.h"
#include "slot/themes/plain/plain_theme.h"
#include "slot/themes/reroz_iredovu/reroz_iredovu.h"
#include "slot/themes/zuzez_erazuru/zuzez_erazuru.h"

void addThemes() {
  SlotMachineFactory& factory = *SlotMachineFactory::getInstance();
  factory.add<PlainTheme>(SlotMachineFactory::kPlain);
  factory.add<PlainTheme>(SlotMachineFactory::kPlainHttp);
  factory.add<ZuzezErazuru>(2);
  factory.add<RerozIredovu>(13);
}
