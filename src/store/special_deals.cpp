#include "store/special_deals.h"

#include "base/numbers.h"
#include "base/times.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "engine/widgets/widgets.h"
#include "model/game_user.h"
#include "model/product_catalogue.h"

namespace special_deals {
namespace {

constexpr int kFirstPurchasePack = 9000001;

const IAPResource* productOf(int number) {
  return ProductCatalogue::getInstance()->getIAPResource(ProductCatalogue::convertProductId(number));
}

std::string coinsText(int64_t coins) {
  return getCurrencyString(static_cast<uint64_t>(std::max<int64_t>(coins, 0)));
}

// Hidden when there is no product to tell of.
void showCoins(engine::Node* label, const IAPResource* product) {
  engine::setVisible(label, product != nullptr);
  if (product) engine::setText(label, getCurrencyString(product->getPayCoin()));
}

void disable(engine::Button* button) {
  if (!button) return;
  button->setBright(false);
  button->setEnabled(false);
}

void sell(engine::Button* button, const std::string& productId, const Buy& buy) {
  if (button) button->onClick([buy, productId](engine::Widget*) { buy(productId); });
}

// Shows the time left, second by second, and ends the sale with it.
void countDown(engine::Node* layer, engine::Button* button, const char* timer, int64_t (*secondsLeft)()) {
  const auto tick = [=](float) {
    const int64_t left = secondsLeft();
    engine::setText(layer->child("txtRemainTime"), getTimeString(left));
    if (left > 0) return;
    disable(button);
    layer->timers().cancel(timer);
  };
  layer->timers().every(timer, 1, tick);
  tick(0);
}

void initFirstPurchase(engine::Node* layer, const Buy& buy) {
  const IAPResource* pack = productOf(kFirstPurchasePack);
  if (!pack) return;
  sell(layer->child<engine::Button>("btnBuy"), pack->getProductId(), buy);
  showCoins(layer->child("coinText"), pack);
  engine::setText(layer->child("gemText"), pack->getGem() + " GEMS");
  engine::setText(layer->child("txtBuyPrice"), "$" + pack->getPrice());
}

void initWinOffer(engine::Node* layer, const Buy& buy) {
  const GreatWinOffer& offer = player().getGreatWinOffer();
  engine::setText(layer->child("txtBeforeCoin"), coinsText(offer.coinOrigin));
  engine::setText(layer->child("txtAfterCoin"), coinsText(offer.payCoin));
  engine::setText(layer->child("txtVipPoint"), std::to_string(offer.vipPoint));
  engine::setText(layer->child("txtBuyPrice"), "$" + offer.amountUSD);
  auto* button = layer->child<engine::Button>("btnBuy");
  sell(button, offer.productId, buy);
  countDown(layer, button, "CoinShop::WinOfferScheduler", [] { return player().remainGreatWinOfferTime(); });
}

void initStepUp(engine::Node* layer, const Buy& buy) {
  const StepUpItem* current = player().getCurStepUpItem();
  int number = 0;
  for (const StepUpItem& step : player().getStepUpInfo()) {
    const auto part = [layer, n = ++number](const char* name) {
      return layer->child(engine::strf("step%d_%s", n, name));
    };
    const IAPResource* pack = productOf(step.productItem);
    engine::setVisible(part("clear"), step.payOk == 1);
    engine::setVisible(part("active"), &step == current);
    engine::setVisible(part("purchase"), pack != nullptr);
    if (pack) engine::setText(part("purchase"), "$" + pack->getPrice());
    engine::setText(part("org_coin"), getShortString(static_cast<uint64_t>(step.coinOrigin)));
    engine::setText(part("coin"), getShortString(static_cast<uint64_t>(step.coinTotal)));
  }
  auto* button = layer->child<engine::Button>("buyBtn");
  const IAPResource* pack = current ? productOf(current->productItem) : nullptr;
  if (!pack) return disable(button);
  sell(button, pack->getProductId(), buy);
  countDown(layer, button, "CoinShop::StepUpScheduler", [] { return player().getRemainStepUpTime(); });
}

const struct {
  const char* file;
  void (*init)(engine::Node*, const Buy&);
} kDeals[] = {
    {"popup/shopNew/FirstPurchaseLayer.csb", initFirstPurchase},
    {"popup/shopNew/MvpLayer.csb", initMvpLayer},
    {"popup/shopNew/WinOfferLayer.csb", initWinOffer},
    {"popup/shopNew/StepUpLayer.csb", initStepUp},
};

}  // namespace

engine::Node* create(int type, const Buy& buy) {
  if (type < 1 || type > static_cast<int>(std::size(kDeals))) return nullptr;
  engine::Node* layer = engine::loadScene(kDeals[type - 1].file);
  if (layer) kDeals[type - 1].init(layer, buy);
  return layer;
}

// The deal is held against the largest pack of the shop.
void initMvpLayer(engine::Node* layer, const Buy& buy) {
  auto* button = layer->child<engine::Button>("buyBtn");
  const IAPResource* pack = productOf(player().getMvpInfo().issuedSku);
  showCoins(layer->child("orgCoinText"), productOf(ProductCatalogue::getCoinMaxItem()));
  showCoins(layer->child("totalCoinText"), pack);
  if (!button || !pack) return disable(button);
  button->setTitle("$" + pack->getPrice() + " USD");
  sell(button, pack->getProductId(), buy);
  countDown(layer, button, "CoinShop::MVPScheduler", [] { return player().getRemainMvpTime(); });
}

}  // namespace special_deals
