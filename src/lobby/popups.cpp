#include "lobby/popups.h"

#include "lobby/lobby_notices.h"
#include "lobby/machine_notices.h"
#include "lobby/slot_remove_list_layer.h"

const std::vector<PopupEntry>& lobbyPopups() {
  static const std::vector<PopupEntry> all = {
      {"updateApp", [](const PopupArgs&) { return UpdateAppLayer::create(); }},
      {"missingFreeSpin", [](const PopupArgs&) { return MissingFreespinLayer::create(); }},
      {"slotNew", [](const PopupArgs& a) { return SlotNewLayer::create(a.number<int>("kind", -1)); }},
      {"slotCommingSoon", [](const PopupArgs& a) { return SlotCommingSoonLayer::create(a.number<int>("kind", -1)); }},
      {"removeSlots", [](const PopupArgs&) { return SlotRemoveListLayer::create(); }},
      {"welcomeBack",
       [](const PopupArgs& a) {
         WelcomeBackLayer* popup = WelcomeBackLayer::create();
         if (popup) popup->setPay(a.number<uint64_t>("pay"));
         return popup;
       }},
  };
  return all;
}
