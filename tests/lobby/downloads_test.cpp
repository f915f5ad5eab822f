// A machine that does not ship with the game: fetched, cut off, fetched again, played and removed.
#include "lobby/loading_scene.h"
#include "lobby/lobby_scene.h"
#include "lobby/machine_notices.h"
#include "lobby/popups.h"
#include "model/dv_slot_data.h"
#include "net/url_downloader.h"
#include "tests/net/zip_maker.h"
#include "tests/slot/room/room_visit.h"

namespace {

constexpr char kFar[] = R"({"slots":[
  {"kind":8,"name":"Far Away","path":"far","image":"lobby/slot/melodyAlley.png","permanent":false,"release":1.5},
  {"kind":9,"name":"Demo Two","path":"demo","permanent":true,"release":1.0,"http":true}],"videopoker":{"kind":1}})";

class Downloads : public RoomVisit {
 protected:
  Downloads() {
    UrlDownloader::destroyInstance();  // it belongs to the folder of an earlier player
    std::vector<ZipFile> files;
    for (const char* name : {"MainLayer.json", "model.json", "symbols.plist", "symbols.webp"}) {
      files.push_back(
          {std::string("far/") + name, engine::files().read(world.folder + "/assets/demo/" + name).value()});
    }
    world.write("archives/far-1.50.zip", makeZip(files));
    world.write("assets/data/lobby.json", kFar);
    LobbyModel::destoryInstance();
    LobbyModel::getInstance()->setSlotRank(
        parsed(R"({"popular":{"a":{"kind":8,"spins":2},"b":{"kind":9,"spins":1}}})"));
    DVSlotData::getInstance()->insertSlotListMap(parsed(R"([{"kind":8},{"kind":9}])"));
    engine::stage().replace(LobbyScene::createScene());
    h->frames(120);
  }
  ~Downloads() override { UrlDownloader::destroyInstance(); }

  static LobbyScene* lobbyScene() { return dynamic_cast<LobbyScene*>(SceneResource::getInstance()->getCurrentScene()); }
  static engine::Node* badge() { return lobbyScene()->showMachine(8)->child("downloadLayer"); }
  static bool offered() { return badge()->visible() && badge()->child("downloadBtn")->visible(); }
  static bool here() { return UrlDownloader::getInstance()->isExistResource("far"); }
  void touchTile() { h->tap(lobbyScene()->showMachine(8)); }
  void holdTile(float seconds) {
    const engine::Rect tile = lobbyScene()->showMachine(8)->worldBox();
    const engine::Vec2 middle{tile.x + tile.w / 2, tile.y + tile.h / 2};
    h->drag(middle, middle, static_cast<int>(seconds * 60));
  }
  bool sentBack(float seconds) {  // to the lobby, with a word about it
    const bool back = until([] { return buttonOfBox("btnOk") != nullptr; }, seconds) && press("btnOk") &&
                      until([] { return lobbyScene() && lobbyScene()->getRootNode(); });
    wait(1);
    return back;
  }
  void look(const std::string& name) {  // with LOOK set to a folder, a picture goes there
    if (const char* folder = std::getenv("LOOK")) h->shot(std::string(folder) + "/" + name + ".png");
  }
  void say(int state) {
    UrlDownloadEvent news{.state = state, .resourceName = "far"};
    engine::raise("SLOT::DN::PROGRESS", news);
  }
};

TEST_F(Downloads, FromTheFirstTouchToTheLast) {
  ASSERT_TRUE(offered());
  for (const char* what : {"cut", "badzip", "outzip"}) {
    SCOPED_TRACE(what);
    fault(what + std::string("&path=/drovantica/mobile/far-1.50.zip"));
    touchTile();
    EXPECT_FALSE(offered());
    ASSERT_TRUE(until(offered)) << "it can be tried again";
    EXPECT_FALSE(here());
  }

  touchTile();
  ASSERT_TRUE(until([] { return !badge()->visible(); }));
  EXPECT_TRUE(here());
  EXPECT_FALSE(room());

  holdTile(2.5f);  // too short to remove, so it is a touch
  ASSERT_TRUE(until([] { return room() != nullptr; }));
  ASSERT_TRUE(until(ready));
  h->tap(room()->getTopLayer()->child("toLobbyBtn"));
  ASSERT_TRUE(until([] { return lobbyScene() && lobbyScene()->getRootNode(); }));
  wait(1);

  holdTile(3.5f);
  ASSERT_TRUE(press("cancelBtn"));
  EXPECT_TRUE(here());
  wait(1);
  holdTile(3.5f);
  ASSERT_TRUE(press("okBtn"));
  EXPECT_FALSE(here());
  EXPECT_TRUE(offered());
  EXPECT_TRUE(until([] { return !box(); }, 2)) << "it asks once";
}

