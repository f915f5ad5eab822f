#include "app/popup_tables.h"

#include "bonus/popups.h"
#include "event/popups.h"
#include "lobby/popups.h"
#include "minigames/popups.h"
#include "social/popups.h"
#include "store/popups.h"
#include "ui/message_layer.h"
#include "ui/popups.h"
#include "videopoker/popups.h"

void registerAllPopups() {
  registerPopups(lobbyPopups());
  registerPopups(bonusPopups());
  registerPopups(minigamePopups());
  registerPopups(socialPopups());
  registerPopups(eventPopups());
  registerPopups(storePopups());
  registerPopups(videoPokerPopups());
  registerClosedDoors({"vipHome", "vipBenefits"}, [] {
    return MessageLayer::create(MessageLayer::Ok, "This room is still being built.\nIt opens soon.");
  });
}
