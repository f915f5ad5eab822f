#include "store/buy_gem_layer.h"

#include "base/numbers.h"
#include "base/spine_wrapper.h"
#include "engine/core/log.h"
#include "engine/scenefile/scenefile.h"
#include "model/game_user.h"
#include "model/product_catalogue.h"
#include "model/stat_manager.h"
#include "store/iap_manager.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace {
constexpr int kRows = 5;
constexpr float kFirstRow = 166, kRowHeight = 98;
}  // namespace

bool BuyGemLayer::init() {
  if (!PopupLayer::init() || !build("popup/buyGem/buyGemNode.csb", {{"btnClose", [this] { closePopup(false); }}}))
    return false;
  std::vector<int> usual;
  ProductCatalogue::setDefaultGemItem(usual);
  const std::vector<std::string>& items = GameUser::getInstance()->getGemShopItems();
  for (int i = 0; i < kRows; ++i) {
    const auto at = static_cast<size_t>(i);
    const std::string id = at < items.size() ? items[at] : ProductCatalogue::convertProductId(usual[at]);
    const IAPResource* pack = ProductCatalogue::getInstance()->getIAPResource(id);
    engine::Node* row = i == kRows - 1 ? createAdCell() : nullptr;
    if (!row && pack) row = createRow(i, *pack);
    if (!row) continue;
    row->setPosition({0, kFirstRow - kRowHeight * static_cast<float>(i)});
    root()->add(row);
  }
  return openShop();
}

engine::Node* BuyGemLayer::createRow(int i, const IAPResource& pack) {
  engine::Node *row = engine::loadScene("popup/buyGem/buyGemListNode.csb"), *gems = nullptr;
  engine::Label *quantity = nullptr, *per = nullptr, *points = nullptr, *price = nullptr;
  const auto buyThis = [this, id = pack.getProductId()] { onClickButtonGemPurchase(id); };
  if (!row || !findNodes(row, "gem shop",
                         {{engine::strf("spineNodeGem%d", i), gems},
                          {"bmGemQuantity", quantity},
                          {"bmGemPer", per},
                          {"bmVipPoint", points},
                          {"btnBuyGem", buyThis},
                          {"btnBuyGem/bmGemPrice", price}}))
    return nullptr;
  gems->setVisible(true);
  SpineWrapper::create(engine::strf("motion/buyGem/171124_popup_buy_gem_%02d.skel", i + 1),
                       "motion/buyGem/buyGem.atlas", true, gems, "animation");
  quantity->setText(pack.getGem());
  per->setText(getCurrencyString(scanNumber<uint64_t>(pack.getVcPer()).value_or(0)) + " per $1");
  points->setText(pack.getVipPoint());
  price->setText("$ " + pack.getPrice());
  return row;
}

engine::Node* BuyGemLayer::createAdCell() {
  const int64_t gems = GameUser::getInstance()->getAdInfo().rewardGem;
  engine::Node* cell = gems > 0 ? engine::loadScene("popup/buyGem/ads/adsGemNode.csb") : nullptr;
  engine::Label* reward = nullptr;
  const auto watch = [] {
    if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->showAds("gemshop", 0, 0);
  };
  if (!cell || !findNodes(cell, "gem shop", {{"adsBtn", watch}, {"rewardText", reward}})) return nullptr;
  reward->setText(getCurrencyString(static_cast<uint64_t>(gems)));
  return cell;
}

void BuyGemLayer::onClickButtonGemPurchase(const std::string& productId) {
  if (IAPManager::getInstance()->getBuying()) return;
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) {
    scene->playButtonSound("vip/sounds/coinpack_button.mp3");
  }
  StatManager::logForStat(StatManager::Purchase, "BuyGemLayer::onClickButtonGemPurchase -> PID(%s)", productId.c_str());
  buy(productId);
}
