// From the store's answer to the player's balance, against the real server: nothing is lost, and nothing is paid twice.
#include "base/times.h"
#include "model/game_db.h"
#include "model/iap_result.h"
#include "model/place.h"
#include "platform/billing.h"
#include "slot/core/offers/store_purchase.h"
#include "store/iap_manager.h"
#include "store/iap_payment_check.h"
#include "store/offer_popups.h"
#include "store/popups.h"
#include "store/purchase_popups.h"
#include "tests/slot/room/lobby_visit.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

// kPack adds 3,000,000 coins to the 1,000,000 a player starts with, hence the 4,000,000 expected
// in most tests here; a second payment would make it 7,000,000.
constexpr char kPack[] = "com.tobrakin.quillora.9100005", kOther[] = "com.tobrakin.quillora.9100010";
// Added to a fault so that only the page checking receipts is disturbed, while sign-in and balance
// go on working.
constexpr char kCheck[] = "&path=/payment/paycheck_playstore.php";

// buy() asks the test store, its receipt goes to the server to be checked, and a popup reports the
// outcome. Three things are watched on the way: the codes in ended, the purchases the store still
// holds as unfinished, and the balance on the counter against the one on the server.
class Purchases : public LobbyVisit {
 protected:
  // The test store has to be in place before the two singletons are made, and the destructor drops
  // them before it puts another billing service there.
  Purchases() {
    platform::services().billing = store;
    GameDB::destroyInstance();  // it belongs to the folder of an earlier player
    player().setPlace(Place::Lobby);
    player().setCoinShopItems(parsed("{}"));  // the usual ones
    registerPopups(storePopups());
    IAPPaymentCheck::getInstance();
    IAPManager::getInstance();
    // One code and a blank for each purchase that ends, in order: "0 1 " is a purchase that ended
    // with 0 followed by one that ended with 1. A purchase still under check has added nothing
    // yet.
    listeners.on(StorePurchase::kEnded, [this](engine::Event& e) {
      const auto* result = e.data<IAPResult>();
      ended += result ? std::to_string(result->resultCode) + " " : "? ";
    });
  }
  ~Purchases() override {
    IAPPaymentCheck::destroyInstance();
    IAPManager::destroyInstance();
    platform::services().billing = platform::makeBilling();
  }
  // False means that the request was not taken on, as when another one is still waiting for the
  // store.
  static bool buy(const char* product) { return IAPManager::getInstance()->requestPurchaseProcess(product, 0, 0); }
  // The screen of a running check is no popup that box() would give, so it is found by its z order
  // among the children of the current scene.
  static bool checking() {
    for (const auto& node : SceneResource::getInstance()->getCurrentScene()->children()) {
      if (node->z() == 59999 && node->children().front()->visible()) return true;
    }
    return false;
  }
  static std::string full(int number) { return "com.tobrakin.quillora." + std::to_string(number); }
  template <class Popup>
  bool shows(float seconds = 20) {
    // box() is asked again at each try, since the popup may come late or replace another. With no
    // box the cast gives null, which counts as not yet.
    return until([] { return dynamic_cast<Popup*>(box()) && dynamic_cast<Popup*>(box())->getInitComplete(); }, seconds);
  }

  std::shared_ptr<platform::TestStore> store = std::make_shared<platform::TestStore>();
  engine::Listeners listeners;
  std::string ended;
};

TEST_F(Purchases, APackComesToTheCounterAndTheShopCloses) {
  openPopup("coinShop");
  wait(1);
  h->tap(buttonOfBox("coinTab"));  // it opens on the starter pack
  wait(0.5f);
  ASSERT_TRUE(press("buyBtn"));
  ASSERT_TRUE(shows<PurchaseLayer>());
  EXPECT_EQ(player().getCoin(), 1'000'000u) << "not before the player has taken them";
  // The server has already booked the pack; the new balance is held here until okBtn moves it to
  // the counter.
  EXPECT_EQ(IAPPaymentCheck::getInstance()->getResUserCoin(), 4'000'000u);
  ASSERT_TRUE(press("okBtn"));
  wait(2);
  ASSERT_TRUE(shows<StepUpPopup>());
  ASSERT_TRUE(press("closeBtn"));
  wait(1);
  EXPECT_EQ(box(), nullptr) << "the shop is closed too";
  EXPECT_EQ(player().getCoin(), 4'000'000u);
  EXPECT_EQ(coins(), 4'000'000);
  EXPECT_EQ(store->unfinished(), "");
  EXPECT_EQ(ended, "0 ");
}

