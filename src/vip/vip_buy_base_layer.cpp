/*
 * Fills the VIP shop's pack and deal pages, switches between them and hands a tapped pack to the
 * store. initShop runs the setup in order: the subclass supplies the rookie and high roller pages,
 * the deals follow, and the coupon strip comes after a tab is selected because its text depends on
 * that tab. Amounts and points are written into labels and read back from them later, and a filled
 * panel's tag holds its product, so the panels are state as well as display. A purchase leaves as
 * a StorePurchase event and its result returns through kEnded.
 */
#include "vip/vip_buy_base_layer.h"

#include "base/numbers.h"
#include "engine/core/log.h"
#include "model/game_user.h"
#include "model/iap_result.h"
#include "model/product_catalogue.h"
#include "model/stat_manager.h"
#include "model/vip_info.h"
#include "slot/core/offers/store_purchase.h"

namespace {

constexpr int kNoProduct = 0, kDealPacks = 3;

// A position outside 1 to 6 falls back to picture 4. So ("coin", 1, 6) gives
// vip/payment/coin/coin_highroller_06.png, while position 9 gives the one that ends in _04. Any
// nonzero highRoller counts as high roller, so a Tab value can be passed as it is.
std::string titleImage(const char* goods, int highRoller, int position) {
  return engine::strf("vip/payment/%s/%s_%s_%02d.png", goods, goods, highRoller ? "highroller" : "rookie",
                      position >= 1 && position <= 6 ? position : 4);
}

void setDealPicture(engine::Node* sprite, const std::string& name) {
  club::setPicture(sprite, "vip/payment/deal/" + name + ".png");
}

}  // namespace

std::string VIPBuyBaseLayer::getMyCardImage(int vipClass) {
  return club::classFrame("vip/payment/common/card_", vipClass);
}

std::string VIPBuyBaseLayer::getStatusInfoImage(int vipClass) {
  return club::classFrame("vip/payment/common/info_coin_", vipClass);
}

std::string VIPBuyBaseLayer::getCoinTitleImage(int highRoller, int position) {
  return titleImage("coin", highRoller, position);
}

std::string VIPBuyBaseLayer::getGemTitleImage(int highRoller, int position) {
  return titleImage("diamond", highRoller, position);
}

// Fails only when the base popup or the scene file does. The results of the page, deal and coupon
// steps are ignored, so a shop that lacks one of these nodes still opens without it.
bool VIPBuyBaseLayer::initShop(const char* sceneFile, ShopKind kind) {
  if (!PopupLayer::init()) return false;
  for (const char* sheet : {"common", "coin", "diamond"}) {
    engine::frames().addSheet(engine::strf("vip/payment/%s/images.plist", sheet));
  }
  if (!build(sceneFile, {{"closeBtn", [this] { closePopup(false); }}})) return false;
  stretchForWideScreen();
  engine::setVisible(root()->child("freeOfCharge"), StoreState::ask().freeOfCharge);
  progressingLayer_ = ProgressingLayer::over(this);
  on(StorePurchase::kEnded, [this](engine::Event& event) { onPayResultForBtn(event); });
  shopKind_ = kind;
  initRookieNode();
  initHighRollerNode();
  initDealNode();
  showPage(Rookie);
  initCouponNode();
  initCouponMoreNode();
  return true;
}

// ---- Tabs

engine::Node* VIPBuyBaseLayer::initTab(Tab tab) {
  constexpr const char* kNames[] = {"rookie", "high", "deal"};
  Page& page = pages_[tab];
  page.node = root()->child(engine::strf("%sNode", kNames[tab]));
  // The button is looked up only where the page exists, so a tab without a page gets no click
  // handler.
  page.tab = page.node ? root()->child<engine::Button>(engine::strf("%sTab", kNames[tab])) : nullptr;
  if (page.tab) page.tab->onClick([this, tab](engine::Widget*) { onTouchTab(tab); });
  return page.node;
}

void VIPBuyBaseLayer::onTouchTab(Tab tab) {
  // A tap on the open tab must change nothing, or it would restart the coupon animation. initShop
  // has selected Rookie already, so a later request for Rookie ends here too.
  if (tab == selectedTab_) return;
  showPage(tab);
  carryCouponToTab();
}

void VIPBuyBaseLayer::showPage(Tab tab) {
  selectedTab_ = tab;
  for (const Page& page : pages_) {
    const bool shown = &page == &pages_[tab];
    engine::setVisible(page.node, shown);
    if (page.tab) page.tab->setBright(shown);
  }
}

// ---- Packs

