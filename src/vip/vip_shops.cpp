#include "vip/vip_shops.h"

#include "slot/core/offers/store_purchase.h"

bool VIPBuyCoinLayer::initRookieNode() {
  engine::Node* page = initTab(Rookie);
  if (!page) return false;
  int position = 0;
  for (const int product : {9100005, 9100010, 9100020, 9100040, 9100060, 9100100, kFirstPurchase}) {
    initPack(panelAt(page, ++position), product);
  }
  const bool offered = offersFirstPurchase();  // it lies over the third pack
  engine::setVisible(page->child("Panel_7"), offered);
  engine::setVisible(page->find("Panel_7/firstSilver"), offered && club::record()->getClass() < club::Silver);
  return true;
}

bool VIPBuyCoinLayer::initHighRollerNode() {
  engine::Node* page = initTab(HighRoller);
  if (!page) return false;
  int position = 0;
  for (const int product : {9100300, 9100200, 9100100, 9100060, 9100040, 9100020}) {
    initPack(panelAt(page, ++position), product);
  }
  const StoreState::Type store = StoreState::ask().type;
  engine::setVisible(page->find("Panel_1/amazonLock"), store == StoreState::Amazon);
  engine::setVisible(page->child("appleLock"), store == StoreState::AppStore);
  if (store != StoreState::GooglePlay) engine::setVisible(page->child("greatBadge"), false);
  return true;
}
