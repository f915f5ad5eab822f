// The states that a spin walks through on each of the three bases, at its own pace and hurried.
#include "slot/animated/lwf_slot_machine.h"
#include "slot/animated/spine_slot_machine.h"
#include "slot/core/machine_fixture.h"

namespace {

using States = std::vector<int>;
enum class Base { Sequenced, Movie, Skeleton };

// Respins as themes keep them: announced by one answer, played by the next.
class Respinning : public SpineSlotMachine {
 protected:
  void checkSymbol(SlotSpinData& spin, SpinPlan&) override {
    respinState = spin.getReSpin() == 1 ? 1 : respinState == 1 ? 3 : 0;
  }
  bool setSpinDataState() override {
    stateList = {Step::Bet, Step::Launch, Step::Reels, Step::Result, Step::Pays};
    addSummaryAndWin();
    return appendEnd(respinState == 1 ? Step::Respin : 0);
  }
};

class AnimatedWalk : public MachineTest, public testing::WithParamInterface<std::tuple<Base, bool>> {
 protected:
  static Base base() { return std::get<0>(GetParam()); }
  static bool hurried() { return std::get<1>(GetParam()); }

  // Effects that have none of the animations that the bases ask for.
  void SetUp() override {
    replaceStr(sceneFile, R"("kids":{"coinText")", R"("kids":{"spine":{},"lwf":{},"coinText")");
    for (const std::string name : {"symbol", "special", "win_popup", "cong_popup", "freegame_popup", "reelAccel"}) {
      put("demo/standard/" + name + ".skel", R"({"anims":{"other":1}})");
      put("demo/standard/" + name + ".atlas", "{}");
    }
    put("demo/standard/bigwin_popup.lwf", "not a movie");
    if (base() == Base::Sequenced) start<SlotMachine2>();
    if (base() == Base::Movie) start<LWFSlotMachine>();
    if (base() == Base::Skeleton) start<Respinning>();
    ASSERT_TRUE(machine);
    SlotModel::getInstance()->setHttp(true);
  }
  template <class Machine>
  void start() {
    auto* walked = enter<Walked<Machine>>();
    machine = walked;
    if (walked) states = &walked->states;
  }

  // Walks this answer and what the model adds to it; a hurried player presses the stop button in every frame.
  States walk(const std::string& more) {
    SlotModel::getInstance()->setHttpJsonSpinData(&parse(
        "{" + more + (more.empty() ? "" : ",") +
        R"("kind":8,"coin":"99970","bet":10,"line":3,"progs":[],"freegame":0,"freespin":0,"freeindx":0,"respin":0,
           "syms":[1,2,4,8,16,2,4,8,16,1,4,8,16,1,2],"pays":[]})"));
    states->clear();
    EXPECT_TRUE(h.until(
        [&] {
          if (hurried() && machine->spinActive()) machine->pressStop();
          if (auto* ok = machine->spin().getState() == Step::LevelUp ? below(scene(), "okBtn") : nullptr) h.tap(ok);
          return !states->empty() && !SlotModel::getInstance()->hasMoreSpinData();
        },
        170 * 60));
    return *states;
  }

  // A whole spin around the states between the reels' stop and its end, as the sequenced base numbers them.
  static States spin(const States& between) {
    const bool skeleton = base() == Base::Skeleton;
    States all = skeleton ? States{Step::Begin, Step::Bet, Step::Launch, Step::Reels, Step::Result, Step::Pays}
                          : States{Step::Begin, Step::Launch, Step::Reels, Step::Result};
    for (const int state : between) {
      if (skeleton && state == Step::Count)
        all.insert(all.end(), {Step::CountAlone, Step::WinPopup});
      else if (!skeleton || state != Step::Pays)
        all.push_back(state);
    }
    all.insert(all.end(), {Step::Pause, Step::Finished});
    return all;
  }
  static std::string series(int spins, int index) {
    return "\"freegame\":1,\"freespin\":" + std::to_string(spins) + ",\"freeindx\":" + std::to_string(index);
  }

