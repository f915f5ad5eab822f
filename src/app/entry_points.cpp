// What the system around the game calls by name, from any thread. The game hears of it on its own.
#include "engine/app/app.h"
#include "engine/core/event.h"
#include "model/ads_zones.h"
#include "session/login_protocol.h"

namespace {
std::string textOf(const char* text) {
  return text ? text : "";
}
}  // namespace

extern "C" {

void Java_com_tobrakin_drovantica_MainActivity_disconnectWifi() {
  engine::onMain([] { engine::raise(LoginProtocol::kWifiLost); });
}

void Java_com_tobrakin_quillora_ads_AdsManager_callStateCallback(int network, int state, const char* key,
                                                                 const char* type, const char* message) {
  engine::onMain([report = AdsState{network, state, textOf(key), textOf(type), textOf(message)}]() mutable {
    engine::raise(AdsZones::kState, report);
  });
}

// A device has one id: the first one stays.
void Java_com_tobrakin_quillora_ads_AdsManager_callbackAdvertisingId(const char* id) {
  static const std::string first = textOf(id);
  engine::onMain([] {
    std::string copy = first;
    engine::raise(AdsZones::kAdvertisingId, copy);
  });
}
}