engine::Node* VIPBuyBaseLayer::panelAt(engine::Node* page, int position) {
  return page ? page->child(engine::strf("Panel_%d", position)) : nullptr;
}

// The two taps differ: one on the panel shows the class that the pack would bring, one on its
// buyBtn buys. A null panel, or one that is no widget, is left alone.
void VIPBuyBaseLayer::initPack(engine::Node* panel, int product) {
  auto* widget = dynamic_cast<engine::Widget*>(panel);
  if (!widget) return;
  widget->onClick([this](engine::Widget* sender) { onTouchStatusUpCallback(sender); });
  widget->setEnabled(!storeRefuses(product));
  sell(panel->child<engine::Widget>("buyBtn"), product);
  setPaymentText(product, panel);
  engine::setVisible(panel->child("statusUpNode"), false);
}

// Writes the amount twice: coinText is raised and lowered by coupons, while orgCoinText keeps the
// plain figure that the coupon code returns to. An amount or point value of zero leaves the
// scene's own text in place, and so does an unknown product or a configuration below 2.
void VIPBuyBaseLayer::setPaymentText(int product, engine::Node* panel) {
  const IAPResource* pack = ProductCatalogue::getInstance()->getIAPResource(product);
  if (!pack || GameUser::getInstance()->getConfVer() < 2) return;
  if (const uint64_t coins = club::amountOf(pack->getAmount())) {
    for (const char* name : {"coinText", "orgCoinText"}) engine::setText(panel->child(name), getCurrencyString(coins));
  }
  // showPerDollar finds the product through this tag, so it has to be set first.
  panel->setTag(product);
  showPerDollar(panel, 0);
  if (const uint64_t points = club::amountOf(pack->getVipPoint())) {
    engine::setText(panel->child("ptsText"), getCurrencyString(points, "+"));
  }
  if (auto* button = panel->child<engine::Button>("buyBtn")) button->setTitle("$" + pack->getPrice());
}

void VIPBuyBaseLayer::showPerDollar(engine::Node* panel, int couponPercent) {
  const IAPResource* pack = ProductCatalogue::getInstance()->getIAPResource(panel->tag());
  const uint64_t coins = pack ? club::amountOf(pack->getVcPer()) : 0;
  if (coins == 0) return;
  // Whole-number maths that rounds down: 1505 per dollar with a 10 percent coupon gives 150 more,
  // thus 1655. Percent 0 restores the plain figure.
  const uint64_t more = coins * static_cast<uint64_t>(couponPercent) / 100;
  engine::setText(panel->child("vcperText"), getCurrencyString(coins + more) + " Per $1");
}

// Adds the pack's points, read back from its label, to the player's own and looks for a class
// above the present one that the sum reaches. With 900 points and a pack of 200, a class at 1000
// passes and one at 2000 does not. The last match in the list sets the picture, so the list's
// order matters. Without a match the node stays hidden.
void VIPBuyBaseLayer::onTouchStatusUpCallback(engine::Node* panel) {
  // The badge of the panel tapped before goes first, so at most one is open at a time.
  engine::setVisible(shownStatusUpNode_, false);
  shownStatusUpNode_ = panel->child("statusUpNode");
  const VIP* vip = club::record();
  const auto* points = panel->child<engine::Label>("ptsText");
  if (!shownStatusUpNode_ || !vip || !points || !VIPInfo::getInstance()) return;
  const int64_t total = vip->getPoint() + static_cast<int64_t>(club::amountOf(points->text()));
  for (const VIPDef& def : VIPInfo::getInstance()->getVipList()) {
    if (def.getClass() <= vip->getClass() || def.getPoint() > total) continue;
    club::setPicture(shownStatusUpNode_->child("upClass"), getStatusInfoImage(def.getClass()));
    shownStatusUpNode_->setVisible(true);
  }
}

// ---- Deals

bool VIPBuyBaseLayer::offersFirstPurchase() {
  const GameUser& player = *GameUser::getInstance();
  return player.isFacebookUser() && player.getPayment() == 0 && player.getVIP() &&
         player.getVIP()->getSpecialOffer() == 0;
}

