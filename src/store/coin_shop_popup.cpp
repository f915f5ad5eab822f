#include "store/coin_shop_popup.h"

#include "base/numbers.h"
#include "engine/anim/action.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "model/analytics_events.h"
#include "model/game_user.h"
#include "model/product_catalogue.h"
#include "slot/core/offers/store_purchase.h"
#include "store/iap_manager.h"
#include "store/special_deals.h"
#include "ui/number_action.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

constexpr float kOnlyLine = 53;              // where the one extra of a pack stands; two stand beside each other
constexpr int kDoubling = 2, kDouble = 100;  // kind and percent of the coupon

struct Card {
  int vipClass;
  const char* name;
};
constexpr Card kCards[] = {{10, "bronze"},  {30, "gold"},    {40, "platinum"},      {50, "sapphire"}, {60, "ruby"},
                           {70, "emerald"}, {80, "diamond"}, {90, "black_diamond"}, {200, "VVIP"}};

std::string cardOf(int vipClass) {
  const char* name = "silver";
  for (const Card& card : kCards) {
    if (card.vipClass == vipClass) name = card.name;
  }
  return engine::strf("vip/common/card_B_%s.png", name);
}

engine::Node* cellAt(engine::Node* layer, size_t i) {
  return layer->child(engine::strf("Coin_%d", static_cast<int>(i)));
}

// Gems and VIP points that a pack brings besides its coins.
void initCoinVipGem(engine::Node* cell, uint64_t gems, int vipPoints) {
  engine::Node *gem = cell->child("GemLayer"), *vip = cell->child("VipLayer");
  const bool hasGems = gems > 0, hasPoints = vipPoints > 0;
  engine::setVisible(gem, hasGems);
  engine::setVisible(vip, hasPoints);
  engine::setVisible(cell->child("txtPlus"), hasGems && hasPoints);
  if (gem) engine::setText(gem->child("txtGem"), getCurrencyString(gems));
  if (vip) engine::setText(vip->child("txtVipPoint"), engine::strf("%d pts.", vipPoints));
  engine::Node* only = hasGems && hasPoints ? nullptr : hasGems ? gem : vip;
  if (only) only->setPosition({only->position().x, kOnlyLine});
}

uint64_t withoutCommas(std::string number) {
  std::erase(number, ',');
  return scanNumber<uint64_t>(number).value_or(0);
}

bool storeRefuses(const std::string& productId) {
  const IAPResource* pack = ProductCatalogue::getInstance()->getIAPResource(productId);
  return pack && StoreState::ask().refuses(pack->getProductItem());
}

}  // namespace

CoinShopPopup* CoinShopPopup::create(const std::string& /*place*/) {
  return engine::make<CoinShopPopup>();
}

bool CoinShopPopup::init() {
  engine::Node* card = nullptr;
  if (!PopupLayer::init() || !build("popup/shopNew/BuyCoinLayer.csb", {{"closeBtn", [this] { closePopup(false); }},
                                                                       {"coinTab", coinTab_},
                                                                       {"coinTab", [this] { changeTab(Coin); }},
                                                                       {"saleTab", saleTab_},
                                                                       {"saleTab", [this] { changeTab(Sale); }},
                                                                       {"specialTab", specialTab_},
                                                                       {"specialTab", [this] { changeTab(Special); }},
                                                                       {"coinLayer", coinLayer_},
                                                                       {"couponMoreLayer", couponMore_},
                                                                       {"couponLayer", couponLayer_},
                                                                       {"couponLayer/couponBtn", couponBtn_},
                                                                       {"vipCard", card}}))
    return false;
  fitTallScreen();
  initCoinLayer();
  initSaleLayer();
  if (!initSpecialLayer()) return false;
  initTab();
  initCouponLayer();
  initVipLayer();
  changeTab(specialLayer_ ? Special : saleLayer_ ? Sale : Coin);
  return openShop();
}

// The smallest pack has picture 0, wherever it stands.
void CoinShopPopup::initCoinLayer() {
  const GameUser& player = *GameUser::getInstance();
  const std::vector<std::string>& items = player.getCoinShopItems();
  for (size_t i = 0; engine::Node* cell = cellAt(coinLayer_, i); ++i) {
    const IAPResource* pack = i < items.size() ? ProductCatalogue::getInstance()->getIAPResource(items[i]) : nullptr;
    if (!initCoinItem(cell, pack)) {
      cell->setVisible(false);
      continue;
    }
    const size_t picture = player.isCoinShopItemReverse() ? items.size() - 1 - i : i;
    if (auto* image = cell->child<engine::Sprite>("coin_img"))
      image->setPicture(engine::strf("popup/shopNew/common/Coin%d.png", static_cast<int>(picture)));
  }
}

bool CoinShopPopup::initCoinItem(engine::Node* cell, const IAPResource* pack) {
  auto* button = cell->child<engine::Button>("buyBtn");
  auto* coins = cell->child<engine::Label>("coinText");
  auto* per = cell->child<engine::Label>("vcperText");
  if (!pack || !button || !coins || !per) return false;
  button->setTitle("$" + pack->getPrice());
  button->onClick([this, id = pack->getProductId()](engine::Widget*) { onTouchBuy(id); });
  coins->setText(pack->getAmount());
  packs_.push_back({coins, per, pack->getPayCoin(), withoutCommas(pack->getVcPer())});
  per->setText(pack->getVcPer() + " Per $1");
  initCoinVipGem(cell, pack->getPayGem(), pack->getPayVipPoint());
  return true;
}