  SlotMachine* machine = nullptr;
  States* states = nullptr;
};
INSTANTIATE_TEST_SUITE_P(Bases, AnimatedWalk,
                         testing::Combine(testing::Values(Base::Sequenced, Base::Movie, Base::Skeleton),
                                          testing::Bool()));

TEST_P(AnimatedWalk, LossWinBigWinAndJackpot) {
  EXPECT_EQ(walk(""), spin({}));
  EXPECT_EQ(GameUser::getInstance()->getCoin(), 99970u);
  for (int cell = 0; cell < 15; ++cell)
    EXPECT_EQ(machine->symbolNode(cell)->userObject<SymbolData>()->id, machine->spin().symbolAt(cell)) << cell;

  const std::string jackpot = R"("jackpot":1,"pays":[{"line":-2,"pos":1,"pay":100,"jackpot":1}])";
  for (const auto& [answer, coins] : {std::pair{win(50), 50u}, {win(600), 600u}, {jackpot, 100u}}) {
    const uint64_t after = GameUser::getInstance()->getCoin() - 30 + coins;
    EXPECT_EQ(walk(answer + ",\"coin\":\"" + std::to_string(after) + "\""), spin({Step::Pays, Step::Count}));
    EXPECT_EQ(room.win, coins);
    EXPECT_EQ(room.top, after);
  }
}

TEST_P(AnimatedWalk, ASeriesWithAddedSpins) {
  EXPECT_EQ(walk(series(1, 0)), spin({Step::Notice}));
  EXPECT_EQ(walk(series(2, 1) + "," + win(20)), spin({Step::Pays, Step::Count, Step::Notice}));
  States last = spin({Step::Pays, Step::Count});
  std::ranges::copy(spin({Step::Summary, Step::Count}), std::back_inserter(last));
  EXPECT_EQ(walk(series(2, 2) + "," + win(25)), last);
  EXPECT_EQ(machine->getTotalWinCoin(), 45u);
  EXPECT_FALSE(room.freeCounter);
  EXPECT_TRUE(machine->isNewRequest());
}

TEST_P(AnimatedWalk, ASeriesThatWinsNothing) {
  walk(series(1, 0));
  States last = spin({});
  std::ranges::copy(spin({Step::Summary}), std::back_inserter(last));
  EXPECT_EQ(walk(series(1, 1)), last);
  EXPECT_FALSE(room.freeCounter);
}

TEST_P(AnimatedWalk, ASeriesResumedOnEnteringIsSummedUpByItsLastSpin) {
  SlotModel::getInstance()->setHttpSlotEnterJson(
      parse(R"({"payline":3,"paylines":[[5,6,7,8,9],[0,1,2,3,4],[10,11,12,13,14]],
      "betchans":[[10]],"chan":0,"bet":10,"totwin":70,)" +
            series(5, 4) + "}"));
  machine->displayInitFreeSpinLayer();
  EXPECT_EQ(walk(series(5, 5) + "," + win(20) + R"(,"coin":"100090")"),
            spin({Step::Pays, Step::Count, Step::Summary, Step::Count}));
  EXPECT_EQ(machine->spin().getTotalWinCoin(), 90u);
  EXPECT_EQ(room.top, 100090u);
}

TEST_P(AnimatedWalk, ExperienceCountsWithAndWithoutANewLevel) {
  EXPECT_EQ(walk(R"("level_info":{"level":1,"xp":17})"), spin({}));
  EXPECT_EQ(GameUser::getInstance()->getXp(), 17);
  EXPECT_EQ(walk(R"("level_info":{"level":2,"xp":40,"reward":500},"coin":"100440")"), spin({Step::LevelUp}));
  EXPECT_EQ(GameUser::getInstance()->getLevel(), 2);
  EXPECT_EQ(GameUser::getInstance()->getCoin(), 100440u);
}

TEST_P(AnimatedWalk, ARespinTakesNoBet) {
  if (base() != Base::Skeleton) return;  // the others know none
  EXPECT_EQ(walk(R"("respin":1)"), spin({Step::Respin}));
  SlotModel::getInstance()->setHttpJsonSpinData(&parse(R"({"kind":8,"coin":"99970","bet":10,"line":3,"progs":[],
      "freegame":0,"freespin":0,"freeindx":0,"respin":0,"syms":[1,2,4,8,16,2,4,8,16,1,4,8,16,1,2],"pays":[]})"));
  h.frames(5);
  EXPECT_EQ(machine->spin().getState(), Step::Reels);
  EXPECT_EQ(GameUser::getInstance()->getCoin(), 99970u);
  EXPECT_TRUE(play(machine));
}

}  // namespace
