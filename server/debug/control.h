#pragma once

// Addresses for developers and tests, plain GETs on the web port, answered with JSON:
//   /control/state?user=ID                       the account and where its coins came from
//   /control/set?user=ID&coin=&gem=&level=&xp=&vip=&name=
//   /control/gift?user=ID&pay=&event=&title=&content=
//   /control/next?user=ID&script=NAMES           results of the next paid spins, as "lose bigwin freespin:3"
//   /control/results?kind=KIND                   the names that a machine knows; `next` checks them when given a kind
//   /control/switch?user=ID&name=&value=         see switches.h
//   /control/interruption?name=                  refused unless there is one of that name
//   /control/clock?add=SECONDS
//   /control/fault?kind=NAME&path=&count=&ms=&status=    see faults.h; "none" ends all
#include "server/core.h"
#include "server/web/message.h"

namespace server {

WebAnswer control(Core& core, const WebRequest& request);

}  // namespace server
