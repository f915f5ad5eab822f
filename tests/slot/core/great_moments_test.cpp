// The great moments after a count: the popups that machines share, wins that the server has a word in, a new level.
#include "base/config.h"
#include "model/ads_zones.h"
#include "model/lucky_vault_data.h"
#include "model/place.h"
#include "net/game_web.h"
#include "slot/core/machine_fixture.h"
#include "slot/core/popups/level_up_layer.h"
#include "tests/paths.h"
#include "ui/frame_scene.h"
#include "ui/popups.h"

namespace {

using Machine = Walked<PlainMachine>;

class GreatMoments : public MachineTest {
 protected:
  ~GreatMoments() override { GameWeb::destroyInstance(); }

  static MachineSpec shared() { return {.wins = {.common = true, .commonJackpot = true}}; }
  bool reaches(const Machine* machine, int state) {
    return h.until([&] { return machine->spinActive() && machine->spin().getState() == state; }, 170 * 60);
  }
  bool opens(const Machine* machine, Popup popup) {
    return h.until([&] { return machine->popupLayer(popup) && machine->popupLayer(popup)->parent() == scene(); },
                   170 * 60);
  }
  // A web server that nobody can reach.
  void lonely() {
    std::string settings = engine::files().read(sourceDir() + "/config/loopback.json").value_or("");
    replaceStr(settings, "8080", "1");
    put("client.json", settings);
    loadConfig(folder.path() + "files/client.json");
    GameWeb::destroyInstance();
    GameUser::getInstance()->setUserId("7");
  }
};

const std::string kJackpot = R"("jackpot":1,"pays":[{"line":-2,"pos":1,"pay":900}])";

TEST_F(GreatMoments, SharedPopupsCloseByButtonByTimeAndInAHurry) {
  Machine* machine = enter<Machine>(shared());
  ASSERT_TRUE(machine);
  for (const Popup popup : {Popup::BigWin, Popup::Jackpot})
    for (const std::string way : {"button", "time", "hurry"}) {
      answer(popup == Popup::BigWin ? win(450) : kJackpot);
      ASSERT_TRUE(opens(machine, popup)) << way;
      engine::Node* button = machine->popupLayer(popup)->child("collectBtn");
      const auto close = [&] {
        if (way == "button") h.tap(button);
        if (way != "hurry") return;
        machine->forceStop();
        engine::raise("slotSpinBtnStateChangeEvent");
      };
      h.frames(30);
      close();
      h.frames(10);
      EXPECT_EQ(machine->spin().getState(), Step::Count) << "nobody has seen it yet";
      h.frames(way == "time" ? 60 * 60 : 60);
      EXPECT_EQ(machine->spin().getState(), Step::Count);
      close();
      h.frames(way == "time" ? 60 : 10);
      EXPECT_GT(machine->spin().getState(), Step::Count) << way;
      EXPECT_TRUE(play(machine));
      EXPECT_FALSE(machine->popupLayer(popup) && machine->popupLayer(popup)->parent() == scene());
    }
}

TEST_F(GreatMoments, ALuckyWinWaitsForTheVault) {
  lonely();
  Machine* machine = enter<Machine>(shared());
  ASSERT_TRUE(machine);
  const std::string plain = R"("coin":"1",)" + win(180);  // six bets: no big win
  struct Row {
    const char* answer;
    bool lucky;
  };
  for (const Row& r : {Row{R"({"retcode":"ok","vault_new":2,"vault2":3})", true},
                       {R"({"retcode":"full"})", true},
                       {R"({"retcode":"fail"})", false},
                       {nullptr, false}}) {
    answer(plain);
    ASSERT_TRUE(reaches(machine, Step::Count));
    ASSERT_TRUE(h.until([&] { return !machine->winCount.running(); }, 60 * 20));
    if (r.answer) engine::raise("luckyvault_check", parse(r.answer));
    EXPECT_EQ(machine->special.lucky(), r.lucky) << (r.answer ? r.answer : "none");
    if (r.lucky) {
      h.frames(90);
      EXPECT_EQ(machine->spin().getState(), Step::Count);
      EXPECT_EQ(room.vaultKind, LuckyVaultData::getInstance()->getCurrentLuckyWinInfo().kind);
    }
    EXPECT_TRUE(play(machine));
    EXPECT_FALSE(machine->special.lucky());
  }
}

TEST_F(GreatMoments, AGreatSeriesEndsWithAnOffer) {
  lonely();
  GameUser::getInstance()->setWebUserInfo(
      parse(R"({"winofferinfo":{"jsonUser":[{"slotkind":8,"winoffer_multiple":50}]}})"));
  Machine* machine = enter<Machine>();
  ASSERT_TRUE(machine);
  for (const bool offered : {false, true}) {
    answer(R"("freespin":1,"freeindx":0,)" + win(600));
    answer(R"("freespin":1,"freeindx":1)");
    ASSERT_TRUE(reaches(machine, Step::Summary));
    ASSERT_TRUE(reaches(machine, Step::Count));
    ASSERT_TRUE(h.until([&] { return !machine->winCount.running(); }, 60 * 60));
    engine::raise("GreatWinOffer", parse(offered ? R"({"megawin_use":"Y","megawin_productid":9100005,"paycoin":900,
        "amountUSD":"4.99","megawin_remain":3600})"
                                                 : R"({"megawin_use":"N"})"));
    EXPECT_EQ(machine->getKindOfWin(), 4);
    EXPECT_EQ(machine->special.offerPending(), offered);
    if (offered) {
      engine::Node* close = nullptr;
      ASSERT_TRUE(h.until([&] { return (close = below(scene(), "btnClose")) != nullptr; }, 60 * 10));
      h.frames(60);
      EXPECT_EQ(machine->spin().getState(), Step::Count) << "waits for the player";
      h.tap(close);
    }
    EXPECT_TRUE(play(machine));
  }
  GameUser::destroyInstance();
}

