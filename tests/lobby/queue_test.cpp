// What the player is told on the way into the lobby: in order, one at a time, and only what is due.
#include "base/times.h"
#include "lobby/lobby_scene.h"
#include "tests/slot/room/room_visit.h"
#include "ui/popups.h"

namespace {

constexpr const char* kNames[] = {"dailyBonus", "dailySpin", "inbox", "vipGradeDrop"};

class Queue : public RoomVisit {
 protected:
  Queue() {
    std::vector<PopupEntry> table;
    for (const char* name : kNames) {
      table.push_back({name, [this, name](const PopupArgs&) {
                         shown += std::string(shown.empty() ? "" : " ") + name;
                         return up = engine::make<PopupLayer>();
                       }});
    }
    registerPopups(table);
    const int64_t past = getTimeSec() - 100;
    player().setDailyBonusTime(past, 10);
    player().setDailySpinTime(past, 10);
    player().setChangeVipDropNoti(true);
    player().setInBoxInfo(parsed(R"({"kind": "allcount", "count": 0})"));  // as if the welcome gift were taken
  }
  ~Queue() override {
    for (const char* name : kNames) registerPopups({{name, [](const PopupArgs&) { return nullptr; }}});
  }
  void enter() {
    engine::stage().replace(LobbyScene::createScene());
    wait(0.5f);
  }
  void close() {
    up->closePopup();
    wait(0.5f);
  }

  std::string shown;
  PopupLayer* up = nullptr;
};

TEST_F(Queue, OneAfterTheOther) {
  player().setLevel(5);
  enter();
  EXPECT_EQ(shown, "dailyBonus");
  close();
  EXPECT_EQ(shown, "dailyBonus dailySpin");
  close();
  EXPECT_EQ(shown, "dailyBonus dailySpin vipGradeDrop");
  close();
  EXPECT_EQ(shown, "dailyBonus dailySpin vipGradeDrop");
}

TEST_F(Queue, NewcomersHearNothingOfClubs) {
  player().setLevel(4);
  enter();
  close();
  close();
  EXPECT_EQ(shown, "dailyBonus dailySpin");
}

TEST_F(Queue, APopupThatLeadsElsewhereEndsIt) {
  enter();
  up->dispatchLobbyPopupClearEvent();
  close();
  EXPECT_EQ(shown, "dailyBonus");
}

}  // namespace
