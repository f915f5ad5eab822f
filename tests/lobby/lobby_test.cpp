// From the first screen to the lobby, through the machines and back, with a server that does its worst.
#include "lobby/lobby_scene.h"

#include "lobby/loading_scene.h"
#include "model/dv_slot_data.h"
#include "tests/slot/room/room_visit.h"

namespace {

class Lobby : public RoomVisit {
 protected:
  template <class Scene>
  static Scene* on() {
    return dynamic_cast<Scene*>(SceneResource::getInstance()->getCurrentScene());
  }
  bool reachLobby(float seconds = 60) {
    return until([] { return on<LobbyScene>() != nullptr; }, seconds);
  }
  bool openLobby() { return engine::stage().replace(LoadingScene::createScene(false)) && reachLobby(); }
  bool touch(int kind) {
    engine::Node* tile = on<LobbyScene>() ? on<LobbyScene>()->showMachine(kind) : nullptr;
    if (tile) h->tap(tile);
    return tile;
  }
  static engine::Node* lobbyNode(const std::string& path) { return on<LobbyScene>()->getRootNode()->find(path); }
  static jsonw::Document ranks(const std::string& popular) {
    return parsed(R"({"popular":{)" + popular + R"(},"classic":[10,8],"recommend":[9]})");
  }
};

TEST_F(Lobby, WhateverTheServerAnswersThereIsAWayIn) {
  const struct {
    const char* fault;
    bool message;  // before the player gets in
  } cases[] = {
      {"status&status=502&path=/DVMobile.php&count=6", true},
      {"nomarker&path=/DVMobile.php&count=6", true},  // a proxy's own page
      {"badjson&path=/DVMobile.php&count=6", true},
      {"empty&path=/DVMobile.php&count=2", false},
      {"nomarker&path=/api/mobile_info.php&count=5", true},
      {"badjson&path=/api/mobile_info.php&count=4", false},
      {"status&path=/slot/slot_rank_mobile.php", false},
      {"late&ms=500&count=9", false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.fault);
    fault(c.fault);
    ASSERT_TRUE(engine::stage().replace(LoadingScene::createScene(false)));
    if (c.message) {
      ASSERT_TRUE(press("btnOk"));
      ASSERT_TRUE(until([] { return on<LoadingScene>() && on<LoadingScene>()->getRootNode()->child("connectLayer")->visible(); }));
      EXPECT_FALSE(on<LobbyScene>());
      h->tap(on<LoadingScene>()->getRootNode()->find("connectLayer/laterBtn"));
    }
    ASSERT_TRUE(reachLobby());
    fault("none");
  }
}

TEST_F(Lobby, AMissingSceneFileLeavesThePlayerOnTheFirstScreen) {
  std::filesystem::create_directories(world.folder + "/assets/lobby");
  world.write("assets/lobby/slotLobbyLayer.json", "{}");
  ASSERT_TRUE(engine::stage().replace(LoadingScene::createScene(false)));
  ASSERT_TRUE(press("btnOk"));
  ASSERT_TRUE(until([] { return on<LoadingScene>() && on<LoadingScene>()->getRootNode()->child("connectLayer")->visible(); }));
}

TEST_F(Lobby, MachinesStandInTwoRows) {
  constexpr float kUp = 0.75f * 510 - 5, kDown = 0.25f * 510;
  struct Cell {
    int kind;  // 0: no machine of the catalogue
    engine::Vec2 at;
    bool open;
  };
  const std::string all = R"("a":{"kind":8,"spins":30},"b":{"kind":9,"spins":20},"c":{"kind":10,"spins":10})";
  const auto slot = [](int kind, const char* is) { return engine::strf(R"({"kind":%d%s})", kind, is); };
  const char *fresh = R"(,"is_new":"Y")", *coming = R"(,"is_comming":"Y")";
  const struct {
    const char* what;
    std::vector<std::string> open;
    std::vector<Cell> cells;
    float width;
  } cases[] = {
      {"a new one comes first",
       {slot(8, ""), slot(9, ""), slot(10, ""), slot(11, fresh)},
       {{11, {159, kUp}, true}, {8, {159, kDown}, true}, {9, {437, kUp}, true}, {10, {437, kDown}, true}, {0, {715, kUp}, false}},
       854},
      {"nothing new",
       {slot(8, ""), slot(9, ""), slot(10, "")},
       {{8, {159, kUp}, true}, {9, {159, kDown}, true}, {10, {437, kUp}, true}, {0, {437, kDown}, false}},
       576},
      {"coming ones stand last, closed ones nowhere",
       {slot(8, coming), slot(10, ""), slot(77, coming)},
       {{10, {159, kUp}, true}, {8, {159, kDown}, false}, {0, {437, kUp}, false}},
       576},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    std::string list;
    for (const std::string& s : c.open) list += (list.empty() ? "" : ",") + s;
    DVSlotData::getInstance()->insertSlotListMap(parsed("[" + list + "]"));
    LobbyModel::getInstance()->setSlotRank(ranks(all));
    const engine::RefPtr<LobbyScene> scene(LobbyScene::create());
    ASSERT_TRUE(scene);
    const auto* view = scene->getRootNode()->child<engine::ScrollView>("slots");
    const auto& cells = view->inner()->children();
    ASSERT_EQ(cells.size(), c.cells.size());
    for (size_t i = 0; i < cells.size(); ++i) {
      const LobbyItem* item = cells[i]->userData<LobbyItem>();
      EXPECT_EQ(item ? item->getKind() : 0, c.cells[i].kind) << i;
      EXPECT_EQ(cells[i]->position(), c.cells[i].at) << i;
      EXPECT_EQ(dynamic_cast<engine::Widget*>(cells[i].get())->enabled(), c.cells[i].open) << i;
    }
    EXPECT_EQ(view->inner()->size().w, c.width);
  }
}

TEST_F(Lobby, AMachineThatCouldNotBeEnteredCanBeTriedAgain) {
  ASSERT_TRUE(openLobby());
  const struct {
    int kind;
    const char* fault;
  } cases[] = {
      {kSocketMachine, "cut&path=70000&count=9"},
      {kSocketMachine, "otheruser"},
      {kHttpMachine, "sign&path=/hlimit/login.php&count=9"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.fault);
    fault(c.fault);
    ASSERT_TRUE(touch(c.kind));
    until([] { return box() != nullptr || on<SlotLoadingScene>(); }, 40);
    EXPECT_FALSE(on<SlotLoadingScene>());
    fault("none");
    if (engine::Node* shown = box()) {
      wait(0.5f);
      for (const char* name : {"btnOk", "btnYes", "btn1"}) {
        if (engine::Node* button = buttonOfBox(name)) h->tap(button);
      }
      EXPECT_TRUE(until([shown] { return box() != shown; }, 5));
    }
    wait(1);
    if (on<LobbyScene>()) touch(c.kind);
    ASSERT_TRUE(until([] { return room() != nullptr; }));
    ASSERT_TRUE(until(ready));
    h->tap(room()->getTopLayer()->child("toLobbyBtn"));
    ASSERT_TRUE(reachLobby());
    ASSERT_TRUE(until([] { return on<LobbyScene>()->getRootNode() != nullptr; }));
  }
}

TEST_F(Lobby, ThePlayerComesBackToTheSamePlace) {
  ASSERT_TRUE(openLobby());
  wait(1);
  h->tap(lobbyNode("sideMenuLayer/btnOpen"));
  wait(1);
  h->tap(lobbyNode("sideMenuLayer/btnClassic"));
  wait(0.2f);
  EXPECT_FALSE(dynamic_cast<engine::Widget*>(lobbyNode("sideMenuLayer/btnClassic"))->enabled());
  ASSERT_TRUE(touch(kSocketMachine));
  ASSERT_TRUE(until([] { return room() != nullptr; }));
  ASSERT_TRUE(until(ready));
  fault("badjson&path=/api/mobile_info.php&count=2");  // the cover stays up meanwhile
  h->tap(room()->getTopLayer()->child("toLobbyBtn"));
  ASSERT_TRUE(reachLobby());
  ASSERT_TRUE(until([] { return on<LobbyScene>()->getRootNode() != nullptr; }));
  EXPECT_FALSE(dynamic_cast<engine::Widget*>(lobbyNode("sideMenuLayer/btnClassic"))->enabled());
  EXPECT_TRUE(touch(kSocketMachine));
}

}  // namespace