TEST_F(GreatMoments, ANewLevelBringsItsCoins) {
  Machine* machine = enter<Machine>();
  ASSERT_TRUE(machine);
  GameUser::getInstance()->setLevel(1);
  answer(R"("userlevel":2,"userxp":40,"award":500,"coin":"100470")");
  ASSERT_TRUE(reaches(machine, Step::LevelUp));
  h.frames(60);
  EXPECT_EQ(GameUser::getInstance()->getLevel(), 2);
  engine::Node* ok = below(scene(), "okBtn");
  ASSERT_TRUE(ok);
  EXPECT_EQ(machine->spin().getState(), Step::LevelUp) << "waits for the player";
  h.tap(ok);
  EXPECT_TRUE(play(machine));
  EXPECT_EQ(GameUser::getInstance()->getCoin(), 100470u);
  room.autoSpin = true;
  answer(R"("userlevel":3,"userxp":40,"award":500,"coin":"100940")");
  ASSERT_TRUE(reaches(machine, Step::LevelUp));
  EXPECT_TRUE(h.until([&] { return !machine->spinActive(); }, 6 * 60)) << "the machine plays on by itself";
}

class AdOffers : public FrameTest {};

// Every popup hears of every ad that ends.
TEST_F(AdOffers, PayOnceAndOnlyForTheirOwnAd) {
  AdsZones::addAdsType({.type = "levelup", .active = true, .info = {{.max = 100, .multiple = {3}}}});
  FrameScene* s = enter("room", Place::SlotRoom);
  s->on(ParentScene::kPlayAd, [](engine::Event& event) { event.data<AdRequest>()->taken = true; });
  LevelUpLayer* popup = LevelUpLayer::create();
  ASSERT_TRUE(popup);
  popup->setData(12, 500);
  std::vector<int> results;
  presentPopup(popup, [&](int result) { results.push_back(result); });
  h.frames(60);
  const auto ends = [&](const std::string& zone, int error) {
    jsonw::Document answer;
    jsonw::parse(answer, R"({"rc":0,"rewardCoin":1500,"originCoin":500,"rewardType":")" + zone + R"(","errorCode":)" +
                             std::to_string(error) + "}");
    engine::raise("ADS::EVENT::POPUP::RESULT", answer);
    h.frames(60);
  };
  ends("levelup", 0);
  EXPECT_TRUE(results.empty()) << "nobody has asked for one here";
  engine::Node* button = nullptr;
  for (const auto& part : popup->children()) button = button ? button : part->child("AdsBtn");
  ASSERT_TRUE(button && button->visible());
  h.tap(button);
  ends("bigwin", 0);
  h.frames(61 * 60);
  EXPECT_TRUE(results.empty()) << "it waits for its ad";
  ends("levelup", 0);
  ends("levelup", 0);
  EXPECT_EQ(results, std::vector{1});
  AdsZones::ClearAdsTypeList();
}

}  // namespace
