// Evenings at the machines: hundreds of spins as a restless player makes them, with all that can happen in between.
// After each one the counter, the player's record and the server's books agree. QUILLORA_SPINS sets their number.
#include <random>

#include "base/numbers.h"
#include "slot/animated/lwf_slot_machine.h"
#include "slot/animated/spine_slot_machine.h"
#include "tests/slot/room/room_visit.h"

namespace {

int spinsWanted() {
  const char* wanted = std::getenv("QUILLORA_SPINS");
  return wanted ? std::atoi(wanted) : 300;
}

enum class Base { Classic, Movie, Skeleton };

class LongRun : public RoomVisit, public testing::WithParamInterface<std::pair<int, Base>> {
 protected:
  static int kind() { return GetParam().first; }
  LongRun() {
    if (GetParam().second == Base::Movie) SlotMachineFactory::getInstance()->add<LWFSlotMachine>(kind());
    if (GetParam().second == Base::Skeleton) SlotMachineFactory::getInstance()->add<SpineSlotMachine>(kind());
    listeners_.on(SlotScene::kAnswered, [this](engine::Event&) { ++spins; });
  }

  int pick(int below) { return static_cast<int>(luck_() % static_cast<unsigned>(below)); }
  bool oneIn(int n) { return pick(n) == 0; }

  // Closes whatever waits for a tap, until the player may spin again.
  bool settle(float seconds) {
    for (float left = seconds; left > 0; left -= 0.5f) {
      if (until(ready, 0.5f)) return true;
      if (shown("autoStopBtn")) tap("autoStopBtn");
      for (const char* name : {"okBtn", "btnOk", "btn1"})
        if (engine::Node* button = buttonOfBox(name)) h->tap(button);
      engine::Node* notice = room() ? room()->getSlotPannel()->child("freeSpinNotice") : nullptr;
      if (notice && notice->visible()) h->tap(notice->child("spinBtn"));
      if (oneIn(3)) h->tap(kReels);
    }
    return false;
  }

  void spin() {
    static constexpr const char* kResults[] = {"win", "bigwin", "freespin:2", "freespin:4", "jackpot", "levelup"};
    if (oneIn(6)) script(told("script", kResults[pick(std::size(kResults))]));
    tap("spinBtn");
    wait(static_cast<float>(pick(30)) * 0.1f);
    for (int taps = pick(3); taps > 0; --taps) {
      h->tap(kReels);
      wait(static_cast<float>(pick(10)) * 0.1f);
    }
  }
  void spinInTrouble() {
    static constexpr const char* kSocket[] = {"cut&path=60006", "late&ms=30&path=60006", "cut"};
    static constexpr const char* kHttp[] = {"status&status=503&path=/hlimit/slot/spin.php",
                                            "late&ms=30&path=/hlimit/slot/spin.php"};
    const char* what = kind() == kHttpMachine ? kHttp[pick(std::size(kHttp))] : kSocket[pick(std::size(kSocket))];
    fault(told("fault", what));
    spin();
  }
  void autoSpin() {
    told("auto", "");
    tap("autoBtn");
    wait(static_cast<float>(5 + pick(15)));
  }
  void changeBet() {
    told("bet", "");
    tap(oneIn(2) ? "betMinusBtn" : "betPlusBtn");
  }
  // Back to the lobby, where a friend helps out those who have lost it all, and in again.
  void comeBack() {
    told("visit", "");
    room()->requestLeaveScene(false, false);
    ASSERT_TRUE(until([this] { return engine::stage().running() == lobby; }, 30)) << story;
    if (coins() < 100000) control("set?user=" + player().getUserId() + "&coin=1000000");
    ASSERT_TRUE(enter(kind())) << story;
  }
  // Out in the middle of whatever is on show, as after a broken line, and in again.
  void runAway() {
    script(told("flight", "freespin:5"));
    tap("spinBtn");
    wait(static_cast<float>(pick(200)) * 0.1f);
    room()->requestLeaveScene(true, false);
    ASSERT_TRUE(until([this] { return engine::stage().running() == lobby; }, 30)) << story;
    // A series is many answers to one request, and frames wait for the first one only.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    wait(0.1f);
    open(kind());
    ASSERT_TRUE(until([] { return room() != nullptr; }, 30)) << story;
  }
  void powerCut() {
    told("power cut", "");
    tap("spinBtn");
    if (!until([] { return room()->getSlotMachine()->spinActive(); }, 5)) return;
    killServer();
    wait(static_cast<float>(pick(100)) * 0.1f);
    startServer();
  }
  void doSomething() {
    if (oneIn(100)) return powerCut();
    const int choice = pick(40);
    if (choice == 39) return runAway();
    if (choice < 2 || player().getCoin() < 50000) return comeBack();
    if (choice < 4) return autoSpin();
    if (choice < 8) return changeBet();
    if (choice < 10) return spinInTrouble();
    spin();
  }

  void checkBooks() {
    const jsonw::Document books = account();
    const int64_t coins = jsonw::GetInt64(books, "coin");
    int64_t booked = 0;
    for (const auto& row : jsonw::getObject(books, "ledger")->GetObject()) booked += jsonw::GetInt64(row.value, "coin");
    EXPECT_EQ(coins, booked) << story;
    EXPECT_EQ(player().getCoin(), static_cast<uint64_t>(coins)) << story;
    EXPECT_EQ(room()->getCoinText()->text(), getCurrencyString(static_cast<uint64_t>(coins))) << story;
  }

  const char* told(const char* what, const char* which) {
    ++deeds[what];
    story = (story + " " + what + " " + which).substr(story.size() > 300 ? 100 : 0);
    return which;
  }

  static constexpr engine::Vec2 kReels{667, 375};
  int spins = 0;
  std::map<std::string, int> deeds;
  std::string story;  // the last deeds

 private:
  std::mt19937 luck_{static_cast<unsigned>(kind())};
  engine::Listeners listeners_;
};

TEST_P(LongRun, EveryCoinIsAccountedFor) {
  ASSERT_TRUE(enter(kind()));
  while (spins < spinsWanted() && !HasFailure()) {
    doSomething();
    if (HasFatalFailure()) return;
    ASSERT_TRUE(settle(300)) << "nothing goes on after" << story;
    checkBooks();
  }
  std::printf("%d spins", spins);
  for (const auto& [what, times] : deeds) std::printf(", %s %d", what.c_str(), times);
  std::printf("; %s\n", jsonw::toJsonString(account()["ledger"]).c_str());
}

INSTANTIATE_TEST_SUITE_P(Machines, LongRun,
                         testing::Values(std::pair(kSocketMachine, Base::Classic),
                                         std::pair(kHttpMachine, Base::Classic),
                                         std::pair(kChoosingMachine, Base::Classic),
                                         std::pair(kHttpMachine, Base::Movie),
                                         std::pair(kHttpMachine, Base::Skeleton)));

}  // namespace
