// The club's screens for the records that a play seldom meets, and those that no button opens.
#include "base/game_setting.h"
#include "model/place.h"
#include "model/vip_info.h"
#include "slot/core/offers/store_purchase.h"
#include "tests/slot/room/lobby_visit.h"
#include "vip/class_cards.h"
#include "vip/info_popups.h"
#include "vip/notices.h"
#include "vip/popups.h"
#include "vip/vip_home_layer.h"
#include "vip/vip_shops.h"

namespace {

// Each test gives the player a club record, opens a screen on it and reads or taps the screen's
// nodes by path. The popups are registered in the constructor, before any test can present one.
class ClubScreens : public LobbyVisit {
 protected:
  ClubScreens() { registerPopups(vipPopups()); }
  // The second argument is a run of JSON fields without braces; the comma is added only when there
  // are some, as an empty tail after a comma would not parse.
  void member(int vipClass, const std::string& more = "") {
    player().setVIP(parsed("{\"vip_class\":" + std::to_string(vipClass) + (more.empty() ? "" : ",") + more + "}"),
                    false);
  }
  // Hands the popup back, so that creating and showing it fit on one line. The half second lets it
  // settle before it is tapped.
  template <class Popup>
  Popup* show(Popup* popup) {
    presentPopup(popup);
    wait(0.5f);
    return popup;
  }
  // Paths start at the screen's first child, not at the screen itself.
  template <class T = engine::Node>
  static T* at(engine::Node* screen, const std::string& path) {
    return screen->children().front()->find<T>(path);
  }
  static std::string text(engine::Node* screen, const std::string& path) {
    return at<engine::Label>(screen, path)->text();
  }
  void tap(engine::Node* screen, const std::string& path, float seconds = 1) {
    h->tap(at(screen, path));
    wait(seconds);
  }
  // Puts the panel's digit and its three lines into one string, such as "2|NEED|7 pts.|MORE TO
  // BE", so that one comparison covers both the choice and the text. The digit is character 6 of
  // the layer's name.
  static std::string row(engine::Node* lounge) {
    const std::string layer = at(lounge, "status1Layer")->visible() ? "status1Layer" : "status2Layer";
    std::string all = layer.substr(6, 1);
    for (const char* line : {"0", "1", "2"}) all += "|" + text(lounge, layer + "/txtNextGrade1_" + line);
    return all;
  }

