// The lobby reaches video poker through this name alone.
#include "videopoker/popups.h"

#include "videopoker/video_poker_lobby_layer.h"

const std::vector<PopupEntry>& videoPokerPopups() {
  static const std::vector<PopupEntry> all = {
      {"videoPokerLobby",
       [](const PopupArgs&) { return VideoPokerLobbyLayer::create("videoPoker/VideoPokerLobby.csb"); }},
  };
  return all;
}
