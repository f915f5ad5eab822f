// Spin answers, the queue of their results, and the series of free spins that runs through it.
#include "slot/core/machine_fixture.h"
#include "slot/core/model/slot_spin_data2.h"
#include "slot/core/model/slot_spin_data_factory.h"

namespace {

using Ints = std::vector<int>;

class SpinResult : public MachineTest {
 protected:
  SlotModel& m = *SlotModel::getInstance();

  void load() {
    writeFiles();
    m.setKind(8);
    ASSERT_TRUE(m.loadSlotModel(kFolder));
    ASSERT_TRUE(m.setJsonPayLine(&parse(R"({"retcode":1,"kind":8,"lines":10,"linedata":[],"linebet":[10]})")));
    GameUser::getInstance()->setLevel(5);
  }
  SlotSpinData* http(const std::string& more) {
    m.setHttp(true);
    return m.setHttpJsonSpinData(&parse("{" + more + R"(,"kind":8,"coin":"5","syms":[1,2,4,8,16]})"));
  }
  // Shown to its end.
  SlotSpinData* show() {
    SlotSpinData* spin = m.getNextSpinData();
    if (!spin) return nullptr;
    EXPECT_FALSE(m.getNextSpinData()) << "one at a time";
    spin->setState(Step::Finished);
    m.stopSpin();
    return spin;
  }
  static std::string series(int spins, int index, int respin = 0) {
    return "\"freespin\":" + std::to_string(spins) + ",\"freeindx\":" + std::to_string(index) +
           ",\"respin\":" + std::to_string(respin);
  }
};

TEST_F(SpinResult, AnswersThatCannotBeShownAreRefused) {
  load();
  for (const char* bad : {R"("retcode":0)", R"("coin":-5)", R"("coin":1.5)", R"("coin":"abc")", R"("coin":null)",
                          R"("progressive":true)", R"("userlevel":"3")", R"("award":-1)", R"("symbols":3)"})
    EXPECT_FALSE(answer(bad)) << bad;
  EXPECT_FALSE(m.hasMoreSpinData());
  EXPECT_FALSE(m.setJsonSpinData(nullptr));
  EXPECT_FALSE(http(R"("kind":9)"));
  const SlotSpinData* rich = answer(R"("coin":"18446744073709551615")");
  EXPECT_FALSE(rich) << "a socket answer on an HTTP machine has no kind";
  m.setHttp(false);
  rich = answer(R"("coin":"18446744073709551615")");
  ASSERT_TRUE(rich);
  EXPECT_EQ(rich->getCoin(), ~uint64_t{0});
  EXPECT_TRUE(answer(R"("progressive":"","award":"none")")) << "only the balance must be a number";
}

TEST_F(SpinResult, SymbolsGoRowByRowAndMissingOnesAreEmptyCells) {
  load();
  const SlotSpinData* spin = answer(R"("symbols":[64,2,3,4,5,64,7,8,9,32,11])");
  ASSERT_TRUE(spin);
  EXPECT_EQ(spin->getReelSymbols(0), (Ints{64, 64, 11}));
  EXPECT_EQ(spin->getReelSymbols(4), (Ints{5, 32, -1}));
  EXPECT_EQ(spin->getReelSymbols(5), Ints{});
  EXPECT_EQ(spin->scatters(0), 2);
  EXPECT_EQ(spin->wilds(4), 1);
  EXPECT_EQ(spin->scatters(9), 0);
  EXPECT_EQ(spin->cellsWith(64), (Ints{0, 5}));
  EXPECT_EQ(spin->symbolAt(15), -1);
}

TEST_F(SpinResult, PaysAreSortedAndSummedUp) {
  load();
  SlotSpinData* spin = answer(R"("award":50,"userlevel":6,"pays":[{"line":1,"pay":400,"oripay":30},7,
      {"line":0,"pos":32789,"pay":600,"mul":3},{"line":-1,"pos":9223372036854775807}])");
  ASSERT_TRUE(spin);
  EXPECT_EQ(spin->getPayDataFromIndex(0)->getPay(), 600u);
  EXPECT_EQ(spin->getPayData(0)->getPayPosition(), (Ints{0, 2, 4})) << "cell 15 lies outside";
  EXPECT_EQ(spin->getPayData(PayData::Scatters)->getPayPosition().size(), 15u);
  EXPECT_EQ(spin->getPayData(0)->getMultiply(), 3);
  EXPECT_FALSE(spin->getPayData(7));
  EXPECT_EQ(spin->getTotalWinCoin(), 1000u);
  EXPECT_EQ(spin->getTotalPayCoin(), 1050u);
  EXPECT_EQ(spin->getOriWinCoin(), 630u);
  EXPECT_TRUE(spin->getBigWin()) << "ten times the bet of 100";
  EXPECT_TRUE(spin->isChangeUserLevel());
  EXPECT_FALSE(answer(R"("userlevel":6,"pays":[{"pay":999}])")->getBigWin());
}

