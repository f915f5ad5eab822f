// The VIP shop's coupons: one at a time is selected, badges come onto the packs, and their amounts count up.
#include <cmath>

#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "model/game_user.h"
#include "model/vip_info.h"
#include "slot/core/offers/store_purchase.h"
#include "ui/number_action.h"
#include "vip/vip_buy_base_layer.h"

using club::Coupon;

namespace {

// None is left out on purpose: loops over this list look up each kind's nodes, and None has none.
constexpr Coupon::Kind kKinds[] = {Coupon::Plus, Coupon::Vip};

struct Look {
  const char *name, *check;     // the strip's nodes of a coupon begin with its name
  const char *on, *off, *more;  // pictures
  int fromClass;
};
// Any kind but Plus gets the Vip entry, None included, so callers rule None out before they ask.
const Look& lookOf(Coupon::Kind kind) {
  static constexpr Look kPlus{"plus", "checkPlus", "Coupon_bg_s_on", "Coupon_bg_s_off", "coupon_up_bg2", club::Gold};
  static constexpr Look kVip{"vip", "checkVip", "Coupon_100_s", "Coupon_100_s_off", "coupon_up_bg", club::Silver};
  return kind == Coupon::Plus ? kPlus : kVip;
}

std::string picture(const char* name) {
  return engine::strf("vip/payment/common/%s.png", name);
}

// fromClass is the lowest class that may use the coupon: Gold and above for Plus, Silver and above
// for Vip. Without a VIP record both are locked.
bool unlocked(Coupon::Kind kind) {
  return club::record() && club::record()->getClass() >= lookOf(kind).fromClass;
}

bool available(Coupon::Kind kind) {
  return unlocked(kind) && Coupon::of(kind).left() > 0;
}

}  // namespace

// Null when the strip itself is missing, so the coupon code can run in a shop without one.
engine::Node* VIPBuyBaseLayer::strip(std::string_view path) const {
  return couponNode_ ? couponNode_->find(path) : nullptr;
}

engine::Button* VIPBuyBaseLayer::couponButton(Coupon::Kind kind) const {
  return dynamic_cast<engine::Button*>(strip(engine::strf("%sNode/couponBtn", lookOf(kind).name)));
}

// couponNode_ has to be set before anything else, since strip() searches below it. A player
// without a record still gets both coupons drawn, as locked, but the card and the points line keep
// the scene's content and the result is false.
bool VIPBuyBaseLayer::initCouponNode() {
  couponNode_ = root()->child("couponNode");
  if (!couponNode_) {
    engine::logf("VIPBuyBaseLayer::initCouponNode -> Failed to Init CouponNode");
    return false;
  }
  for (const Coupon::Kind kind : kKinds) initCoupon(kind);
  markCoupon(Coupon::None);
  const VIP* vip = club::record();
  if (!vip) return false;
  club::setPicture(strip("vipCard"), getMyCardImage(vip->getClass()));
  const VIPInfo* table = VIPInfo::getInstance();
  const VIPDef* next = table ? table->getVipDefinition(vip->getClass() + club::kClassStep) : nullptr;
  // With 3200 points and the next class at 5000 the text is "Next 1800". With 5400 the difference
  // is -400, which is shown as "Next 0". No next class in the table leaves 0 and gives "Highest".
  const int left = next ? next->getPoint() - vip->getPoint() : 0;
  // Points beyond the next class's wait for the first of the month.
  engine::setText(strip("leftPointText"), left != 0 ? engine::strf("Next %d", std::max(left, 0)) : "Highest");
  return true;
}

