// The daily wheel stops on the server's prize, and pays what it says. With LOOK set to a folder, pictures go there.
#include <cmath>

#include "base/numbers.h"
#include "bonus/daily_spin_layer.h"
#include "bonus/daily_spin_result.h"
#include "engine/core/event.h"
#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "model/game_user.h"

namespace {

class DailySpinTest : public engine::HeadlessTest {
 protected:
  ~DailySpinTest() override { GameUser::destroyInstance(); }
  void look(const std::string& name) {
    if (const char* folder = std::getenv("LOOK")) h.shot(std::string(folder) + "/" + name + ".png");
  }
  static PopupLayer* top() {
    PopupLayer* found = nullptr;
    for (const auto& n : scene()->children()) {
      auto* popup = dynamic_cast<PopupLayer*>(n.get());
      if (popup && popup->visible()) found = popup;
    }
    return found;
  }
  static engine::Node* part(const std::string& path) { return top()->children().front()->find(path); }
  static std::string text(const std::string& path) { return dynamic_cast<engine::Label*>(part(path))->text(); }
  // The segment below the pointer, from 0, clockwise from the top of the wheel at rest.
  static int atPointer() {
    const double turned = -part("wheelBoardSpr")->rotation() / (360.0 / 14);
    EXPECT_NEAR(turned, std::round(turned), 0.01) << "between two segments";
    return static_cast<int>(std::lround(turned) % 14 + 14) % 14;
  }
};

TEST_F(DailySpinTest, TurnsForwardToTheSegment) {
  const struct {
    int segment;
    float from, way;
  } cases[] = {{2, 0, 1388.57f}, {2, 1388.57f, 1080}, {0, 0, 1440}, {0, 360, 1080}, {13, 100, 1005.71f}};
  for (const auto& c : cases) EXPECT_NEAR(DailySpin2Layer::turnTo(c.segment, c.from), c.way, 0.02) << c.from;
}

TEST_F(DailySpinTest, StopsOnThePrizeAndCountsItUp) {
  const struct {
    int pay, segment;
  } cases[] = {{350000, 0}, {1500000, 2}, {250000, 6}, {150000, 7}, {225000, 13}, {123, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.pay);
    DailySpin2Layer* wheel = DailySpin2Layer::create(
        engine::strf(R"({"rep":"dailyspin","spinpay":%d,"levelpay":10000,"vippay":3000,"activepay":2000,)"
                     R"("coin":"5000000","next":60})",
                     c.pay));
    ASSERT_TRUE(wheel);
    wheel->showPopup(scene());
    h.frames(60 * 7);
    EXPECT_EQ(atPointer(), c.segment);
    h.frames(60 * 3);
    EXPECT_FALSE(dynamic_cast<engine::Widget*>(part("collectBtn"))->touchable()) << "not before all is shown";
    h.frames(60 * 7);
    EXPECT_TRUE(dynamic_cast<engine::Widget*>(part("collectBtn"))->touchable());
    EXPECT_EQ(text("activeFriendsText"), "$ 3,000");
    EXPECT_EQ(text("totalBonusText"), "$ " + getCurrencyString(static_cast<uint64_t>(c.pay) + 15000));
    EXPECT_EQ(GameUser::getInstance()->remainDailySpinTime() > 0, true);
    top()->closePopup();
    h.frames(5);
    ASSERT_FALSE(top());
  }
}

TEST_F(DailySpinTest, BoughtTurnsFollowEachOther) {
  DailySpin2Layer* wheel = DailySpin2Layer::create(
      R"({"retcode":"success","totalpay":2600000,)"
      R"("data":[{"spinpay":2000000},{"spinpay":350000},{"spinpay":100000},{"spinpay":150000}]})");
  ASSERT_TRUE(wheel);
  wheel->showPopup(scene());
  h.frames(30);
  EXPECT_EQ(text("txtSpinLeft"), "4");
  h.frames(60 * 5 + 30);
  for (const int segment : {1, 0, 3, 7}) {
    EXPECT_EQ(atPointer(), segment);
    if (segment == 3) look("wheel_run");
    if (segment != 7) h.frames(60 * 6);
  }
  EXPECT_EQ(text("txtSpinLeft"), "0");
  h.frames(60 * 3 - 30);
  EXPECT_EQ(text("SpinResult3/txtCoin1"), "$ 2,000,000");
  EXPECT_EQ(text("SpinResult3/txtTotalCoin"), "$ 2,600,000");
  h.frames(60 * 2);
  EXPECT_EQ(text("txtTotalCoin"), "$ 2,600,000");
  look("wheel_total");
}

// Nobody is logged in to the social service here, so no story can be posted.
TEST_F(DailySpinTest, The2xChanceEndsInACollectOrLeavesItToThePlayer) {
  const struct {
    const char *event, *answer;  // no answer: a FacebookResult with the code
    int code;
    bool closes;
  } cases[] = {{"FB::EVENT::PERMISSION", nullptr, 1, true},
               {"FB::EVENT::PERMISSION", nullptr, 0, false},
               {"fc_dailyspin2x", R"({"click_key":"k"})", 0, false},
               {"fc_dailyspin2x", R"({"click_key":"k","pay":"70000"})", 0, true},
               {"FB::EVENT::DAILY2XCHANCE", nullptr, 1, true},
               {"2xchance", R"({"rc":-1})", 0, false},
               {"2xchance", R"({"rep":"2xchance","pay":0,"coin":"570000"})", 0, false},
               {"2xchance", R"({"rep":"2xchance","pay":70000,"coin":"570000"})", 0, true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    DailySpin2ResultLayer* popup = DailySpin2ResultLayer::create();
    ASSERT_TRUE(popup);
    popup->setDailySpin({.coin = 500000, .total = 70000});
    popup->showPopup(scene());
    h.frames(30);
    if (jsonw::Document answer; c.answer && jsonw::parse(answer, c.answer)) {
      engine::raise(c.event, answer);
    } else {
      FacebookResult result{.code = c.code};
      engine::raise(c.event, result);
    }
    h.frames(5);
    ASSERT_EQ(!top(), c.closes);
    if (c.closes) continue;
    EXPECT_TRUE(dynamic_cast<engine::Widget*>(part("collectBtn"))->touchable());
    top()->closePopup();
    h.frames(5);
  }
}

TEST_F(DailySpinTest, NothingToShow) {
  for (const char* gift : {"{}", "no", R"({"retcode":"failed"})", R"({"rep":"dailyspin","spinpay":0})"})
    EXPECT_FALSE(DailySpin2Layer::create(gift)) << gift;
}

}  // namespace
