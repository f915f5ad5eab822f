#include "app/popup_tables.h"

#include "bonus/popups.h"
#include "event/popups.h"
#include "lobby/popups.h"
#include "minigames/popups.h"
#include "social/popups.h"
#include "store/popups.h"
#include "ui/popups.h"
#include "videopoker/popups.h"
#include "vip/popups.h"

void registerAllPopups() {
  registerPopups(lobbyPopups());
  registerPopups(bonusPopups());
  registerPopups(minigamePopups());
  registerPopups(socialPopups());
  registerPopups(eventPopups());
  registerPopups(storePopups());
  registerPopups(videoPokerPopups());
  registerPopups(vipPopups());
}
