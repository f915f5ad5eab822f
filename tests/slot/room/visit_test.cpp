// Whole visits to the machine rooms: spins, bets, auto-spin, broken answers, and every way out.
#include <malloc.h>

#include "model/lucky_vault_data.h"
#include "session/web_request.h"
#include "tests/slot/room/room_visit.h"
#include "ui/message_layer.h"
#include "ui/popups.h"

namespace {

// Adds the steps that the tests share: reading bets and charges, going home, and winning and
// starting a free series. It is not bound to one machine, as some tests open the HTTP one from
// here too.
class SocketRoom : public RoomVisit {
 protected:
  using RoomVisit::RoomVisit;
  int64_t bet() const { return SlotModel::getInstance()->getTotalBet(); }
  // A charge lowers the ledger's entry, so the sign is turned: one spin at 3000 raises this by
  // 3000. Tests use the difference between two readings.
  int64_t bets() { return -jsonw::GetInt64(jsonw::getObject(account()["ledger"], "bet"), "coin"); }  // charged so far
  bool inLobby() {
    return until([this] { return engine::stage().running() == lobby; }, 30);
  }
  void home() { h->tap(room()->getTopLayer()->child("toLobbyBtn")); }
  void winSeries(int spins) {  // up to its notice
    script("freespin:" + std::to_string(spins));
    tap("spinBtn");
    awaitNotice();
  }
  void awaitNotice() {
    // A failed ASSERT ends this function and not the test that called it, which goes on with its
    // next line.
    ASSERT_TRUE(until([] { return room()->getSlotPannel()->child("freeSpinNotice")->visible(); }, 30));
    wait(1);
  }
  void startSeries() { h->tap(room()->getSlotPannel()->find("freeSpinNotice/spinBtn")); }
  static void setPatience(int ms) {  // of the client with a silent server
    // The socket is a singleton, so these times stay until they are set again. A test that
    // shortens them has to restore them before it asks for an answer that should arrive.
    GameSocket::getInstance()->setAnswerTimeout(ms);
    GameSocket::getInstance()->setReceiveTimeout(ms);
  }
};
class HttpRoom : public SocketRoom {};
class NarrowRoom : public SocketRoom {
 protected:
  NarrowRoom() : SocketRoom(true) {}
};
class FirstRoom : public SocketRoom {
 protected:
  FirstRoom() : SocketRoom(false, true) {}
};

TEST_F(SocketRoom, TwoQuickTapsAreOneSpin) {
  ASSERT_TRUE(enter(kSocketMachine));
  const int64_t before = coins();
  EXPECT_EQ(before, 1000000);
  EXPECT_EQ(bet(), 3000) << "the highest bet below a seventieth of the coins";
  // Two results are ready although one spin is expected. If the second tap counted, the coins
  // would fall by 6000 and not by 3000.
  script("lose lose");
  tap("spinBtn");
  tap("spinBtn");
  EXPECT_FALSE(lit("spinBtn") || lit("betMinusBtn") || lit("payTableBtn"));
  EXPECT_TRUE(lit("stopBtn"));
  ASSERT_TRUE(spun());
  EXPECT_EQ(coins(), before - bet());
  EXPECT_EQ(player().getCoin(), static_cast<uint64_t>(coins()));

  // The reels themselves are a spin button, and a stop button.
  const engine::Vec2 reels{667, 375};
  h->tap(reels);
  ASSERT_TRUE(until([] { return room()->getSlotMachine()->spinActive(); }, 5));
  wait(0.6f);
  h->tap(reels);
  ASSERT_TRUE(spun(3)) << "hurried";
  h->tap(reels, true);
  wait(0.5f);
  EXPECT_TRUE(ready()) << "a double click that stops the reels does not turn them again";
  // Two spins have been paid, one from the button and one from the reels: 1000000 - 2 * 3000 =
  // 994000. A spin from the double click would bring it to 991000.
  EXPECT_EQ(coins(), before - 2 * bet());
}

TEST_F(SocketRoom, AFreeSpinOfNoSeriesLeavesAWayOn) {
  ASSERT_TRUE(enter(kSocketMachine));
  jsonw::Document answer;
  engine::Listeners listeners;
  listeners.on("slotSpinEvent", [&](engine::Event& e) {
    // Keeps the first answer alone, as a deep copy with this document's own allocator, since the
    // event's data belongs to whoever raised it. The check also keeps answer from being copied
    // into itself when it is raised below.
    if (answer.IsNull()) answer.CopyFrom(*e.data<jsonw::Document>(), answer.GetAllocator());
  });
  script("lose");
  tap("spinBtn");
  ASSERT_TRUE(spun());
  // AddMember does not replace a member; without the removal the answer would hold freeindx twice.
  answer.RemoveMember("freeindx");
  answer.AddMember("freeindx", 1000, answer.GetAllocator());
  // Reaches the room as a server's answer would, but no series is running that the free spin could
  // belong to.
  engine::raise("slotSpinEvent", answer);
  ASSERT_TRUE(until([] { return room()->getSlotMachine()->spinActive(); }, 5));
  // Either end will do, lit controls or a box to tap. A room that stays stuck is the failure.
  EXPECT_TRUE(until([] { return ready() || box(); }, 60));
}

TEST_F(SocketRoom, NoSpinWithoutABet) {
  ASSERT_TRUE(enter(kSocketMachine));
  // The total bet follows from the pay lines, so without them it is 0.
  SlotModel::getInstance()->clearPayLine();
  ASSERT_EQ(bet(), 0);
  tap("spinBtn");
  EXPECT_TRUE(lit("spinBtn") && !shown("stopBtn"));
}

TEST_F(SocketRoom, TheLastCoins) {
  // Set before the room opens, because the first bet is chosen to fit the coins. 31 coins pay for
  // one bet of 30 and leave 1.
  control("set?user=" + player().getUserId() + "&coin=31");
  ASSERT_TRUE(enter(kSocketMachine));
  ASSERT_EQ(bet(), 30);
  script("lose");
  tap("autoBtn");
  ASSERT_TRUE(until([this] { return player().getCoin() == 1; }, 20));
  ASSERT_TRUE(spun(10)) << "auto-spin ends by itself";
  EXPECT_TRUE(shown("autoBtn") && !shown("autoStopBtn"));
  tap("spinBtn");
  // One coin does not pay for a bet of 30, so the tap may neither charge nor leave a box open,
  // which ready would notice.
  wait(1);
  EXPECT_TRUE(ready());
  EXPECT_EQ(coins(), 1);
}

TEST_F(SocketRoom, ASpinThatTurnsMayWinTheNextBet) {
  control("set?user=" + player().getUserId() + "&coin=31");
  ASSERT_TRUE(enter(kSocketMachine));
  script("win");
  tap("spinBtn");
  ASSERT_TRUE(until([] { return room()->getSlotMachine()->spinActive(); }, 5));
  // After the bet 1 coin of the 31 is left, too little for another 30. Auto-spin can be switched
  // on all the same, as the spin that still turns may win enough.
  tap("autoBtn");
  EXPECT_TRUE(shown("autoStopBtn") && !lit("betPlusBtn"));
  tap("autoStopBtn");
  EXPECT_TRUE(spun());
}

// The server's total already holds what the level gives.
TEST_F(SocketRoom, TheProfileComesWhileALevelIsWon) {
  ASSERT_TRUE(enter(kSocketMachine));
  script("levelup");
  tap("spinBtn");
  ASSERT_TRUE(until([] { return room()->getSlotMachine()->spinActive(); }, 5));
  // Asked for while the reels turn, so the new total can arrive before the level is shown. Adding
  // the level's coins on top of that total would count them twice, and the client would end above
  // the server.
  ASSERT_TRUE(WebRequest::requestUserInfo());
  ASSERT_TRUE(spun());
  EXPECT_EQ(player().getLevel(), 2);
  EXPECT_EQ(player().getCoin(), static_cast<uint64_t>(coins()));
}

TEST_F(SocketRoom, AutoSpinUntilItIsStopped) {
  ASSERT_TRUE(enter(kSocketMachine));
  const int64_t before = coins();
  // Four results for a stop after the second bet, so a spin too many is a plain loss and shows in
  // the coins.
  script("lose lose lose lose");
  tap("autoBtn");
  ASSERT_TRUE(until([&] { return player().getCoin() == static_cast<uint64_t>(before - 2 * bet()); }, 30));
  EXPECT_FALSE(lit("spinBtn") || lit("betPlusBtn"));
  tap("autoStopBtn");
  ASSERT_TRUE(spun(20));
  // The spin that was turning is over and paid. Three more seconds may not bring another charge.
  const int64_t after = coins();
  wait(3);
  EXPECT_EQ(coins(), after);
  EXPECT_TRUE(ready());
}

TEST_F(SocketRoom, ASpinBeginsOnceTheBetIsAnswered) {
  const struct {
    int kind;
    const char *path, *button;
  } cases[] = {
      {kSocketMachine, "60006", "spinBtn"},
      {kSocketMachine, "60006", "autoBtn"},
      {kHttpMachine, "/hlimit/slot/bet.php", "spinBtn"},
      {kHttpMachine, "/hlimit/slot/bet.php", "autoBtn"},
  };
  // The cases share one player and one server. Each starts with the coins that the last one left,
  // so before is read anew, and each has to end in the lobby, where open expects to begin.
  for (const auto& c : cases) {
    ASSERT_TRUE(enter(c.kind));
    const uint64_t before = player().getCoin();
    script("lose");
    // With 50 ms of delay the bet is still unanswered when the button is tapped. The tap has to be
    // remembered, not lost: coins fall once the spin begins.
    fault(std::string("late&ms=50&path=") + c.path);
    tap("betMinusBtn");
    tap(c.button);
    EXPECT_TRUE(until([&] { return player().getCoin() < before; }, 10)) << c.kind << " " << c.button;
    // Auto-spin would go on turning, and the spin button would not light for spun.
    if (shown("autoStopBtn")) tap("autoStopBtn");
    ASSERT_TRUE(spun());
    home();
    ASSERT_TRUE(inLobby());
  }
}

TEST_F(SocketRoom, WhateverIsTappedTheBetButtonsLightOnceTheBetIsAnswered) {
  const struct {
    int kind;
    const char* path;
  } cases[] = {{kSocketMachine, "60006"}, {kHttpMachine, "/hlimit/slot/bet.php"}};
  for (const auto& c : cases) {
    ASSERT_TRUE(enter(c.kind));
    const int64_t before = bet();
    fault(std::string("late&ms=500&path=") + c.path);
    tap("betMinusBtn");
    tap("autoBtn");
    // Switched on and off again before the bet is answered, auto-spin leaves no spin waiting. The
    // spin button is back in sight, but the other buttons have to stay dark for the 500 ms that
    // the answer takes.
    tap("autoStopBtn");
    EXPECT_TRUE(shown("spinBtn") && !lit("betPlusBtn") && !lit("payTableBtn")) << c.kind;
    ASSERT_TRUE(until(ready, 30)) << c.kind;
    EXPECT_LT(bet(), before) << c.kind;
    tap("betPlusBtn");
    EXPECT_TRUE(until([&] { return bet() == before && ready(); }, 10)) << c.kind;
    home();
    ASSERT_TRUE(inLobby());
  }
}

TEST_F(SocketRoom, ASpinThatWaitsForTheBetDoesNotStartBehindAPopup) {
  ASSERT_TRUE(enter(kSocketMachine));
  const int64_t before = coins();
  tap("betMinusBtn");
  tap("spinBtn");
  showMessage("You have won a level.");
  wait(1);
  ASSERT_TRUE(box());
  // The bet itself goes through, from 3000 to 1500. The spin that waited for it is what the box
  // holds back.
  EXPECT_EQ(bet(), 1500);
  EXPECT_EQ(coins(), before);
}

TEST_F(SocketRoom, BetsThatTheServerRefuses) {
  ASSERT_TRUE(enter(kSocketMachine));
  EXPECT_FALSE(part("betPlusBtn")->bright()) << "there is no higher one";
  tap("betMinusBtn");
  EXPECT_FALSE(lit("spinBtn"));
  ASSERT_TRUE(spun(5));
  EXPECT_EQ(bet(), 1500);
  const std::string text = dynamic_cast<engine::Label*>(part("totalBetText"))->text();

  const int64_t before = coins();
  // The refused step would have gone below 1500. Bet and text have to stand at 1500 afterwards,
  // and the spin tapped in the meantime is dropped together with the refusal.
  fault("retcode&path=60006");
  tap("betMinusBtn");
  tap("spinBtn");
  ASSERT_TRUE(spun(5));
  EXPECT_EQ(bet(), 1500) << "what stands there is what a spin costs";
  EXPECT_EQ(coins(), before) << "the player has asked for a cheaper one";
  EXPECT_EQ(dynamic_cast<engine::Label*>(part("totalBetText"))->text(), text);
}

TEST_F(SocketRoom, OthersHaveASayInTheBet) {
  ASSERT_TRUE(enter(kSocketMachine));
  room()->setChangeBetCallback([](int) { return false; });  // a machine that asks the player first
  tap("betMinusBtn");
  EXPECT_EQ(bet(), 3000);
  // Goes past the callback that has just stopped the button, so a machine can make the change
  // itself once the player has agreed. Here it takes 3000 down to 1500.
  EXPECT_TRUE(room()->requestChangeBet(0));
  wait(0.5f);
  EXPECT_EQ(bet(), 1500);
  room()->setChangeBetCallback({});

  engine::Listeners event;
  // The listener answers through the event's data and sets a floor of 1500 for this machine. The
  // minus button then leaves 1500 as it is, while plus still goes up to 3000.
  event.on(SlotScene::kLeastBet, [](engine::Event& e) {
    if (e.data<LeastBet>()->kind == kSocketMachine) e.data<LeastBet>()->total = 1500;
  });
  tap("betMinusBtn");
  ASSERT_TRUE(spun(5));
  EXPECT_EQ(bet(), 1500) << "less would not count";
  tap("betPlusBtn");
  ASSERT_TRUE(spun(5));
  EXPECT_EQ(bet(), 3000);
}

// Whatever becomes of an answer: the player spins on, or is led out; nothing is charged twice.
TEST_F(SocketRoom, EveryBrokenSpinHasAWayOn) {
  // charges is the number of bets of 3000 that the ledger must show at the end. It is 1 where the
  // spin was played and its answer was lost or spoilt, even if the client had to ask again, and 0
  // where the server refused. A button means that its box leads to the lobby.
  const struct {
    const char *fault, *button;  // null: the player spins on
    int charges;
  } cases[] = {
      {"cut", nullptr, 1},    {"half", nullptr, 1},    {"late&ms=500", nullptr, 1}, {"cut&count=3", "btn2", 1},
      {"retcode", "btn1", 0}, {"badjson", "btnOk", 1}, {"empty", "btnOk", 1},
  };
  for (const auto& c : cases) {
    ASSERT_TRUE(enter(kSocketMachine)) << c.fault;
    const int64_t before = bets();
    script("lose");
    fault(std::string(c.fault) + "&path=60006");
    // At 200 ms the client gives up before the answer that is 500 ms late. Cases with a button
    // keep the usual patience.
    if (!c.button) setPatience(200);
    tap("spinBtn");
    if (c.button) {
      EXPECT_TRUE(press(c.button)) << c.fault;
    } else {
      EXPECT_TRUE(until([] { return !RequestManager::getInstance()->isLogined(); })) << c.fault;
      // Not before the link has been given up: with ten seconds of patience the late answer would
      // simply arrive, and nothing would be broken.
      setPatience(10000);
      EXPECT_TRUE(spun(60)) << c.fault;
      home();
    }
    EXPECT_TRUE(inLobby()) << c.fault;
    EXPECT_EQ(bets() - before, c.charges * 3000) << c.fault;
    // A refused spin may leave its result unused, and the next case would then begin with one too
    // many.
    control("next?user=" + player().getUserId() + "&script=");
    // Makes the next case log in on a new connection.
    RequestManager::getInstance()->disconnect(false);
  }
}

TEST_F(SocketRoom, TheServerDiesAndComesBack) {
  ASSERT_TRUE(enter(kSocketMachine));
  const int64_t before = coins();
  script("lose");
  tap("spinBtn");
  ASSERT_TRUE(until([] { return room()->getSlotMachine()->spinActive(); }, 5));
  // The reels turn already, so this spin has been charged and has to be in the database that is
  // put back. After the restart the coins show one bet less, not two.
  killServer();
  ASSERT_TRUE(press("btn1")) << "what has come is shown, then the player may try again";
  wait(1);
  startServer();
  ASSERT_TRUE(spun()) << "found without another tap";
  EXPECT_EQ(coins(), before - bet());

  killServer();
  // Now the server is gone before the tap, so the spin can be played only by the one that starts
  // next. No result was scripted for it, hence the comparison of client with server and not with a
  // fixed sum.
  tap("spinBtn");
  ASSERT_TRUE(press("btn1"));
  startServer();
  ASSERT_TRUE(spun());
  EXPECT_EQ(player().getCoin(), static_cast<uint64_t>(coins())) << "the spin that was asked for has been played";
  home();
  EXPECT_TRUE(inLobby());
}

// What a visit has taken it gives back.
TEST_F(SocketRoom, TheHundredthVisitNeedsNoMoreMemoryThanTheTenth) {
  const auto used = [] {
    // Large blocks are mapped outside the arenas, and uordblks alone would miss them.
    const struct mallinfo2 m = mallinfo2();
    return static_cast<int64_t>(m.uordblks + m.hblkhd);
  };
  // The heap is the server's and the workers' too. What is on its way just now falls out of the least of ten visits,
  // and what is made once, sooner or later (a connection, a thread's arena), out of the median. A leak is in every
  // step.
  std::vector<int64_t> least(10, INT64_MAX);
  for (size_t visit = 0; visit < 100; ++visit) {
    ASSERT_TRUE(enter(kSocketMachine)) << visit;
    script("win");
    tap("spinBtn");
    wait(1);
    ASSERT_TRUE(spun()) << visit;
    home();
    ASSERT_TRUE(inLobby()) << visit;
    wait(1);
    // Visits 0 to 9 share least[0], visits 90 to 99 least[9]. The start value INT64_MAX gives way
    // to the first measurement.
    least[visit / 10] = std::min(least[visit / 10], used());
  }
  std::vector<int64_t> steps;
  // Ten values give nine steps, so the median after sorting is steps[4], with four steps on either
  // side.
  for (size_t i = 1; i < least.size(); ++i) steps.push_back(least[i] - least[i - 1]);
  std::ranges::sort(steps);
  EXPECT_LT(steps[steps.size() / 2], 10 * 1024)
      << "a kilobyte for each visit may be the server's; growth in ten visits: " << testing::PrintToString(steps);
}

TEST_F(SocketRoom, LeavingAsksWhileTheReelsTurn) {
  ASSERT_TRUE(enter(kSocketMachine));
  script("lose lose");
  tap("spinBtn");
  ASSERT_TRUE(until([] { return room()->getSlotMachine()->spinActive(); }, 5));
  home();
  ASSERT_TRUE(press("btnNo"));
  EXPECT_TRUE(spun());
  tap("spinBtn");
  ASSERT_TRUE(until([] { return room()->getSlotMachine()->spinActive(); }, 5));
  h->key(engine::Key::Back);
  // A second key right behind the first may not spoil the question: one btnYes still has to lead
  // out.
  h->key(engine::Key::Back);
  ASSERT_TRUE(press("btnYes"));
  EXPECT_TRUE(inLobby());
  EXPECT_EQ(player().getPlace(), 0);
}

TEST_F(SocketRoom, AutoSpinWaitsForTheAnswerWhetherToLeave) {
  ASSERT_TRUE(enter(kSocketMachine));
  script("lose lose lose");
  tap("autoBtn");
  const auto turning = [] { return room()->getSlotMachine()->spinActive(); };
  ASSERT_TRUE(until(turning, 5));
  // The client's count once the reels turn, with the first bet already taken. The name hides the
  // method coins(), which would ask the server.
  const uint64_t coins = player().getCoin();
  home();
  // The spin under way may come to its end, but the next one may not be charged while the question
  // is up.
  wait(15);
  EXPECT_EQ(player().getCoin(), coins);
  ASSERT_TRUE(press("btnNo"));
  EXPECT_TRUE(until([&] { return player().getCoin() < coins; }, 5));
}

TEST_F(SocketRoom, NoBetOnTheWayOut) {
  ASSERT_TRUE(enter(kSocketMachine));
  const int64_t before = coins();
  // Holds up the answer to leaving, so the tap on the spin button falls into the gap between
  // asking to go and being gone.
  fault("late&ms=100&path=60006");
  home();
  tap("spinBtn");
  EXPECT_TRUE(inLobby());
  EXPECT_EQ(coins(), before);
}

TEST_F(SocketRoom, AnUnreadableAnswerOnTheWayOutLeadsOutToo) {
  ASSERT_TRUE(enter(kSocketMachine));
  fault("badjson&path=60006");
  home();
  EXPECT_TRUE(press("btnOk"));
  EXPECT_TRUE(inLobby());
}

TEST_F(SocketRoom, TheBackKeyWaitsForTheBetAndWorksAgain) {
  ASSERT_TRUE(enter(kSocketMachine));
  fault("late&ms=50&path=60006");
  tap("betMinusBtn");
  // The key comes before the bet is answered and is dropped, not saved up: the room has to be
  // there still when the controls are back. The second key then leaves.
  h->key(engine::Key::Back);
  ASSERT_TRUE(spun(5));
  ASSERT_TRUE(room());
  h->key(engine::Key::Back);
  EXPECT_TRUE(inLobby());
}

TEST_F(SocketRoom, TheLineBreaksBeforeAnythingIsAsked) {
  ASSERT_TRUE(enter(kSocketMachine));
  const int64_t before = coins();
  // Without a path the fault cuts the connection itself while nothing is being asked. The player
  // sees no box for it; the next tap, on spin or on the way home, has to bring the link back.
  fault("cut");
  ASSERT_TRUE(until([] { return !RequestManager::getInstance()->isLogined(); }));
  EXPECT_TRUE(ready());
  script("lose");
  tap("spinBtn");
  ASSERT_TRUE(spun());
  EXPECT_EQ(coins(), before - bet());
  fault("cut");
  ASSERT_TRUE(until([] { return !RequestManager::getInstance()->isLogined(); }));
  home();
  EXPECT_TRUE(inLobby());
}

TEST_F(SocketRoom, ASeriesEndsWithTheControlsBack) {
  ASSERT_TRUE(enter(kSocketMachine));
  winSeries(3);
  startSeries();
  ASSERT_TRUE(until([] { return shown("freeSpinLayer"); }, 10));
  EXPECT_FALSE(lit("spinBtn"));
  // The spin button stays dark during a series, so this waits until all three free games are over.
  ASSERT_TRUE(spun(120));
  EXPECT_FALSE(shown("freeSpinLayer"));
  EXPECT_EQ(player().getCoin(), static_cast<uint64_t>(coins()));
}

TEST_F(FirstRoom, ANewPlayerIsLedThroughASeries) {
  // Plain messages take the place of the guide and the end, so both can be closed with btnOk.
  const auto note = [](const PopupArgs&) { return MessageLayer::create(MessageLayer::Ok, ""); };
  registerPopups({{"tutorialGuide", note}, {"tutorialEnd", note}});
  const auto wayOut = [] { return room()->topNode<engine::Widget>("toLobbyBtn")->enabled(); };
  // Not enter: the guide's box keeps ready false, and the wait would last its full minute.
  open(kSocketMachine);
  ASSERT_TRUE(press("btnOk")) << "the guide";
  awaitNotice();
  EXPECT_FALSE(wayOut());
  startSeries();
  ASSERT_TRUE(until([] { return box() != nullptr; }, 120)) << "the end";
  press("btnOk");
  EXPECT_TRUE(inLobby());
  EXPECT_EQ(player().getCoin(), static_cast<uint64_t>(coins()));
  ASSERT_TRUE(enter(kSocketMachine)) << "without a guide";
  EXPECT_TRUE(wayOut());
}

// It looks out from behind the edge, and goes back.
TEST_F(NarrowRoom, AVaultThatCanBeOpened) {
  ASSERT_TRUE(enter(kSocketMachine));
  engine::Widget* silver = part("luckyVaultIconLayer/btnSilverVault");
  // Asks for the position at each call, as the icon's parent moves in and out. The narrow screen
  // is 1106 wide: 1140 lies beyond its edge, 1010 within.
  const auto x = [&] { return silver->parent()->position().x; };
  EXPECT_FALSE(silver->parent()->visible());
  LuckyVaultData::getInstance()->setLuckyVaultData(parsed(R"({"vault1":0,"vault2":3,"vault2_open":1,"vault3":1})"),
                                                   false);
  wait(1.1f);
  EXPECT_TRUE(silver->parent()->visible() && silver->visible());
  EXPECT_FALSE(shown("luckyVaultIconLayer/btnWoodVault"));
  EXPECT_EQ(x(), 1140);
  wait(2);
  EXPECT_EQ(x(), 1010);
  // While it peeks out by itself it takes no tap. The arrow further down brings it out again and
  // enables it.
  EXPECT_FALSE(silver->enabled());
  wait(4);
  EXPECT_EQ(x(), 1140);
  tap("luckyVaultIconLayer/btnArrowOpen");
  EXPECT_EQ(x(), 1010);
  EXPECT_TRUE(silver->enabled());
  // As a singleton it would show the same vault in the next test's room.
  LuckyVaultData::destroyInstance();
}

TEST_F(SocketRoom, MachinesThatCannotBeEntered) {
  const struct {
    const char *missing, *why;
  } cases[] = {{"assets/demo/MainLayer.json", "no room"}, {"assets/demo/model.json", "no model: after a minute"}};
  for (const auto& c : cases) {
    std::filesystem::remove(world.folder + "/" + c.missing);
    engine::dropSceneFile("demo/MainLayer.csb");
    // The loading scene is no SlotScene, so room() gives null. With a box up, ready stays false
    // and enter waits its full minute before press closes the box.
    EXPECT_FALSE(enter(kSocketMachine)) << c.why;
    EXPECT_TRUE(press("btnOk")) << c.why;
    EXPECT_TRUE(inLobby()) << c.why;
  }
}

TEST_F(HttpRoom, ASeriesGoesOnByItself) {
  ASSERT_TRUE(enter(kHttpMachine));
  const int64_t before = coins();
  script("lose");
  tap("spinBtn");
  ASSERT_TRUE(spun());
  EXPECT_EQ(coins(), before - bet());
  winSeries(3);
  startSeries();
  ASSERT_TRUE(spun(120));
  EXPECT_EQ(player().getCoin(), static_cast<uint64_t>(coins()));
  home();
  EXPECT_TRUE(inLobby()) << "nothing is owed: no question";
}

TEST_F(HttpRoom, ASeriesThatWasLeftIsPlayedToItsEnd) {
  ASSERT_TRUE(enter(kHttpMachine));
  winSeries(2);
  // Leaves from code while two free games are still owed; the button to the lobby would put a
  // question first.
  room()->requestLeaveScene(true, false);
  ASSERT_TRUE(inLobby());
  // enter returns once ready is true, which is after the two free games have been played without a
  // tap.
  ASSERT_TRUE(enter(kHttpMachine)) << "after the free games";
  EXPECT_EQ(player().getCoin(), static_cast<uint64_t>(coins()));
  home();
  EXPECT_TRUE(inLobby()) << "nothing is owed: no question";
}

TEST_F(HttpRoom, WhatASpinWinsAfterItsRoomWasLeftIsToldInTheNext) {
  ASSERT_TRUE(enter(kHttpMachine));
  const int64_t before = coins();
  script("bigwin");
  // Gives the player 200 ms to be out of the room before the spin is answered. The win then
  // reaches the client's coins in the lobby, where no room can show it.
  fault("late&ms=200&path=/hlimit/slot/spin.php");
  tap("spinBtn");
  home();
  ASSERT_TRUE(inLobby());
  ASSERT_TRUE(until([&] { return player().getCoin() > static_cast<uint64_t>(before); }));
  // The box with the news comes up in a different machine's room. It keeps ready false, so open is
  // used and the box is closed by hand.
  open(kSocketMachine);
  EXPECT_TRUE(press("btnOk"));
  EXPECT_TRUE(until(ready));
}

TEST_F(HttpRoom, GivingUpFreeGames) {
  ASSERT_TRUE(enter(kHttpMachine));
  winSeries(5);
  room()->requestLeaveScene(true, false);  // as after a broken line
  ASSERT_TRUE(inLobby());

  // The series goes on at once, and enter would come back only after its last game, with nothing
  // left to give up.
  open(kHttpMachine);
  ASSERT_TRUE(until([] { return shown("freeSpinLayer"); }, 20)) << "what was won goes on";
  home();
  ASSERT_TRUE(press("noBtn"));
  ASSERT_TRUE(room());
  home();
  ASSERT_TRUE(until([] { return buttonOfBox("yesBtn") != nullptr; }, 5));
  // The next game's answer is held up by 100 ms and yes is tapped when the reels stand, so giving
  // up can meet a request that is still open. Leaving then has to wait for that answer.
  fault("late&ms=100&path=/hlimit/slot/next.php");
  ASSERT_TRUE(until([] { return !room()->getSlotMachine()->spinActive(); }, 30));
  h->tap(buttonOfBox("yesBtn"));
  EXPECT_TRUE(inLobby()) << "once the next game has been answered";
  ASSERT_TRUE(enter(kHttpMachine));
  // A series that was still owed would start by itself within this second and darken the spin
  // button.
  wait(1);
  EXPECT_TRUE(ready()) << "they are gone";
}

TEST_F(HttpRoom, EveryBrokenSpinHasAWayOn) {
  const struct {
    const char *fault, *button;  // null: it is asked again
  } cases[] = {{"status&status=503", nullptr}, {"empty", "btn1"}, {"retcode", "btn1"}, {"sign", "btnOk"}};
  for (const auto& c : cases) {
    ASSERT_TRUE(enter(kHttpMachine)) << c.fault;
    script("lose");
    // The path limits the fault to spins, so entering and leaving are answered as usual.
    fault(std::string(c.fault) + "&path=/hlimit/slot/spin.php");
    tap("spinBtn");
    if (c.button) {
      EXPECT_TRUE(press(c.button)) << c.fault;
    } else {
      EXPECT_TRUE(spun()) << c.fault;
      home();
    }
    EXPECT_TRUE(inLobby()) << c.fault;
    control("next?user=" + player().getUserId() + "&script=");
  }
}

}  // namespace
