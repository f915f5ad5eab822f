// The pages of the pay table, turned by an impatient touch.
#include "engine/widgets/views.h"
#include "tests/slot/core/machine_fixture.h"

namespace {

class PayTablePages : public MachineTest {
 protected:
  PayTablePages() {
    model.insert(1, R"("paytable":{"layer":"pays","display":"pages","back":"back","next":"next","close":"close"},)");
    sceneFile.insert(sceneFile.rfind("}}"), R"(,"pays":{"panel":[1106,750],"hide":true,"kids":{
        "pages":{"scroll":[900,400],"dir":"h","inner":[2400,400]},
        "back":{"panel":[50,50],"at":[0,600],"touch":true},"next":{"panel":[50,50],"at":[100,600],"touch":true},
        "close":{"panel":[50,50],"at":[200,600],"touch":true}}})");
  }
  // Taps, lets the time pass and tells where the pages stand then.
  float after(const char* button, float seconds) {
    h.tap(machine->part(std::string("pays/") + button));
    h.frames(static_cast<int>(seconds * 60));
    return dynamic_cast<engine::ScrollView*>(machine->part("pays/pages"))->inner()->position().x;
  }
  PlainMachine* machine = nullptr;
};

TEST_F(PayTablePages, OnePageATapAndNotBeyondTheLast) {
  machine = enter<PlainMachine>();
  ASSERT_TRUE(machine);
  EXPECT_TRUE(machine->payTable.displayPayTable());
  h.frames(30);
  EXPECT_EQ(after("back", 1), 0);
  after("next", 0.2f);
  EXPECT_EQ(after("next", 1), -900) << "the page was still moving";
  EXPECT_EQ(after("next", 1), -1500) << "the last one is narrower";
  EXPECT_EQ(after("next", 1), -1500);
  EXPECT_EQ(after("back", 1), -900) << "not between two pages";
  EXPECT_EQ(after("back", 1), 0);
  EXPECT_EQ(after("next", 1), -900);

  after("close", 0.5f);
  EXPECT_TRUE(machine->part("pays")->visible()) << "it fades";
  EXPECT_FALSE(machine->payTable.shown());
  h.frames(60);
  EXPECT_FALSE(machine->part("pays")->visible());

  machine->payTable.displayPayTable();
  h.frames(30);
  EXPECT_EQ(after("next", 1), -900) << "it opens at the first page again";
}

TEST_F(PayTablePages, DimTheMachineUntilTheyGoInEitherWay) {
  machine = enter<PlainMachine>(MachineSpec{.scene = {.background = 153}, .payTable = {.dim = true}});
  ASSERT_TRUE(machine);
  const auto dimmed = [this] {
    return std::ranges::any_of(machine->getSlotLayer()->children(),
                               [](const auto& n) { return n->opacity() == 153 && n->visible(); });
  };
  for (const bool spinButton : {false, true}) {
    machine->payTable.displayPayTable();
    h.frames(30);
    EXPECT_TRUE(dimmed());
    spinButton ? machine->payTable.setVisiblePayTableLayer(false) : void(after("close", 2));
    h.frames(20);
    EXPECT_FALSE(dimmed());
  }
}

}  // namespace
