#pragma once

// A player in a lobby that is nothing but its top bar, against the real server: for popups that pay.
#include "tests/slot/room/room_visit.h"
#include "tests/ui/frame_scene.h"

class LobbyVisit : public RoomVisit {
 protected:
  LobbyVisit() {
    std::filesystem::create_directory(world.folder + "/assets/test");
    world.write("assets/test/lobby.json", R"({"kids": {"topLayer": {"use": "topUi/top#lobby", "at": [0, 750]}}})");
    enterLobby();
  }
  void enterLobby() {
    engine::stage().replace(ParentScene::sceneOf(FrameScene::create("lobby")));
    h->frames(2);
  }
};
