// What the system calls by name, on a thread of its own, arrives on the main thread.
#include <thread>

#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "model/ads_zones.h"

extern "C" {
void Java_com_tobrakin_drovantica_MainActivity_disconnectWifi();
void Java_com_tobrakin_quillora_ads_AdsManager_callStateCallback(int network, int state, const char* key,
                                                                 const char* type, const char* message);
void Java_com_tobrakin_quillora_ads_AdsManager_callbackAdvertisingId(const char* id);
}

namespace {

class EntryPoints : public engine::HeadlessTest {};

TEST_F(EntryPoints, ComeOnTheMainThread) {
  std::string heard;
  engine::Listeners game;
  game.on("Wifi Disconnect", [&](engine::Event&) { heard += engine::isMainThread() ? "wifi " : "?"; });
  game.on(AdsZones::kState, [&](engine::Event& e) {
    const auto* s = e.data<AdsState>();
    heard += engine::strf("%d,%d,%s,%s,%s ", s->network, s->state, s->key.c_str(), s->type.c_str(), s->message.c_str());
  });
  game.on(AdsZones::kAdvertisingId, [&](engine::Event& e) { heard += *e.data<std::string>() + " "; });
  std::thread([] {
    Java_com_tobrakin_drovantica_MainActivity_disconnectWifi();
    std::string key = "k1";
    Java_com_tobrakin_quillora_ads_AdsManager_callStateCallback(2, -1, key.c_str(), "inbox", nullptr);
    key = "gone";
    Java_com_tobrakin_quillora_ads_AdsManager_callbackAdvertisingId("first");
    Java_com_tobrakin_quillora_ads_AdsManager_callbackAdvertisingId("second");
  }).join();
  EXPECT_EQ(heard, "");
  h.frames(1);
  EXPECT_EQ(heard, "wifi 2,-1,k1,inbox, first first ");
}

}  // namespace
