#pragma once

// What other topics need of the store: to hear of a purchase, and to hand out goods that are neither coins nor gems.
#include <optional>
#include <string>

#include "server/pages/pages.h"

namespace server {

struct Purchase {
  std::string id;   // the store's order number, and the game's "payid"
  int product = 0;  // 9100005
  // Its goods are still to be fetched: the receipt is answered "completed" again and again until `closePurchase`.
  bool open = false;

  // Known to OnPurchase only.
  int64_t cents = 0;            // the price
  int64_t coins = 0, gems = 0;  // booked already
};

// Hears of each purchase once, inside its transaction and before the balance is told; in no particular order. The
// player is saved afterwards.
//   const OnPurchase kDraws{[](WebCall& c, Purchase& p) { if (p.product == 9900001) … }};
struct OnPurchase {
  using Hear = void (*)(WebCall& call, Purchase& purchase);
  OnPurchase(Hear hear);
};

std::optional<Purchase> findPurchase(const WebCall& c, const std::string& payId);  // among the player's own
void closePurchase(WebCall& c, const std::string& payId);

const jsonw::Value* productOf(const GameData& data, int64_t number);  // its entry in the item list; null: there is none
// A rule that names products; one that the item list lacks is refused.
odds::Numbers productsIn(const Figures& f, const char* name, const GameData& data);
int64_t usualCoinsOf(const jsonw::Value* product);  // of a deal, without the "per" cent that it adds

// The offers, see offers.cpp and sale.cpp.
int64_t firstPurchaseLeft(const WebCall& c);     // seconds
void addOffers(const WebCall& c, Json& answer);  // what the answer to a purchase repeats; one left out has ended
Json dealsOf(const WebCall& c);                  // the packs on sale now

}  // namespace server
