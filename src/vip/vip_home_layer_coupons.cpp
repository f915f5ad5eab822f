// The lounge's coupons: a page for each kind, on a carousel that grows at the end that is reached.
#include "engine/scenefile/scenefile.h"
#include "vip/vip_home_layer.h"

using club::Coupon;

namespace {
constexpr float kTurnAfter = 5;  // seconds
constexpr int kMaxRounds = 5;    // of pages, before old ones go
constexpr int kDouble = 100;     // percent
}  // namespace

bool VIPHomeLayer::initCouponVipLayer() {
  engine::Node *left = nullptr, *right = nullptr;
  if (!findNodes(root(), "VIP lounge",
                 {{"btnCouponLeft", left},
                  {"btnCouponLeft", [this] { turnCoupons(-1); }},
                  {"btnCouponRight", right},
                  {"btnCouponRight", [this] { turnCoupons(1); }}}))
    return false;
  couponPageView_->onTurned([this](engine::PageView*) { callbackCouponPageView(); });
  const Coupon plus = Coupon::of(Coupon::Plus), vip = Coupon::of(Coupon::Vip);
  const bool none = plus.left() + vip.left() <= 0;
  for (const Coupon& coupon : {plus, vip}) {
    if (!none && coupon.left() >= 1) insertVipCoupon(coupon, couponPageCount_++);
  }
  const bool turns = couponPageCount_ >= 2;
  left->setVisible(turns);
  right->setVisible(turns);
  if (none) return insertEmptyPage();
  couponPageView_->setTouchable(turns);
  if (turns) {
    root()->timers().every("callbackScheduleCouponPageView", 0,
                           [this](float dt) { callbackScheduleCouponPageView(dt); });
  }
  return true;
}

// Null, and no page: the scene file lacks something.
engine::Node* VIPHomeLayer::insertCouponPage(int index, int tag) {
  constexpr char kFile[] = "vip/vipCouponLayer.csb";
  engine::Node *page = engine::loadScene(kFile), *wallet = nullptr, *part = nullptr;
  engine::Button* button = nullptr;
  if (!page ||
      !findNodes(page, kFile,
                 {{"wallet", wallet},
                  {"coupon_no", part},
                  {"plusCouponLayer", part},
                  {"vipCouponLayer", part},
                  {"countLayer/countText", part},
                  {"btnVip", button},
                  {"btnVip",
                   [this, tag] {
                     club::playSound("common_click");
                     useCoupon(static_cast<Coupon::Kind>(tag));
                   }}}) ||
      !showCaption(button, tag == Coupon::None ? "shop" : "use_now"))
    return nullptr;
  page->child("plusCouponLayer")->setVisible(tag == Coupon::Plus);
  page->child("vipCouponLayer")->setVisible(tag == Coupon::Vip);
  page->setPosition({wallet->size().w / 2, wallet->size().h / 2});
  button->setTag(tag);
  engine::Layout* container = engine::Layout::create();
  container->setSize(wallet->size());
  container->setTag(tag);
  container->add(page);
  couponPageView_->insertPage(container, index);
  return page;
}

bool VIPHomeLayer::insertEmptyPage() {
  couponPageCount_ = 1;
  engine::Node* page = insertCouponPage(0, Coupon::None);
  if (!page) return false;
  page->child("coupon_no")->setVisible(true);
  page->child("countLayer")->setVisible(false);
  return true;
}

void VIPHomeLayer::insertVipCoupon(const Coupon& coupon, int index) {
  engine::Node* page = insertCouponPage(index, coupon.percent == kDouble ? Coupon::Vip : Coupon::Plus);
  if (!page) return;
  engine::setText(page->find("plusCouponLayer/txtPer"), club::percentText(coupon.percent));
  engine::setText(page->find("countLayer/countText"), std::to_string(coupon.left()));
  club::setUsable(page->child<engine::Button>("btnVip"), coupon.usable());
}

void VIPHomeLayer::turnCoupons(int pages) {
  couponScrollElapsed_ = 0;
  if (!couponPageView_->page(couponPageView_->current() + pages)) callbackCouponPageView();
  couponPageView_->scrollTo(couponPageView_->current() + pages);
  club::playSound(pages < 0 ? "rewards_left" : "rewards_right");
}

// The view keeps its page in sight while others come and go.
void VIPHomeLayer::callbackCouponPageView() {
  engine::PageView& view = *couponPageView_;
  const int before = view.pageCount();
  const bool atEnd = view.current() == before - 1;
  if (!atEnd && view.current() != 0) return;
  for (const Coupon& coupon : {Coupon::of(Coupon::Plus), Coupon::of(Coupon::Vip)}) {
    if (coupon.count >= 1) insertVipCoupon(coupon, view.pageCount() - (atEnd ? 0 : before));
  }
  if (view.pageCount() < kMaxRounds * couponPageCount_) return;
  while (view.pageCount() > before) view.removePage(atEnd ? 0 : view.pageCount() - 1);
}

void VIPHomeLayer::callbackScheduleCouponPageView(float dt) {
  couponScrollElapsed_ += dt;
  if (couponScrollElapsed_ <= kTurnAfter) return;
  couponScrollElapsed_ = 0;
  couponPageView_->scrollTo(couponPageView_->current() + 1);
}