TEST_F(SpinResult, ListsForFeaturesNeverEnd) {
  load();
  const SlotSpinData* spin = answer(R"("freewheel":[5,"x",9000000000,2.5],"dices":[1,2,3,4,5,6,7])");
  ASSERT_TRUE(spin);
  const NumberList list = spin->numbers("freewheel"), none = spin->numbers("extras");
  EXPECT_EQ(list.at(2), 9000000000);
  for (const int index : {-1, 1, 3, 4}) EXPECT_EQ(list.at(index, 7), 7) << index;
  EXPECT_EQ(list.cell(2, 0), 9000000000);
  EXPECT_EQ(none.size() + none.at(0), 0);
  EXPECT_EQ(spin->getBonusGames(), (std::vector<std::vector<uint64_t>>{{1, 2, 3}, {4, 5, 6}}));
}

TEST_F(SpinResult, HttpAnswersNameThingsTheirOwnWay) {
  load();
  const SlotSpinData* spin = http(R"("progs":[10,20,"x",30],"level_info":{"reward":3000000000,"level":12,"xp":5})");
  ASSERT_TRUE(spin);
  EXPECT_TRUE(dynamic_cast<const SlotSpinData2*>(spin));
  EXPECT_EQ(spin->getProgs(), (std::vector<uint64_t>{30, 20, 10}));
  EXPECT_EQ(spin->getAward(), 3000000000u);
  EXPECT_EQ(spin->getTotalPayCoin(), 3000000000u);
  EXPECT_TRUE(spin->isChangeUserLevel());
  EXPECT_EQ(http(R"("level_info":{"reward":-5})")->getAward(), 0u);

  EXPECT_TRUE(http(R"("freegame":5,"freespin":10)")->isFreeSpinMaster());
  while (show()) {
  }
  EXPECT_EQ(http(R"("freegame":5,"freeindx":2,"freespin":13)")->getExtraFreeSpin(), 3);
  EXPECT_EQ(http(R"("freegame":5,"freeindx":2,"freespin":13,"respin":1)")->getExtraFreeSpin(), 0);
}

TEST_F(SpinResult, ASeriesEndsWithTheSpinThatWonIt) {
  const std::string plain = model;
  for (const bool overHttp : {false, true})
    for (const bool lastView : {true, false}) {
      model = plain;
      if (!lastView) replaceStr(model, R"("freespin":{)", R"("freespin":{"lastView":false,)");
      load();
      const auto next = [&](const std::string& more) {
        return overHttp ? http(R"("freegame":1,)" + more) : answer(more);
      };
      const SlotSpinData* master = next(series(2, 0) + "," + win(100));
      EXPECT_EQ(show(), master);
      EXPECT_EQ(m.getFreeSpinMaster(), master);
      next(series(2, 1) + "," + win(20));
      show();
      const SlotSpinData* added = next(series(3, 2) + "," + win(30));
      EXPECT_EQ(added->getExtraFreeSpin(), 1);
      EXPECT_EQ(show(), added);
      EXPECT_EQ(m.getFreeIndex(), 2);
      next(series(3, 3, 1) + "," + win(40));
      show();
      EXPECT_TRUE(m.getFreeSpinMaster()) << "a respin is still to come";
      next(series(3, 3) + "," + win(50));
      const SlotSpinData* later = next(win(7));
      show();
      EXPECT_FALSE(m.getFreeSpinMaster());
      ASSERT_EQ(m.getNextSpinData(), master) << "before all others";
      EXPECT_TRUE(master->getFreeSpinLastDisplay());
      EXPECT_EQ(master->getState(), Step::Begin);
      EXPECT_EQ(master->getTotalWinCoin(), 240u);
      EXPECT_EQ(master->getPayDataFromIndex(0)->getPay(), lastView ? 100u : 50u);
      EXPECT_EQ(m.getFreeGame() + m.getFreeSpin() + m.getFreeIndex(), 0);
      m.getCurrentSpinData()->setState(Step::Finished);
      m.stopSpin();
      EXPECT_EQ(m.getNextSpinData(), later);
      m.clear();
    }
}

TEST_F(SpinResult, KindsWithAClassOfTheirOwn) {
  struct Own : SlotSpinData {};
  struct Other : SlotSpinData {};
  load();
  SlotSpinDataFactory factory;
  factory.add<Own>(46);
  factory.add<Other>(46);
  const jsonw::Value& good = parse(R"({"retcode":1,"coin":1,"progressive":0,"userlevel":1,"userxp":0,"symbols":[]})");
  for (const bool http : {false, true})
    EXPECT_TRUE(dynamic_cast<Own*>(factory.createSlotSpinData(46, &good, http).get())) << "the first one stays";
  EXPECT_FALSE(dynamic_cast<SlotSpinData2*>(factory.createSlotSpinData(13, &good, false).get()));
  EXPECT_TRUE(dynamic_cast<SlotSpinData2*>(factory.createSlotSpinData(13, &good, true).get()));
}

}  // namespace