// The largest number that the asset compiler gives: it must not be rounded to the one before.
TEST_F(Downloads, AnotherReleaseIsFetchedAnewOnce) {
  touchTile();
  ASSERT_TRUE(until(here));
  const std::string release = R"("release":16777216.0)";
  std::string catalogue = kFar;
  world.write("assets/data/lobby.json", catalogue.replace(catalogue.find(R"("release":1.5)"), 13, release));
  world.write("archives/far-16777216.00.zip", makeZip({{"far/model.json", "{" + release + "}"}}));
  const auto start = [this] {
    LobbyModel::destoryInstance();
    engine::stage().replace(LoadingScene::createScene(false));
    ASSERT_TRUE(until([] { return lobbyScene() && lobbyScene()->getRootNode(); }));
    wait(1);
  };
  for (const char* older : {"1.3", "16777215.0"}) {
    SCOPED_TRACE(older);
    world.write("resources/far/model.json", R"({"release":)" + std::string(older) + "}");
    start();
    EXPECT_FALSE(here());
    ASSERT_TRUE(offered());
    touchTile();
    ASSERT_TRUE(until(here));
    start();
    EXPECT_TRUE(here());
  }
}

// As a power cut leaves it when the disk has not been told to write: the names are there, and nothing in them.
TEST_F(Downloads, ADamagedMachineGoesAtOnceAndCanBeFetchedAgain) {
  for (const char* emptied : {"model.json", "MainLayer.json"}) {
    SCOPED_TRACE(emptied);
    touchTile();
    ASSERT_TRUE(until([] { return !badge()->visible(); }));
    world.write(std::string("resources/far/") + emptied, "");
    touchTile();
    ASSERT_TRUE(sentBack(20));
    EXPECT_FALSE(here());
    EXPECT_TRUE(offered());
  }
  touchTile();
  ASSERT_TRUE(until([] { return !badge()->visible(); }));
  fault("retcode&path=60006");  // the server's fault, not the machine's
  touchTile();
  ASSERT_TRUE(sentBack(70));
  EXPECT_TRUE(here());
  touchTile();
  EXPECT_TRUE(until(ready));
}

TEST_F(Downloads, TheBadgeTellsHowFarItIs) {
  const std::pair<int, const char*> cases[] = {{0, "0"}, {45, "45"}, {88, "88"}, {89, "99"}, {95, "99"}};
  for (const auto& [state, text] : cases) {
    say(state);
    EXPECT_EQ(badge()->child<engine::Label>("bmProgress")->text(), text);
    EXPECT_FALSE(offered());
    look("badge" + std::to_string(state));
  }
  say(UrlResource::Cancelled);
  EXPECT_TRUE(offered());
  EXPECT_FALSE(box());
}

TEST_F(Downloads, TickedMachinesAreRemoved) {
  registerPopups(lobbyPopups());
  touchTile();
  ASSERT_TRUE(until([] { return !badge()->visible(); }));
  openPopup("removeSlots");
  ASSERT_TRUE(press("deleteBtn"));
  EXPECT_TRUE(here()) << "nothing was ticked";
  ASSERT_TRUE(press("layout1"));
  look("ticked");
  ASSERT_TRUE(press("deleteBtn"));
  EXPECT_FALSE(here());
  EXPECT_FALSE(buttonOfBox("layout1"));
  EXPECT_TRUE(offered());
}

TEST_F(Downloads, AFullDiskIsToldAndWhatCanGo) {
  say(UrlResource::NoStorage);
  EXPECT_TRUE(offered());
  ASSERT_TRUE(until([] { return buttonOfBox("noBtn") != nullptr; }));
  EXPECT_FALSE(buttonOfBox("okBtn")) << "nothing can go";
  ASSERT_TRUE(press("noBtn"));
  touchTile();
  ASSERT_TRUE(until([] { return !badge()->visible(); }));
  presentPopup(SlotStorageNotiLayer::create());
  ASSERT_TRUE(press("okBtn"));
  EXPECT_TRUE(press("closeBtn"));
}

}  // namespace