TEST_F(Purchases, AnAnswerThatWasLostIsNotPaidAgain) {
  // The server books the purchase but its answers are lost, so the box is a PurchaseResultLayer
  // and not the usual PurchaseLayer.
  fault(std::string("status&count=2") + kCheck);
  buy(kPack);
  ASSERT_TRUE(shows<PurchaseResultLayer>());
  wait(1);
  EXPECT_EQ(player().getCoin(), 4'000'000u) << "the new balance was asked for";
  EXPECT_EQ(coins(), 4'000'000);
  EXPECT_EQ(store->unfinished(), "");
}

TEST_F(Purchases, WithoutAServerThePurchaseWaitsForTheNextVisit) {
  fault(std::string("sign&count=100") + kCheck);
  buy(kPack);
  ASSERT_TRUE(until(checking));
  // The check gives up after about a minute: nothing in the first 55 seconds, then a popup within
  // the next 10. It has no okBtn, as there are no coins to take yet.
  EXPECT_FALSE(shows<PurchaseLayer>(55));
  ASSERT_TRUE(shows<PurchaseLayer>(10));
  EXPECT_EQ(buttonOfBox("okBtn"), nullptr);
  EXPECT_EQ(ended, "0 ");
  // The purchase must stay unfinished at the store, because that is what the next visit starts
  // from: entering a scene repeats the check without another buy().
  EXPECT_NE(store->unfinished(), "");
  ASSERT_TRUE(press("closeBtn"));
  fault("none");
  engine::raise(ParentScene::kEntered);
  ASSERT_TRUE(shows<PurchaseLayer>());
  ASSERT_TRUE(press("okBtn"));
  wait(2);
  EXPECT_EQ(player().getCoin(), 4'000'000u);
  EXPECT_EQ(store->unfinished(), "");
}

TEST_F(Purchases, AReceiptGoesToThePageOfItsStore) {
  IAPManager::getInstance()->setStoreType(IAPManager::Amazon);
  // Only this page is disturbed. Had the receipt gone to the other store's page, the popup would
  // come within the 5 seconds and the next check would fail.
  fault("sign&count=100&path=/payment/paycheck_amazon.php");
  buy(kPack);
  EXPECT_FALSE(shows<PurchaseLayer>(5));
  fault("none");
  EXPECT_TRUE(shows<PurchaseLayer>());
}

TEST_F(Purchases, ACancelledOneLeavesTheOneUnderCheckAlone) {
  // The delay keeps the first purchase under check while the second is bought and cancelled.
  fault(std::string("late&ms=200") + kCheck);
  buy(kPack);
  ASSERT_TRUE(until(checking));
  store->answerNext(1, "cancelled");
  // A running check does not stop a new request, but a request the store has not answered does, so
  // the same call is refused right after.
  EXPECT_TRUE(buy(kOther));
  EXPECT_FALSE(buy(kOther)) << "one at a time";
  ASSERT_TRUE(until([this] { return ended == "0 1 "; })) << ended;
  EXPECT_EQ(store->unfinished(), "");
  EXPECT_EQ(coins(), 4'000'000);
}

TEST_F(Purchases, ALateAnswerDoesNotEndTheNextCheck) {
  std::string first;
  // Holds the order of whichever purchase ended last. The second one must still be under check
  // when the late answer is put together, or that answer would carry the wrong order.
  listeners.on(StorePurchase::kEnded, [&](engine::Event& e) { first = e.data<IAPResult>()->orderId; });
  buy(kPack);
  ASSERT_TRUE(until([&] { return !first.empty(); }));
  wait(1);
  fault(std::string("sign&count=100") + kCheck);
  buy(kOther);
  ASSERT_TRUE(until(checking));
  jsonw::Document late = parsed(R"({"retcode":"paid","transaction_id":")" + first + "\"}");
  engine::raise("DVWebVerifyReceiptEvent", late);
  // Still one code: the answer named the first order, so the second purchase has neither ended nor
  // been finished at the store.
  EXPECT_EQ(ended, "0 ");
  EXPECT_NE(store->unfinished(), "");

  enterLobby();
  EXPECT_TRUE(checking()) << "the check goes on in the next scene";
}

TEST_F(Purchases, MembersFindTheirDealsFirst) {
  // The deal's times are taken from the running clock, so it is open now and for another 600
  // seconds.
  const std::string now = std::to_string(getTimeSec()), later = std::to_string(getTimeSec() + 600);
  player().setVIP(parsed(R"({"vip_class":30,"coupon2_cnt":1,"now":)" + now + "}"), false);
  player().getVIP()->setDealInfo(parsed(R"([{"productid":"9200005","amount":4.99,"coin":4500000,"gem":0,"vippoint":50,
      "more":50,"deal_start":)" + now + R"(,"deal_end":)" +
                                        later + "}]"));
  openPopup("coinShop");
  wait(1);
  if (const char* folder = std::getenv("LOOK")) h->shot(std::string(folder) + "/sale.png");
  EXPECT_FALSE(buttonOfBox("check")) << "no coupon for a deal";
  h->tap(buttonOfBox("coinTab"));
  wait(1.5f);
  EXPECT_TRUE(buttonOfBox("check"));
  h->tap(buttonOfBox("saleTab"));
  wait(0.5f);
  ASSERT_TRUE(press("buyBtn"));
  ASSERT_TRUE(shows<PurchaseLayer>());
  // 1,000,000 + 4,500,000, booked by the server before okBtn is pressed.
  EXPECT_EQ(coins(), 5'500'000);
}

