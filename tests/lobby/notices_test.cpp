// The lobby's popups: each opens over its own scene file, and its buttons answer what they say. With LOOK set to a
// folder, pictures of all of them go there.
#include "base/times.h"
#include "engine/io/store.h"
#include "lobby/lobby_notices.h"
#include "lobby/machine_notices.h"
#include "lobby/popups.h"
#include "lobby/web_popup_layer.h"
#include "tests/paths.h"
#include "tests/slot/room/room_visit.h"

namespace {

class Notices : public RoomVisit {
 protected:
  Notices() {
    world.write("assets/data/lobby.json", R"({"slots":[{"kind":27,"name":"Glimmerwood","path":"glimmerwood",
      "image":"lobby/slot/melodyAlley.png"}],"videopoker":{"kind":1}})");
    LobbyModel::destoryInstance();
    item = LobbyModel::getInstance()->getItem(27);
  }
  engine::Node* stage() { return engine::stage().running(); }
  void look(const std::string& name) {
    if (const char* folder = std::getenv("LOOK")) h->shot(std::string(folder) + "/" + name + ".png");
  }
  static void webPopup(int id, const char* version, int rule, const char* box) {
    GameUser::getInstance()->getWebPopupInfo().push_back({.idx = id,
                                                          .move = 2,
                                                          .appVersion = version,
                                                          .placeholder = box,
                                                          .localPath = assetsDir() + "/lobby/slot/melodyAlleyBg.png",
                                                          .roundType = rule});
  }
  const LobbyItem* item = nullptr;
};

TEST_F(Notices, EachButtonAnswers) {
  const struct {
    const char* name;
    std::function<PopupLayer*()> create;
    std::vector<std::pair<const char*, int>> buttons;
  } cases[] = {
      {"remove", [&] { return SlotRemoveLayer::create(item); }, {{"okBtn", 1}, {"cancelBtn", 0}, {"closeBtn", 0}}},
      {"complete",
       [&] { return SlotDownloadComplete::create(item); },
       {{"okBtn", 1}, {"cancelBtn", 0}, {"closeBtn", 0}}},
      {"storage", [] { return SlotStorageNotiLayer::create(); }, {{"noBtn", 0}}},
      {"new", [] { return SlotNewLayer::create(27); }, {{"playBtn", 1}, {"closeBtn", 0}}},
      {"soon", [] { return SlotCommingSoonLayer::create(27); }, {{"okBtn", 0}}},
      {"welcome",
       [] {
         return createPopup("welcomeBack", {{"pay", 150'000}});
       },
       {{"collectBtn", 0}}},
      {"freespin", [] { return MissingFreespinLayer::create(); }, {{"playBtn", 1}}},
      {"list", [] { return createPopup("removeSlots"); }, {{"closeBtn", 0}}},
  };
  registerPopups(lobbyPopups());
  for (const auto& c : cases) {
    for (const auto& [button, result] : c.buttons) {
      SCOPED_TRACE(std::string(c.name) + " " + button);
      int answer = -1;
      PopupLayer* popup = c.create();
      ASSERT_TRUE(popup);
      presentPopup(
          popup, [&answer](int r) { answer = r; }, stage());
      wait(0.5f);
      look(c.name);
      ASSERT_TRUE(popup->child("board") || popup->children().front()->child(button));
      h->tap(popup->children().front()->child(button));
      wait(0.2f);
      EXPECT_EQ(answer, result);
    }
  }
  EXPECT_FALSE(SlotNewLayer::create(-1));
  EXPECT_FALSE(SlotCommingSoonLayer::create(28)) << "not in the catalogue";
}

TEST_F(Notices, TheUpdateNoticeStays) {
  UpdateAppLayer* popup = UpdateAppLayer::create();
  ASSERT_TRUE(popup);
  presentPopup(popup, {}, stage());
  wait(0.5f);
  look("update");
  h->tap(popup->children().front()->child("updateBtn"));
  wait(0.5f);
  EXPECT_TRUE(popup->parent());
}

// The installed version is 2.0.6.
TEST_F(Notices, WebPopupsShowWhenTheyMay) {
  const struct {
    const char* version;
    int rule;
    bool shown;
  } cases[] = {{"2.0.6", 0, true}, {"2.0.7", 0, false}, {"2.0.7", 1, true}, {"2.0.5", 1, false}, {"", 0, true}};
  int id = 0;
  for (const auto& c : cases) {
    GameUser::getInstance()->getWebPopupInfo().clear();
    webPopup(++id, c.version, c.rule, "");
    EXPECT_EQ(WebPopupLayer::create() != nullptr, c.shown) << c.version << " rule " << c.rule;
    EXPECT_FALSE(WebPopupLayer::create()) << "offered twice";
  }
}

TEST_F(Notices, OneLayerShowsAllWebPopups) {
  auto& popups = GameUser::getInstance()->getWebPopupInfo();
  popups.clear();
  webPopup(1, "", 0, "");
  popups.front().localPath = "not/here/yet.png";
  webPopup(2, "", 0, "box");
  webPopup(3, "", 0, "");
  int closed = 0;
  PopupLayer* popup = WebPopupLayer::create();
  ASSERT_TRUE(popup);
  presentPopup(
      popup, [&closed](int) { ++closed; }, stage());
  wait(0.5f);
  look("web");
  engine::Node* file = popup->children().front().get();
  h->tap(file->child("exposureButton"));
  h->tap(file->child("close"));
  wait(0.5f);
  EXPECT_EQ(closed, 0);
  EXPECT_FALSE(file->child("exposureButton")->visible()) << "the third one has no box";
  h->tap(file->child("close"));
  wait(0.5f);
  EXPECT_EQ(closed, 1);
  for (WebPopupInfo& p : popups) p.doneShow = p.doneMove = false;  // the next login
  EXPECT_FALSE(WebPopupLayer::create()) << "one is hidden for a day, one for good";
  engine::store().setText("OnedayExposure2", std::to_string(getTimeSec() - 1));
  EXPECT_TRUE(WebPopupLayer::create());
}

}  // namespace