void VIPBuyBaseLayer::initCoupon(Coupon::Kind kind) {
  const Look& look = lookOf(kind);
  const Coupon coupon = Coupon::of(kind);
  // Two levels: live decides between the lock and the coupon's own node, usable decides whether
  // that node can be tapped. A coupon that is live but not usable keeps its node, with the off
  // picture, a disabled button and neither count nor time limit.
  const bool live = unlocked(kind) && coupon.granted(), usable = coupon.usable();
  const auto part = [&](const char* name) { return strip(std::string(look.name) + name); };
  engine::setVisible(part("Lock"), !live);
  engine::setVisible(part("Wallet"), !live);
  engine::setVisible(part("Node"), live);
  engine::setVisible(part("Node/countLayer"), usable);
  engine::setVisible(part("Node/limitLayer"), usable);
  engine::setText(part("Node/countLayer/countText"), std::to_string(coupon.left()));
  engine::setText(part("Node/limitLayer/limitText"), VIP::getCouponRemainTimeString(coupon.remainTime));
  engine::Button* button = couponButton(kind);
  if (!button) return;
  button->onClick([this, kind](engine::Widget*) { onTouchCoupon(kind); });
  button->setPictures(picture(usable ? look.on : look.off));
  button->setEnabled(usable);
  if (kind != Coupon::Plus) return;
  button->setTitle(club::percentText(coupon.percent));
  button->setTitleColor(usable ? Coupon::kInk : Coupon::kSpentInk);
}

bool VIPBuyBaseLayer::initCouponMoreNode() {
  couponMoreNode_ = root()->child("couponMoreNode");
  if (!couponMoreNode_) engine::logf("VIPBuyBaseLayer::initCouponMoreNode -> Failed to Init CouponMore Node");
  engine::setVisible(couponMoreNode_, false);
  return couponMoreNode_ != nullptr;
}

// The one place that writes selectedCoupon_, which keeps the check marks and the text in step with
// it. The text also depends on the selected tab, so a tab change must store the new tab before it
// calls this. On the Deal tab coupons count as unavailable.
void VIPBuyBaseLayer::markCoupon(Coupon::Kind kind) {
  selectedCoupon_ = kind;
  for (const Coupon::Kind one : kKinds) engine::setVisible(strip(lookOf(one).check), one == kind);
  const bool any = selectedTab_ != Deal && (available(Coupon::Plus) || available(Coupon::Vip));
  std::string text = any ? "Coupon NOT selected" : "No available coupon(s)";
  if (kind != Coupon::None) text = engine::strf("%d%% coupon selected", Coupon::of(kind).percent);
  engine::setText(strip("infoText"), text);
}

void VIPBuyBaseLayer::onTouchCoupon(Coupon::Kind kind) {
  // A tap on the selected coupon clears it, and a tap on the other one replaces it. A coupon whose
  // time has run out, or any on the Deal tab, ends in None as well.
  const bool select = kind != selectedCoupon_ && selectedTab_ != Deal && Coupon::of(kind).remainTime > 0;
  markCoupon(select ? kind : Coupon::None);
  setCouponMoreNode(select);
}

// The shop kind goes first, because a tab change may redraw the badges, which depend on it. The
// coupon goes through the same toggle as a tap, so naming one that is selected already would clear
// it.
void VIPBuyBaseLayer::setSelectedCoupon(Tab tab, ShopKind shopKind, Coupon::Kind coupon) {
  shopKind_ = shopKind;
  onTouchTab(tab);
  if (coupon != Coupon::None) onTouchCoupon(coupon);
}

void VIPBuyBaseLayer::carryCouponToTab() {
  const bool deal = selectedTab_ == Deal;
  for (const Coupon::Kind kind : kKinds) {
    if (engine::Button* button = couponButton(kind)) button->setEnabled(!deal && Coupon::of(kind).left() > 0);
  }
  engine::setVisible(strip("dealLock"), deal);
  // Passing the same coupon back is not idle: it rewrites the text for the new tab.
  markCoupon(deal ? Coupon::None : selectedCoupon_);
  if (deal) lastCouponPercent_ = 0;
  // The page just opened may still show raised amounts from a coupon that was cleared on another
  // tab. They must return to the plain figures before a coupon still selected is applied below.
  setOrgCoinText();
  if (selectedCoupon_ != Coupon::None) return setCouponMoreNode(true);
  engine::stop(couponMoreNode_);
  engine::setVisible(couponMoreNode_, false);
}