TEST_F(Purchases, MachinesSellTheirOfferThroughAnEvent) {
  player().setGreatWinOffer(parsed(R"({"megawin_productid":"9400002","megawin_remain":600})"));
  StorePurchase wish{.productId = player().getGreatWinOffer().productId}, second = wish;
  engine::raise(StorePurchase::kEvent, wish);
  // Both events are handled before raise() returns, so taken can be read right away. The second
  // wish finds the first under way and is left untaken.
  engine::raise(StorePurchase::kEvent, second);
  EXPECT_TRUE(wish.taken);
  EXPECT_FALSE(second.taken);
  ASSERT_TRUE(shows<PurchaseLayer>());
  EXPECT_EQ(player().remainGreatWinOfferTime(), 0);
  EXPECT_EQ(ended, "0 ");
}

TEST_F(Purchases, ARefusedOneHoldsUpNoOther) {
  buy("com.tobrakin.quillora.1");  // which the server does not sell
  ASSERT_TRUE(shows<PurchaseLayer>(70));
  ASSERT_TRUE(press("closeBtn"));
  wait(1);
  EXPECT_FALSE(IAPManager::getInstance()->getRestorePurchase()) << "once a run";
  fault(std::string("sign&count=100") + kCheck);
  buy(kPack);
  ASSERT_TRUE(shows<PurchaseLayer>(70));
  ASSERT_TRUE(press("closeBtn"));
  fault("none");
  engine::raise(ParentScene::kEntered);
  // One code each for the refused purchase, for kPack when its check gave up, and for kPack again
  // when the new scene repeated the check.
  ASSERT_TRUE(until([this] { return ended == "0 0 0 "; }));
  // Looks for kPack alone, which leaves open whether the refused purchase is still listed.
  EXPECT_EQ(store->unfinished().find(kPack), std::string::npos);
  EXPECT_EQ(coins(), 4'000'000);
}

TEST_F(Purchases, WheelSpinsWaitForTheLobbyAndAreKeptUntilPaidOut) {
  std::vector<std::string> told;
  listeners.on(PaidSpins::kBought, [&](engine::Event& e) {
    // Whoever hears of the spins has to mark them as taken; the payId is kept to report them paid
    // out later.
    e.data<PaidSpins>()->taken = true;
    told.push_back(e.data<PaidSpins>()->payId);
  });
  player().setPlace(Place::SlotRoom);
  // The first turn of the loop is cancelled, the second is paid. The paid one adds no code while
  // the player is in a slot room, so ended stays at "1 ".
  store->answerNext(1, "cancelled");
  for (int i = 0; i < 2; ++i) {
    buy(full(9500003).c_str());
    wait(3);
  }
  EXPECT_EQ(ended, "1 ") << "only the paid one waits";
  // The place is set before the event, since the purchase goes on only in the lobby.
  player().setPlace(Place::Lobby);
  engine::raise(ParentScene::kEntered);
  ASSERT_TRUE(until([&] { return !told.empty(); }));
  EXPECT_EQ(box(), nullptr);
  EXPECT_NE(store->unfinished(), "");
  // Being told of the spins does not finish the purchase. Only this event with the same payId
  // does, so spins not yet paid out are not lost.
  PaidSpins spins{.payId = told[0]};
  engine::raise(PaidSpins::kPaidOut, spins);
  EXPECT_EQ(store->unfinished(), "");
  EXPECT_FALSE(IAPManager::getInstance()->getRestorePurchase());
}

TEST_F(Purchases, BingoDrawsAreToldWithoutAPopup) {
  int told = 0;
  listeners.on("customEventBingoDrawsReslut", [&](engine::Event&) { ++told; });
  buy(full(9900001).c_str());
  ASSERT_TRUE(until([this] { return ended == "0 "; }));
  EXPECT_EQ(told, 1);
  EXPECT_EQ(IAPPaymentCheck::getInstance()->getPurchaseType(), 5);
  EXPECT_EQ(IAPPaymentCheck::getInstance()->getProductId(), full(9900001));
  EXPECT_EQ(box(), nullptr);
  EXPECT_EQ(store->unfinished(), "");
}

}  // namespace
