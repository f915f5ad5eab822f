// What the system around the game calls by name. Any thread may report that the network has gone.
#include "engine/app.h"
#include "engine/event.h"

extern "C" {

void Java_com_tobrakin_drovantica_MainActivity_disconnectWifi() {
  engine::onMain([] { engine::raise("Wifi Disconnect"); });
}
}
