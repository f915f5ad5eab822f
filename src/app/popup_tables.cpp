#include "app/popup_tables.h"

#include "lobby/popups.h"

void registerAllPopups() {
  registerPopups(lobbyPopups());
}