bool VIPBuyBaseLayer::initDealNode() {
  engine::Node* deals = initTab(Deal);
  if (!deals) return false;
  const VIP* vip = club::record();
  // A single-pack deal outranks the first-purchase offer. The tab shows only for one of the two,
  // and the blank page needs a VIP record with neither.
  const bool single = vip && vip->getDealUse(), first = !single && offersFirstPurchase();
  engine::setVisible(pages_[Deal].tab, single || first);
  engine::setVisible(deals->child("singlePackNode"), single);
  engine::setVisible(deals->child("startPackNode"), first);
  engine::setVisible(deals->child("multiPackNode"), false);
  engine::setVisible(deals->child("blankPackNode"), vip && !single && !first);
  if (single) initDealSinglePackNode(0);
  if (first) {
    sell(deals->find<engine::Widget>("startPackNode/buyLayout"), kFirstPurchase);
    if (engine::Node* pack = deals->child("startPackNode")) setPaymentText(kFirstPurchase, pack);
  }
  return vip != nullptr;
}

bool VIPBuyBaseLayer::initDealSinglePackNode(int kind) {
  const char* goods = kind == 1 ? "diamond" : "coin";
  engine::Node* page = root()->find("dealNode/singlePackNode");
  setDealPicture(root()->find("dealNode/singlePackNode/titleBg"), std::string("deal_title_") + goods);
  for (int i = 1; i <= kDealPacks && panelAt(page, i); ++i) {
    engine::Node* panel = panelAt(page, i);
    setDealPicture(panel->child("barBg"), std::string("deal_bar_") + goods);
    // Counts down from the largest picture: panels 1, 2 and 3 get 6, 5 and 4. The pictures are
    // those of the high roller packs, for gems and coins alike.
    club::setPicture(panel->child("dealImg"), titleImage(goods, HighRoller, 7 - i));
    sell(panel->child<engine::Widget>("buyBtn"), kNoProduct);
  }
  return true;
}

bool VIPBuyBaseLayer::initDealMultiPackNode(int kind) {
  const bool gems = kind == 2;
  engine::Node* page = root()->find("dealNode/multiPackNode");
  setDealPicture(root()->find("dealNode/multiPackNode/titleBg"),
                 gems ? "deal_title_coin_dia_mix" : "deal_title_coin_coupon_mix");
  for (int i = 1; i <= kDealPacks && panelAt(page, i); ++i) {
    engine::Node* panel = panelAt(page, i);
    setDealPicture(panel->child("barBg"), "deal_bar_mix");
    club::setPicture(panel->child("dealImg"), getCoinTitleImage(HighRoller, 4));
    club::setPicture(panel->child("plusImg"),
                     gems ? getGemTitleImage(HighRoller, 5) : "vip/payment/deal/coupon_mix_icon.png");
    sell(panel->child<engine::Widget>("buyBtn"), kNoProduct);
  }
  return true;
}

// ---- The purchase

bool VIPBuyBaseLayer::storeRefuses(int product) {
  return StoreState::ask().refuses(product);
}

void VIPBuyBaseLayer::sell(engine::Widget* button, int product) {
  if (button) button->onClick([this, product](engine::Widget*) { onTouchBuyCoin(product); });
}

// The overlay comes first: where there is no store, the attempt ends inside the call.
void VIPBuyBaseLayer::onTouchBuyCoin(int product) {
  // Asked again at the tap, because the store may have become busy or begun to refuse the product
  // since the page was built.
  if (product == kNoProduct || StoreState::ask().buying || storeRefuses(product)) return;
  StorePurchase purchase{.productId = ProductCatalogue::convertProductId(product)};
  if (product != kFirstPurchase) {  // a deal, which no coupon raises
    purchase.couponKind = selectedCoupon_;
    purchase.couponPercent = static_cast<int>(lastCouponPercent_);
  }
  engine::setVisible(progressingLayer_, true);
  engine::raise(StorePurchase::kEvent, purchase);
  // The listener sets taken on this very object during raise. If nobody took the purchase, no
  // result will come to lift the overlay, so it is lifted here. Otherwise it stays until
  // onPayResultForBtn.
  if (!purchase.taken) engine::setVisible(progressingLayer_, false);
  StatManager::logForStat(StatManager::Purchase,
                          "VIPBuyBaseLayer::onTouchBuyCoin -> PID(%s), CouponKind(%d), CouponPer(%f)",
                          purchase.productId.c_str(), purchase.couponKind, static_cast<double>(purchase.couponPercent));
}

void VIPBuyBaseLayer::onPayResultForBtn(engine::Event& event) {
  engine::setVisible(progressingLayer_, false);
  const auto* purchase = event.data<IAPResult>();
  // Only result code 0 closes the shop. With any other code, or no result at all, the overlay is
  // gone and the player can try again.
  if (!purchase || purchase->resultCode != 0) return;
  dispatchLobbyPopupClearEvent();  // no further notice of the lobby on top of the purchase's result
  closePopup(false);
}
