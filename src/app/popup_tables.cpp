#include "app/popup_tables.h"

#include "bonus/popups.h"
#include "lobby/popups.h"
#include "ui/message_layer.h"
#include "ui/popups.h"

void registerAllPopups() {
  registerPopups(lobbyPopups());
  registerPopups(bonusPopups());
  registerClosedDoors(
      {"coinShop", "gemShop", "inbox", "friends", "facebook", "settings", "support", "scratch", "dailySpin", "vipHome",
       "luckyVault", "dailyBonus"},
      [] { return MessageLayer::create(MessageLayer::Ok, "This room is still being built.\nIt opens soon."); });
}