void VIPBuyBaseLayer::setCouponMoreNode(bool show) {
  const VIP* vip = club::record();
  if (!vip) return;
  // Such a player's third pack on the rookie page of the coin shop gets no badge. The first two
  // high roller packs lose theirs when the store refuses the product.
  const bool newcomer = GameUser::getInstance()->getPayment() == 0 && vip->getSpecialOffer() == 0;
  const StoreState store = StoreState::ask();
  for (int i = 1; show && i <= kPacks && panelAt(couponMoreNode_, i); ++i) {
    engine::Node* panel = panelAt(couponMoreNode_, i);
    club::setPicture(panel->child("titleImg"),
                     (shopKind_ == Coins ? getCoinTitleImage : getGemTitleImage)(selectedTab_, i));
    club::setPicture(panel->child("background"), picture(lookOf(selectedCoupon_).more));
    engine::setText(panel->child("percentText"), "+" + club::percentText(Coupon::of(selectedCoupon_).percent));
    const bool firstPurchase = selectedTab_ == Rookie && shopKind_ == Coins && i == 3 && newcomer;
    const bool locked = selectedTab_ == HighRoller && i <= 2 && store.refuses(i == 1 ? 9100300 : 9100200);
    panel->setVisible(!firstPurchase && !locked);
  }
  playCouponMore(show);
  setCouponMoreAni(show);
}

void VIPBuyBaseLayer::playCouponMore(bool apply) {
  if (!couponMoreNode_) return;
  if (apply) couponMoreNode_->setVisible(true);
  engine::Timeline* timeline = engine::Timeline::create("vip/payment/CouponMoreNode.csb");
  if (!timeline) return;
  // Ends an animation that is still running, so that a cancel overtaken by a new apply does not
  // hide the badges at its end.
  couponMoreNode_->stopActions();
  couponMoreNode_->run(timeline);
  timeline->playRange(apply ? "apply" : "cancel", false);
  if (!apply) timeline->onLast([node = couponMoreNode_] { node->setVisible(false); });
}

void VIPBuyBaseLayer::setCouponMoreAni(bool apply) {
  if (selectedTab_ == Deal) return;
  if (apply) {
    lastCouponPercent_ = static_cast<float>(Coupon::of(selectedCoupon_).percent);
    // Back to the plain amounts first, or a switch from one coupon to the other would add the
    // second bonus on top of the first.
    setOrgCoinText();
  }
  for (int i = 1; i <= kPacks && panelAt(pages_[selectedTab_].node, i); ++i) {
    engine::Node* panel = panelAt(pages_[selectedTab_].node, i);
    showPerDollar(panel, apply ? static_cast<int>(lastCouponPercent_) : 0);
    auto *coins = panel->child<engine::Label>("coinText"), *usual = panel->child<engine::Label>("orgCoinText");
    if (!coins) continue;
    const uint64_t from = club::amountOf(coins->text());
    // Rounds the bonus up: 1,000,001 coins at 20 percent give 200,000.2, thus 200,001 more and
    // 1,200,002 in all. On cancel the count runs from whatever the label shows at that moment,
    // even halfway, down to orgCoinText.
    const double more = std::ceil(static_cast<double>(from) * (static_cast<double>(lastCouponPercent_) / 100));
    const uint64_t to = apply ? from + static_cast<uint64_t>(more) : usual ? club::amountOf(usual->text()) : from;
    coins->stopActions();
    coins->run(NumberAction::create(from, to, 0.5f));
  }
}

void VIPBuyBaseLayer::setOrgCoinText() {
  for (int i = 1; selectedTab_ != Deal && i <= kPacks && panelAt(pages_[selectedTab_].node, i); ++i) {
    engine::Node* panel = panelAt(pages_[selectedTab_].node, i);
    showPerDollar(panel, 0);
    engine::stop(panel->child("coinText"));  // a count that still runs would write over it
    if (const auto* usual = panel->child<engine::Label>("orgCoinText"))
      engine::setText(panel->child("coinText"), usual->text());
  }
}
