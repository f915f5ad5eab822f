// Scratch cards, paid in gems. What a card is worth is drawn here when it is sold, and booked with its price.
#include "server/odds/reels.h"
#include "server/pages/pages.h"

namespace server {
namespace {

constexpr int kSold = 1, kRefused = 0;

const Rule kLargestOneIn{"scratch", [](const Figures& f) { return f.object("scratch").atLeast("largestOneIn", 1); }};

const jsonw::Value* cardFor(const WebCall& c, int64_t price) {
  for (const jsonw::Value& card : jsonw::getArray(c.core.data.prizes(), "scratch")->GetArray()) {
    if (jsonw::GetInt64(card, "gem") == price) return &card;
  }
  return nullptr;
}

// The last pay is the largest win and rare; the others are all alike.
int64_t drawPay(WebCall& c, const jsonw::Value& card) {
  const auto pays = jsonw::getArray(card, "pay")->GetArray();
  const rapidjson::SizeType last = pays.Size() - 1;
  const auto oneIn = static_cast<uint64_t>(kLargestOneIn(c.core));
  const bool largest = odds::below(c.core.random, oneIn) == 0;
  return pays[largest ? last : static_cast<rapidjson::SizeType>(odds::below(c.core.random, last))].GetInt64();
}

Json scratch(WebCall& c) {
  const int64_t price = c.number("gem");
  const jsonw::Value* card = cardFor(c, price);
  const bool sold = card && price <= c.player.gem;
  const int64_t pay = sold ? drawPay(c, *card) : 0;
  if (sold) c.core.accounts.book(c.player, "scratch", pay, -price);
  return object({{"retcode", sold ? kSold : kRefused}, {"pay", pay}, {"coin", c.player.coin}, {"gem", c.player.gem}});
}

const Pages kPages{{"/user/luckyball2.php", scratch, WebPage::Money}};

}  // namespace

}  // namespace server
