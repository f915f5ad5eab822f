// What a machine's model file may say, and the bets of a visit.
#include "slot/core/machine_fixture.h"

namespace {

using Ints = std::vector<int>;

class Model : public MachineTest {
 protected:
  SlotModel& m = *SlotModel::getInstance();

  bool load(int kind = 8) {
    writeFiles();
    m.setKind(kind);
    return m.loadSlotModel(kFolder);
  }
  // The model file with one piece replaced.
  bool loadWith(const std::string& from, const std::string& to, int kind = 8) {
    const std::string whole = model;
    replaceStr(model, from, to);
    EXPECT_NE(model, whole) << from;
    const bool good = load(kind);
    model = whole;
    return good;
  }
  void socketBets(const std::string& bets, int lines, uint64_t coins) {
    GameUser::getInstance()->setCoin(coins);
    ASSERT_TRUE(m.setJsonPayLine(&parse(R"({"retcode":1,"kind":8,"linedata":[],"lines":)" + std::to_string(lines) +
                                        R"(,"linebet":)" + bets + "}")));
  }
};

TEST_F(Model, FilesThatNoMachineCouldPlayAreRefused) {
  struct Row {
    const char *from, *to;
    int kind = 8;
  };
  for (const Row& r :
       {Row{R"("reelCount":5)", R"("reelCount":0)"},
        {R"("rowCount":3)", R"("rowCount":0)"},
        {R"("rowCount":3)", R"("rowCount":1000000)"},
        {R"("scatter":[64])", R"("scatter":[64],"scatterPos":[-1])"},
        {R"("scatter":[64])", R"("scatter":[64],"scatterPos":[5])"},
        {R"("list":[)", R"("key":[10,20],"list":[)", 89},
        {R"("list":[)", R"("list":["","","","","","","","","","","","","","","","","","","","","","","","","",)"},
        {"[2,4,8,16,32,64,1]", "[]"},
        {"[2,4,8,16,32,64,1],", ""},
        {R"("reel3","reel4")", R"("reel3")"},
        {R"("plist":["symbols"])", R"("plist":["symbols","others"])"},
        {R"("freespin")", R"("freespun")"},
        {R"("congratulation")", R"("congratulated")"},
        {R"("notice":{"layer":"notice"})", R"("notice":{"csb":"no.csb"})"},
        {R"("bigwin":{"layer":"bigWin")", R"("bigwin":{"layer":"")"},
        {R"("payLine")", R"("spine":{},"payLine")"},
        {R"("payLine")", R"("progressive":{"ui":["a","b"],"betchange":["a"],"spin":[0]},"payLine")"}}) {
    EXPECT_FALSE(loadWith(r.from, r.to, r.kind)) << r.to;
    EXPECT_FALSE(m.isValidSlotModel()) << r.to;
    EXPECT_EQ(m.getKind(), r.kind);
  }
  EXPECT_TRUE(load());
  EXPECT_TRUE(m.isValidSlotModel());
  EXPECT_FALSE(m.loadSlotModel(nullptr));
  EXPECT_FALSE(m.loadSlotModel("nowhere"));
}

TEST_F(Model, NumbersCountOnlyInTheirForm) {
  ASSERT_TRUE(loadWith(R"("version":1.0)", R"("version":2,"bigWinRate":20)"));
  EXPECT_EQ(m.getVersion(), 1);
  EXPECT_EQ(m.getBigWinRate(), 10);
  ASSERT_TRUE(loadWith(R"("version":1.0)", R"("version":2.5,"bigWinRate":0.0)"));
  EXPECT_EQ(m.getVersion(), 2.5f);
  EXPECT_EQ(m.getBigWinRate(), 0);
  ASSERT_TRUE(loadWith(R"("accelerator":0.4,)", R"("accelerator":0.0,)"));
  EXPECT_EQ(m.getReelAcc(), 0.2f) << "reels must move";
}

TEST_F(Model, SymbolsAndCells) {
  ASSERT_TRUE(loadWith(R"("s01","s02")", R"("s01","")"));
  EXPECT_EQ(m.getSymbolIndex("s03"), 4);
  EXPECT_EQ(m.getSymbolName(2), "");
  EXPECT_EQ(m.getReelIndex(7), 2);
  EXPECT_EQ(m.getRowIndex(7), 1);
  EXPECT_EQ(m.getReelIndex(15), -1);
  int reel = 0, row = 0;
  m.getPosReelAndRow(15, reel, row);
  EXPECT_EQ((Ints{reel, row}), (Ints{0, 3}));
  ASSERT_TRUE(loadWith(R"("list":[)", R"("key":[10,20,30,40,50,60,70],"list":[)", 89));
  EXPECT_EQ(m.getSymbolName(20), "s02");
}

TEST_F(Model, SectionsKeepTheirRules) {
  ASSERT_TRUE(loadWith(R"("notice":{"layer":"notice"})",
                       R"("lastView":"no","notice":{"layer":"notice","buttons":["a","b"]},
                          "display":{"layer":"d","multiply":{"0":"x2"},"count":{"0":10},"defaultCount":-4})"));
  const SlotFreeSpin& free = m.getFreeSpinModel();
  EXPECT_TRUE(free.getLastView());
  EXPECT_EQ(free.getNoticeButton(), (Names{"a", "b"}));
  EXPECT_EQ(free.getCount("0"), 10);
  EXPECT_EQ(free.getCount("1"), 0);
  EXPECT_EQ(*free.getMultiply("0"), "x2");
  EXPECT_FALSE(free.getMultiply("2"));
  ASSERT_TRUE(loadWith(R"("coinText":["coinText"]})", R"("coinText":[],"titles":
      [{"type":1,"name":"big"},{"type":1,"name":"other"},{"type":2,"name":""}]})"));
  EXPECT_EQ(m.getCongratulationModel().getTitle(1), "big");
  EXPECT_EQ(m.getCongratulationModel().getTitle(2), "");
  ASSERT_TRUE(loadWith(R"("payLine":{)", R"("progressive":{"ui":[["a","b"],"c"],"betchange":["x","y"],"spin":[3]},
      "payLine":{"type":"RECT",)"));
  EXPECT_EQ(m.getProgressiveModel().getUI(), (std::vector<Names>{{"a", "b"}, {"c"}}));
  EXPECT_EQ(m.getPayLineModel().getType(), SlotPayLine::Line);
  ASSERT_TRUE(m.setJsonBetChange(&parse(R"({"retcode":1,"x":"123456789012","y":7})")));
  EXPECT_EQ(m.getProgressive(), (std::vector<uint64_t>{123456789012, 7}));
  EXPECT_FALSE(m.setJsonBetChange(&parse(R"({"retcode":1,"x":1})")));
}

TEST_F(Model, EffectsOfTheModelFile) {
  put("demo/a.lwf", "{}");
  put("demo/b.skel", "{}");
  put("demo/b.atlas", "{}");
  const std::string movie = R"("sym":1,"win":{"lwf":["a.lwf"],"clipInfo":[{"left":3},{"left":4}]})";
  const std::string atlas = R"("spine":{"atlaes":[{"atlas":"b.atlas"}],"symbol":[{"sym":4,)";
  ASSERT_TRUE(loadWith(R"("wild":[32])", R"("wild":[32],"movie":[{)" + movie + "}]"));
  const LWFInfo* win = m.effects().getLWFInfo(1, "win");
  ASSERT_TRUE(win);
  EXPECT_EQ(win->files, (Names{"demo/a.lwf"}));
  EXPECT_EQ(win->clips.at(0).left, 3);
  EXPECT_FALSE(m.effects().getLWFInfo(1, "wait"));
  EXPECT_FALSE(loadWith(R"("wild":[32])", R"("wild":[32],"movie":[{)" + movie + R"(},{"win":{"lwf":["a.lwf"]}}])"));
  ASSERT_TRUE(
      loadWith(R"("payLine")", atlas + R"("hit":{"skel":"b.skel","atlasIndex":0,"delay":-3},"x":1}]},"payLine")"));
  const SpineSkeleton* hit = m.effects().getSpineSymbol(4, "hit");
  ASSERT_TRUE(hit);
  EXPECT_EQ(hit->atlas->atlas, "demo/b.atlas");
  EXPECT_EQ(hit->delay, 0);
  EXPECT_FALSE(loadWith(R"("payLine")", atlas + R"("hit":{"skel":"b.skel","atlasIndex":1}}]},"payLine")"));
  EXPECT_FALSE(loadWith(R"("payLine")", atlas + R"("name":"hit"}]},"payLine")"));
}

// ---- bets ----

TEST_F(Model, TheFirstBetIsASeventiethOfTheCoins) {
  ASSERT_TRUE(load());
  struct Row {
    uint64_t coins;
    int block, index;
  };
  for (const Row& r : {Row{70000, 1, 50}, Row{69, 1, 10}, Row{7000000, 1, 100}, Row{69, 2, 25}, Row{140000, 2, 100}}) {
    m.setMaxBetMultiplier(r.block);
    socketBets("[10,25,50,100]", 20, r.coins);
    m.initBetIndex();
    EXPECT_EQ(m.getCurrentLineBet(), r.index) << r.coins;
  }
  m.setMaxBetMultiplier(1);
  m.setEventBetIndex(2000);
  EXPECT_EQ(m.getTotalBet(), 2000) << "what the event asks for";
}

TEST_F(Model, PlusAndMinusOverTheSocket) {
  ASSERT_TRUE(load());
  socketBets("[1,2,3,4,5,6,7,8,9,10]", 1, 0);
  EXPECT_TRUE(m.isMinBet());
  EXPECT_FALSE(m.decreaseLineBetIndex());
  for (int bet = 2; bet <= 10; ++bet) {
    EXPECT_FALSE(m.isMaxBet());
    EXPECT_TRUE(m.increaseLineBetIndex());
    EXPECT_EQ(m.getCurrentLineBet(), bet);
  }
  EXPECT_TRUE(m.isMaxBet());
  EXPECT_FALSE(m.increaseLineBetIndex());
  EXPECT_EQ(m.getCurrentLineBet(), 10);

  m.setMaxBetMultiplier(5);  // two blocks
  for (const int multiplier : {5, 1}) {
    m.setBetMultiplier(multiplier);
    m.initBetIndex();
    if (multiplier == 1) socketBets("[1,2,3,4,5,6,7,8,9,10]", 1, 0);
    EXPECT_TRUE(m.increaseLineBetIndex());
    EXPECT_EQ(m.getCurrentLineBet(), 5 + multiplier);
    EXPECT_FALSE(m.increaseLineBetIndex());
    EXPECT_TRUE(m.decreaseLineBetIndex());
    EXPECT_FALSE(m.decreaseLineBetIndex());
    EXPECT_EQ(m.getCurrentLineBet(), multiplier);
  }
}

TEST_F(Model, WithoutBetsNothingCanBeBet) {
  ASSERT_TRUE(load());
  for (const bool http : {false, true}) {
    m.setHttp(http);
    socketBets("[]", 20, 1000);
    m.initBetIndex();
    EXPECT_EQ(m.getTotalBet(), 0);
    EXPECT_TRUE(m.isMaxBet() && m.isMinBet());
    EXPECT_FALSE(m.increaseLineBetIndex() || m.decreaseLineBetIndex());
    int chan = 0, bet = 0;
    EXPECT_FALSE(m.getHttpBetChange(1, &chan, &bet));
  }
}

TEST_F(Model, BetsOverHttpComeInRows) {
  ASSERT_TRUE(load());
  m.setHttp(true);
  GameUser::getInstance()->setCoin(70 * 60);
  const std::string rows = R"("payline":2,"paylines":[[0],[1]],"betchans":[[5,10],[10,50,100]])";
  ASSERT_TRUE(m.setHttpSlotEnterJson(parse("{" + rows + "}")));
  EXPECT_EQ(m.getTotalBet(), 20);
  EXPECT_EQ(m.getBetChanIndex(), 1);
  int chan = 0, bet = 0;
  ASSERT_TRUE(m.getHttpBetChange(0, &chan, &bet));
  EXPECT_EQ((Ints{chan, bet}), (Ints{0, 10}));
  EXPECT_EQ(m.getBetChanIndex(), 1) << "moves with the server's answer";
  ASSERT_TRUE(m.setHttpBetChange(&parse(R"({"kind":8,"chan":1,"bet":"100","progs":[5,7,9],"gauge":"12"})")));
  EXPECT_EQ(m.getCurrentLineBet(), 100);
  EXPECT_EQ(m.getProgressive(), (std::vector<uint64_t>{9, 7, 5}));
  EXPECT_EQ(m.getGauge(), 12);
  EXPECT_TRUE(m.isMaxBet());
  for (const char* bad : {R"({"kind":8,"bet":""})", R"({"kind":9,"bet":5})", R"({"kind":8,"chan":2,"bet":5})"})
    EXPECT_FALSE(m.setHttpBetChange(&parse(bad))) << bad;
  EXPECT_EQ(m.getCurrentLineBet(), 100);

  ASSERT_TRUE(m.setHttpSlotEnterJson(parse("{" + rows + R"(,"freegame":3,"freespin":8,"chan":1,"bet":50})")));
  EXPECT_EQ(m.getCurrentLineBet(), 50) << "a series goes on with its own bet";
  EXPECT_EQ(m.getBeforeFreeSpin(), 8);
  ASSERT_TRUE(m.setHttpSlotEnterJson(parse("{" + rows + R"(,"freegame":3,"chan":1,"bet":77})")));
  EXPECT_GT(m.getCurrentLineBet(), 0);
  EXPECT_FALSE(m.setHttpSlotEnterJson(parse(R"({"payline":-1,"paylines":[],"betchans":[]})")));
  EXPECT_EQ(m.getPayLines(), 0);
}

}  // namespace