void CoinShopPopup::initSaleLayer() {
  const GameUser& player = *GameUser::getInstance();
  if (!player.isSale()) return;
  saleLayer_ = engine::loadScene("popup/shopNew/SaleLayer.csb");
  if (!saleLayer_) return;
  const std::vector<std::string>& deals = player.getVIP()->getDealProductIds();
  for (size_t i = 0; engine::Node* cell = cellAt(saleLayer_, i); ++i) {
    cell->setVisible(i < deals.size() && initSaleItem(cell, player.getVIP()->getDealInfo(deals[i])));
  }
  saleLayer_->setPosition(coinLayer_->position());
  root()->add(saleLayer_);
}

bool CoinShopPopup::initSaleItem(engine::Node* cell, const DealInfo* deal) {
  auto* button = cell->child<engine::Button>("buyBtn");
  auto* coins = cell->child<engine::Label>("coinText");
  if (!deal || !button || !coins) return false;
  button->setTitle(engine::strf("$%.2f", deal->getPrice()));
  button->onClick([this, id = deal->getProductId()](engine::Widget*) { onTouchBuy(id); });
  coins->setText(getCurrencyString(deal->getCoin()));
  engine::setText(cell->child("moreText"), "+" + deal->getMore() + "%");
  initCoinVipGem(cell, static_cast<uint64_t>(std::max<int64_t>(deal->getGem(), 0)), deal->getVipPoint());
  return true;
}

bool CoinShopPopup::initSpecialLayer() {
  const int type = GameUser::getInstance()->getSpecialDealType();
  if (type == 0) return true;
  specialLayer_ = special_deals::create(type, [this](const std::string& productId) { onTouchBuy(productId); });
  if (!specialLayer_) return false;
  specialLayer_->setPosition(coinLayer_->position());
  root()->add(specialLayer_);
  return true;
}

void CoinShopPopup::showSale() {
  if (saleLayer_) changeTab(Sale);
}

void CoinShopPopup::showPacks() {
  changeTab(Coin);
}

void CoinShopPopup::initTab() {
  coinTab_->setVisible(saleLayer_ || specialLayer_);  // one alone is no choice
  saleTab_->setVisible(saleLayer_ != nullptr);
  specialTab_->setVisible(specialLayer_ != nullptr);
  if (!saleLayer_) specialTab_->setPosition(saleTab_->position());
}

void CoinShopPopup::initCouponLayer() {
  const VIP* vip = GameUser::getInstance()->getVIP();
  couponCount_ = vip ? std::max(0, vip->getCoupon2Cnt() - vip->getCoupon2Use()) : 0;
  couponBtn_->onClick([this](engine::Widget*) { setCoupon(!couponSelected_, false, true); });
  engine::setVisible(couponLayer_->child("countLayer"), couponCount_ > 0);
  engine::setText(couponLayer_->find("countLayer/countText"), std::to_string(couponCount_));
  engine::setVisible(couponLayer_->child("check"), false);
  couponMore_->setVisible(false);
  if (couponCount_ > 0) return;
  couponBtn_->setBright(false);
  couponBtn_->setEnabled(false);
}

void CoinShopPopup::initVipLayer() {
  findNodes(root(), "coin shop",
            {{"vipCardBtn",
              [this] {
                const ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
                if (!scene || !scene->getShowVipHomeLayer()) openPopup("vipHome");  // else it lies below the shop
                closePopup(false);
              }},
             {"btnMoreInfo", [] { openPopup("vipBenefits"); }}});
  const VIP* vip = GameUser::getInstance()->getVIP();
  if (auto* card = root()->child<engine::Sprite>("vipCard"); card && vip) card->setPicture(cardOf(vip->getClass()));
}

void CoinShopPopup::changeTab(Tab tab) {
  if (tab == tab_) return;
  tab_ = tab;
  for (auto [button, number] : {std::pair{coinTab_, Coin}, {saleTab_, Sale}, {specialTab_, Special}}) {
    const char* state = number == tab ? "pic" : "normal";
    const std::string picture = engine::strf("popup/shopNew/shopImg/tab_%02d_%s.png", number, state);
    button->setPictures(picture, picture);
  }
  coinLayer_->setVisible(tab == Coin);
  engine::setVisible(saleLayer_, tab == Sale);
  engine::setVisible(specialLayer_, tab == Special);
  setCoupon(tab == Coin, tab != Coin, tab == Coin);
}

// A selected coupon doubles every pack on the coin tab; the deals take none.
void CoinShopPopup::setCoupon(bool select, bool lock, bool animate) {
  engine::setVisible(couponLayer_->child("notSelectedTxt"), !lock && !select);
  engine::setVisible(couponLayer_->child("lock"), lock);
  if (couponCount_ < 1) return;
  couponSelected_ = select && !lock;
  engine::setVisible(couponLayer_->child("check"), couponSelected_);
  couponMore_->setVisible(couponSelected_);
  for (const Pack& pack : packs_) {
    const uint64_t to = couponSelected_ ? 2 * pack.coins : pack.coins, from = 3 * pack.coins - to;
    pack.perLabel->setText(getCurrencyString(pack.perDollar * (couponSelected_ ? 2 : 1)) + " Per $1");
    pack.label->stopActions();
    animate ? pack.label->run(NumberAction::create(from, to, 1)) : pack.label->setText(getCurrencyString(to));
  }
}

void CoinShopPopup::onTouchBuy(const std::string& productId) {
  if (IAPManager::getInstance()->getBuying() || storeRefuses(productId)) return;
  const bool coupon = tab_ == Coin && couponSelected_;
  const int kind = coupon ? kDoubling : 0, percent = coupon ? kDouble : 0;
  logTouchBuy(productId, kind, percent, tab_ == Sale ? "$" : "");  // as its deals write their prices
  FBEvent::logEvent("m_Touch_items");
  buy(productId, kind, percent);
}