  // A piece of a record for member(): two coupons of kind 1 at 15 percent and one of kind 2 at 100
  // percent.
  const std::string coupons = R"("coupon1_cnt":2,"coupon1_per":15,"coupon2_cnt":1,"coupon2_per":100)";
};

TEST_F(ClubScreens, TheLoungeChoosesItsPanel) {
  // Panel 2 is for a member who stays in the class while a higher one exists, panel 1 for one who
  // rises or is already at 90. Status 1 and 2 replace the missing points by a message, and a
  // negative number of points reads as 0.
  const struct {
    int now, next, after, status, missing;
    const char* row;
  } cases[] = {{30, 30, 40, 0, 1000, "2|NEED|1,000 pts.|MORE TO STAY AT"},
               {30, 30, 40, 0, -5, "2|NEED|0 pts.|MORE TO STAY AT"},
               {80, 80, 90, 1, 0, "2|EXPECTED STATUS||FOR NEXT MONTH"},
               {80, 90, 90, 2, 0, "1||CONGRATULATIONS!|"},
               {30, 40, 40, 0, 7, "1|NEED|7 pts.|MORE TO BE"},
               {90, 90, 90, 0, 5000, "1|NEED|5,000 pts.|MORE TO STAY AT"}};
  for (const auto& c : cases) {
    member(c.now,
           engine::strf(R"("next1_vip_class":%d,"next2_vip_class":%d,"next_vip_status":%d,"remain1_vip_point":%d)",
                        c.next, c.after, c.status, c.missing));
    EXPECT_EQ(c.row, row(VIPHomeLayer::create()));
  }
  // Class 200 has a panel of its own, outside the two that row() reads.
  member(200);
  EXPECT_EQ("Dear. GUEST", text(VIPHomeLayer::create(), "statusVVIPLayer/txtUserName"));
  member(30, R"("next1_vip_class":30,"next2_vip_class":40,"next_vip_status":1,"remain1_vip_point":9)");
  VIPHomeLayer* lounge = VIPHomeLayer::create();
  // Both calls write to the same label of the same lounge, so the second has to replace what the
  // first left there. Unlike the panels above, it puts NEED and the points into one line.
  ASSERT_TRUE(lounge->loadStatusUpLayer());
  EXPECT_EQ("EXPECTED STATUS", text(lounge, "status2Layer/txtNextGrade1_1"));
  ASSERT_TRUE(lounge->loadStatusBronzeLayer());
  EXPECT_EQ("NEED 9 pts.", text(lounge, "status2Layer/txtNextGrade1_1"));
}

TEST_F(ClubScreens, OneLoungeAtATimeWhoseCouponsGoRoundForEver) {
  member(50, coupons);
  VIPHomeLayer* lounge = show(VIPHomeLayer::create());
  // While the first lounge is open a second can't be made; closing it at the end makes room again.
  EXPECT_EQ(nullptr, VIPHomeLayer::create());
  const auto* view = at<engine::PageView>(lounge, "couponPageView");
  // With two kinds, a step either way leads to the other page: odd turns end on tag 2, even ones
  // on tag 1. The page count must stay below 10 over thirty turns, so pages can't simply pile up
  // at the ends.
  for (int turn = 1; turn <= 30; ++turn) {
    tap(lounge, turn <= 15 ? "btnCouponLeft" : "btnCouponRight", 0.5f);
    ASSERT_EQ(1 + turn % 2, view->page(view->current())->tag()) << turn;
    ASSERT_LT(view->pageCount(), 10);
  }
  // Turn 30 ended on tag 1, so tag 2 shows that the view has moved without a tap.
  wait(5);
  EXPECT_EQ(2, view->page(view->current())->tag()) << "it turns by itself";
  tap(lounge, "closeBtn");
  EXPECT_NE(nullptr, VIPHomeLayer::create());
}

TEST_F(ClubScreens, GemsClaimedInASlotRoomAreCounted) {
  // The server checks the claim against its own record, so the class is set there as well as in
  // the client's.
  control("set?vip=30&user=" + player().getUserId());
  member(30, R"("gem_reward":10)");
  player().setPlace(Place::SlotRoom);
  VIPHomeLayer* lounge = show(VIPHomeLayer::create());
  const int64_t before = player().getGem();
  tap(lounge, "gemLayer/btnVip");
  // The gems come with the server's answer, so the test waits for them instead of reading them
  // right after the tap.
  EXPECT_TRUE(until([&] { return player().getGem() == before + 10; }));
  EXPECT_TRUE(at(lounge, "gemLayer/gem_no")->visible());
}

TEST_F(ClubScreens, NoVariantOfTheGradeUpAddsToTheBalance) {
  member(40, R"("status_bonus":400000)");
  const uint64_t balance = player().getCoin();
  int type = 0;
  // The names follow the numbers of the enum, as type goes up by one with each: 0 is platinumUp
  // and 3 is firstSilverUp.
  for (const std::string panel : {"platinumUp", "goldUp", "silverUp", "firstSilverUp"}) {
    VIPGradeUpLayer* popup = show(VIPGradeUpLayer::create(VipGradeUpLayerType(type++)));
    ASSERT_TRUE(popup && at(popup, panel)->visible());
    // Two seconds after the closing tap leave time for a late addition, which would count the
    // bonus of 400,000 a second time.
    tap(popup, panel + "/btnClose", 2);
    EXPECT_EQ(balance, player().getCoin());
  }
}

TEST_F(ClubScreens, APurchaseCarriesTheCouponUnlessTheStoreRefusesThePack) {
  // Collects the purchases as "product kind percent;" in the order they are asked for, with 0 0
  // where no coupon goes along. The first 22 characters of a product's name are cut off, so each
  // name must be at least that long.
  std::string asked;
  engine::Listeners store;
  // Answers the shop's question about the store within the event, by writing into its data.
  store.on(StoreState::kEvent, [](engine::Event& e) { e.data<StoreState>()->type = StoreState::Amazon; });
  store.on(StorePurchase::kEvent, [&](engine::Event& e) {
    const StorePurchase& p = *e.data<StorePurchase>();
    asked += engine::strf("%s %d %d;", p.productId.substr(22).c_str(), p.couponKind, p.couponPercent);
  });
  member(50, coupons);
  player().setFacebookUser(true);
  VIPBuyCoinLayer* shop = show(VIPBuyCoinLayer::create());
  // The coupon is chosen first and applies to the buys after it. Kind 1 at 15 percent and later
  // kind 2 at 100 percent each reach one purchase; of the five buy taps, one leaves no entry.
  tap(shop, "couponNode/plusNode/couponBtn");
  tap(shop, "rookieNode/Panel_2/buyBtn");
  tap(shop, "rookieNode/Panel_7/buyBtn");
  tap(shop, "couponNode/vipNode/couponBtn");
  tap(shop, "highTab");
  tap(shop, "highNode/Panel_1/buyBtn");
  tap(shop, "highNode/Panel_2/buyBtn");
  tap(shop, "dealTab");
  tap(shop, "dealNode/startPackNode/buyLayout");
  EXPECT_EQ("9100010 1 15;9000001 0 0;9100200 2 100;9000001 0 0;", asked);

  VIPBuyGemLayer* gems = show(VIPBuyGemLayer::create());
  // The pack is set up and shown by hand, and the start pack is hidden so that it can't take the
  // tap.
  gems->initDealMultiPackNode(2);
  tap(gems, "dealTab");
  at(gems, "dealNode/startPackNode")->setVisible(false);
  at(gems, "dealNode/multiPackNode")->setVisible(true);
  // Drops the earlier purchases, so that anything found now comes from this tap.
  asked.clear();
  tap(gems, "dealNode/multiPackNode/Panel_1/buyBtn");
  EXPECT_EQ("", asked) << "it has no product";
}

TEST_F(ClubScreens, ThePagerShowsVVipToThemAloneAndOpensOnTheOwnClass) {
  member(90);
  VIPBenefitInfoLayer* pager = VIPBenefitInfoLayer::create();
  // Nine pages for an ordinary member. Class 90 is the last of them, so there is no way further
  // right; the tenth page needs the vvip field.
  EXPECT_EQ(9u, at(pager, "statusView")->children().size());
  EXPECT_FALSE(at<engine::Button>(pager, "rightBtn")->enabled());
  member(200, R"("vvip":1)");
  EXPECT_EQ(10u, at(VIPBenefitInfoLayer::create(), "statusView")->children().size());
  const VIPDef* vvip = VIPInfo::getInstance()->getVipDefinition(200);
  // This class isn't reached by points, so a dash stands in their place.
  EXPECT_EQ("-", text(VIPLevelLayer::create(vvip), "point"));
  EXPECT_EQ("100M", text(VIPStatusLayer::create(vvip, nullptr), "statusUpBonus"));
}

TEST_F(ClubScreens, TheAnnouncementEndsForGood) {
  // Starts at a value other than the expected 1, so a callback that never runs is noticed.
  int type = -1;
  VIPNotiLayer* notice = VIPNotiLayer::create();
  presentPopup(notice, [&](int result) { type = result; });
  wait(0.5f);
  tap(notice, "rewardBtn");
  EXPECT_EQ(1, type);
  EXPECT_FALSE(GameSetting::getInstance()->isVipNoti());
  GameSetting::getInstance()->setVIPNoti(true);
  // The question also has an effect: it switches the setting off again, which the last line reads.
  // The two can't change places.
  EXPECT_FALSE(VIPNotiLayer::isEnabled()) << "its month is long over";
  EXPECT_FALSE(GameSetting::getInstance()->isVipNoti());
}

}  // namespace
