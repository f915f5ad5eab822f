// The thrill before a prize: which reels roll longer, which symbols move, where the light is.
#include "slot/core/machine_fixture.h"
#include "slot/core/reels/reel_view.h"

namespace {

using Ints = std::vector<int>;

class Tease : public MachineTest {
 protected:
  // One row of symbols, the others without a role. 64 is scatter, 32 wild.
  static std::string row(const Ints& top) {
    std::string list;
    for (const int id : top) list += std::to_string(id) + ",";
    return "\"symbols\":[" + list + "1,1,1,1,1,2,2,2,2,2]";
  }
  struct Marks {
    Ints teased, landing;
  };
  Marks marks(const MachineSpec& spec, const Ints& top, const std::string& more = "") {
    PlainMachine* machine = enter<PlainMachine>(spec);
    if (!machine) return {};
    answer(row(top) + more);
    h.frames(1);
    Marks found;
    for (int reel = 0; reel < 5; ++reel) {
      if (machine->plan().teased(reel)) found.teased.push_back(reel);
      if (machine->plan().lands(reel)) found.landing.push_back(reel);
    }
    machine->removeFromParent();
    h.frames(1);
    return found;
  }
};

TEST_F(Tease, ReelsAreMarkedByTheRecordsRules) {
  const MachineSpec base;
  const MachineSpec sum{.tease = {{.rule = TeaseRule::Sum, .lastStart = 4, .landing = Landing::All}}};
  const MachineSpec wilds{.tease = {{.rule = TeaseRule::Sum, .wilds = true, .before = {0, 0, 1, 2, 3}}}};
  const MachineSpec paid{.tease = {{.rule = TeaseRule::Sum, .freeSpins = false}}};
  const MachineSpec chain{.tease = {{.reels = {0, 2, 4}, .symbols = {32}}}};
  const Ints all{0, 1, 2, 3, 4};
  struct Row {
    const char* rule;
    const MachineSpec& spec;
    Ints top, teased, landing;
    const char* more = "";
  };
  for (const Row& r : {Row{"from the left", base, {32, 64, 1, 64, 1}, {}, {0, 1}},
                       {"wilds alone", base, {32, 32, 1, 64, 1}, {}, {}},
                       {"sum", sum, {64, 64, 1, 1, 1}, {2, 3, 4}, all},
                       {"sum", sum, {64, 1, 1, 64, 1}, {4}, all},
                       {"sum", sum, {64, 1, 1, 1, 64}, {}, all},
                       {"with wilds", wilds, {64, 32, 1, 1, 1}, {2, 3, 4}, {0, 1}},
                       {"with wilds", wilds, {1, 1, 64, 64, 64}, {4}, {}},
                       {"with wilds", wilds, {64, 1, 64, 64, 64}, {3, 4}, {0, 2, 3, 4}},
                       {"paid spins", paid, {64, 64, 1, 1, 1}, {2, 3, 4}, {0, 1}},
                       {"paid spins", paid, {64, 64, 1, 1, 1}, {}, {0, 1}, R"(,"freespin":3,"freeindx":1)"},
                       {"chain", chain, {32, 1, 32, 1, 1}, {4}, {0, 2}},
                       {"chain", chain, {1, 1, 32, 1, 32}, {}, {}}}) {
    const Marks found = marks(r.spec, r.top, r.more);
    EXPECT_EQ(found.teased, r.teased) << r.rule << testing::PrintToString(r.top);
    EXPECT_EQ(found.landing, r.landing) << r.rule << testing::PrintToString(r.top);
  }
  replaceStr(model, R"("scatter":[64])", R"("scatter":[64],"scatterPos":[0,2,4])");
  EXPECT_EQ(marks(base, {64, 1, 64, 1, 1}).teased, (Ints{4}));
  EXPECT_EQ(marks(base, {64, 1, 64, 1, 1}).landing, (Ints{0, 2}));
  EXPECT_EQ(marks(base, {64, 1, 1, 1, 64}).landing, (Ints{0}));
}

TEST_F(Tease, TheLightGoesFromReelToReel) {
  replaceStr(sceneFile, R"("lines")", R"("reel{0-4}_acc":{"hide":true},"lines")");
  const AccelSpec effect;
  PlainMachine* machine = enter<PlainMachine>(MachineSpec{.tease = {{.rule = TeaseRule::Sum}}, .accel = {effect}});
  ASSERT_TRUE(machine);
  answer(row({64, 64, 1, 1, 1}));
  Ints lit;
  ASSERT_TRUE(h.until(
      [&] {
        for (int reel = 0; reel < 5; ++reel) {
          const bool on = machine->part("reel" + std::to_string(reel) + "_acc")->visible();
          EXPECT_EQ(on, machine->tease.shownOn() == reel);
          if (on && (lit.empty() || lit.back() != reel)) lit.push_back(reel);
        }
        return machine->spin().getState() > Step::Reels;
      },
      60 * 30));
  EXPECT_EQ(lit, (Ints{2, 3, 4}));
  EXPECT_EQ(machine->tease.shownOn(), -1);
}

}  // namespace
