// Deals that run for a while for one player: the starter pack of the first days, the win offer after a great win, and
// the MVP and step-up deals after a purchase. Each ends early when it has been bought.
#include "server/debug/switches.h"
#include "server/pages/store.h"

namespace server {
namespace {

const Tables kTables{"offers", {R"sql(
CREATE TABLE offer(
  user INTEGER, kind TEXT, since INTEGER NOT NULL, until INTEGER NOT NULL, steps INTEGER NOT NULL,
  PRIMARY KEY(user, kind)) WITHOUT ROWID;
)sql"}};

constexpr char kFirst[] = "first", kMvp[] = "mvp", kWin[] = "win", kStepUp[] = "stepup";

const Interruption kOffers{"offers"};
const Switch kWinOffer{"winoffer"};  // "off": from the next login on, no machine asks for it

// The player's latest one of a kind.
struct Offer {
  int64_t since = 0;   // 0: there has been none
  int64_t left = 0;    // seconds
  unsigned steps = 0;  // bought, of a step-up
};

struct OfferRules {
  int64_t lasts, every;         // seconds; the second from one to the next, 0: it comes once
  odds::Numbers products;       // the steps of a step-up, else one
  int64_t fromCents, fromBets;  // what a purchase must cost or a series of free spins win, where that brings it
};
const Rule kRules{
    "store", [](const Figures& f, const GameData& data) {
      std::map<std::string, OfferRules> rules;
      for (const char* kind : {kFirst, kMvp, kWin, kStepUp}) {
        const Figures o = f.object("offers").object(kind);
        const char* products = kind == kStepUp ? "steps" : "product";
        rules[kind] = {o.atLeast("lasts", 1), o.count("every"), {}, o.count("fromCents"), o.count("fromBets")};
        if (kind != kFirst) rules[kind].products = productsIn(o, products, data);
      }
      return rules;
    }};

const OfferRules& ruleOf(const WebCall& c, const char* kind) {
  return kRules(c.core).at(kind);
}

const odds::Numbers& stepsOf(const WebCall& c) {
  return ruleOf(c, kStepUp).products;
}

Offer offerOf(const WebCall& c, const char* kind) {
  c.core.database.run(  // begun while the clock ran ahead
      "UPDATE offer SET since = ?1, until = min(until, ?1 + ?2) WHERE user = ?3 AND kind = ?4 AND since > ?1",
      c.core.now(), ruleOf(c, kind).lasts, c.player.id, kind);
  auto r =
      c.core.database.select("SELECT since, until, steps FROM offer WHERE user = ? AND kind = ?", c.player.id, kind);
  return r.next() ? Offer{r.number(0), c.left(r.number(1)), static_cast<unsigned>(r.number(2))} : Offer{};
}

// False: it is too soon after the last one. A kind without "every" comes once.
bool start(const WebCall& c, const char* kind) {
  const int64_t since = offerOf(c, kind).since, every = ruleOf(c, kind).every;
  if (!kOffers.allowed(c.core) || (since > 0 && (every == 0 || c.left(since + every) > 0))) return false;
  c.core.database.run("INSERT OR REPLACE INTO offer VALUES(?, ?, ?, ?, 0)", c.player.id, kind, c.core.now(),
                      c.core.now() + ruleOf(c, kind).lasts);
  return true;
}

void end(const WebCall& c, const char* kind) {
  c.core.database.run("UPDATE offer SET until = 0 WHERE user = ? AND kind = ?", c.player.id, kind);
}

// False: it is none of the steps.
bool climb(const WebCall& c, int product) {
  const odds::Numbers& steps = stepsOf(c);
  const auto step = std::ranges::find(steps, product);
  if (step == steps.end()) return false;
  c.core.database.run("UPDATE offer SET steps = steps + 1 WHERE user = ? AND kind = ? AND steps = ?", c.player.id,
                      kStepUp, step - steps.begin());
  if (offerOf(c, kStepUp).steps == steps.size()) end(c, kStepUp);
  return true;
}

void onPurchase(WebCall& c, Purchase& p) {
  const auto sells = [&](const char* kind) { return p.product == ruleOf(c, kind).products.front(); };
  if (sells(kWin)) end(c, kWin);
  if (sells(kMvp)) return end(c, kMvp);
  const bool step = climb(c, p.product);
  if (p.cents >= ruleOf(c, kMvp).fromCents && start(c, kMvp)) return;
  if (p.coins > 0 && !step) start(c, kStepUp);
}

void addMvp(const WebCall& c, Json& answer) {
  const Offer offer = offerOf(c, kMvp);
  if (offer.left == 0) return;
  const Json deal = object({{"payid", std::to_string(offer.since)},
                            {"issued_sku", ruleOf(c, kMvp).products.front()},
                            {"start_ts", offer.since},
                            {"expire_ts", c.core.now() + offer.left},
                            {"remain", offer.left}});
  answer.add("mvpshop_items", object({{"skulist", deal}}));
}

void addStepUp(const WebCall& c, Json& answer, const char* name) {
  const Offer offer = offerOf(c, kStepUp);
  if (offer.left == 0) return;
  Json steps = object();
  for (unsigned i = 0; i < stepsOf(c).size(); ++i) {
    const jsonw::Value* pack = productOf(c.core.data, stepsOf(c)[i]);
    steps.add(std::to_string(i + 1), object({{"productid", jsonw::GetString(pack, "productid")},
                                             {"coinTotal", jsonw::GetInt64(pack, "paycoin")},
                                             {"coinOrigin", usualCoinsOf(pack)},
                                             {"actamountUSD", jsonw::GetString(pack, "actamount")},
                                             {"vippoint", jsonw::GetInt(pack, "vippoint")},
                                             {"per", jsonw::GetInt(pack, "per")},
                                             {"payok", i < offer.steps ? 1 : 0}}));
  }
  answer.add(name, object({{"dt", offer.since}, {"remain", offer.left}, {"step", steps}}));
}

// The login and the page name product and time differently.
Json winOfferOf(const WebCall& c, const std::string& prefix) {
  const jsonw::Value* pack = productOf(c.core.data, ruleOf(c, kWin).products.front());
  const int64_t coins = jsonw::GetInt64(pack, "paycoin");
  return object({{prefix + "productid", jsonw::GetString(pack, "productid")},
                 {prefix + "remain", offerOf(c, kWin).left},
                 {"amountUSD", jsonw::GetString(pack, "actamount")},
                 {"paycoin", coins},
                 {"coin_origin", usualCoinsOf(pack)},
                 {"coin_bonus", coins - usualCoinsOf(pack)},
                 {"vip_point", jsonw::GetInt(pack, "vippoint")}});
}

Json winOffer(WebCall& c) {
  start(c, kWin);
  if (offerOf(c, kWin).left == 0) return object({{"megawin_use", "N"}});
  return winOfferOf(c, "megawin_").add("megawin_use", "Y");
}

// The game asks for the offer after free spins that have won so many line bets.
Json winOfferMachines(const WebCall& c) {
  std::vector<Json> list;
  const int64_t bets = ruleOf(c, kWin).fromBets;
  for (const Machine& m : c.core.data.machines()) {
    if (m.file)
      list.push_back(object({{"slotkind", m.kind}, {"winoffer_multiple", bets * m.file->lineCounts.front()}}));
  }
  return object({{"jsonUser", list}});
}

void addToLogin(WebCall& c, Json& answer) {
  if (kOffers.allowed(c.core) && kWinOffer.value(c.core) != "off") answer.add("winofferinfo", winOfferMachines(c));
  if (offerOf(c, kWin).left > 0) answer.add("winoffer", winOfferOf(c, ""));
  addStepUp(c, answer, "payStepup");
}

const OnPurchase kBought{onPurchase};
const Section kAtLogin{Section::Login, addToLogin};
const Section kInLobby{Section::MobileInfo, [](WebCall& c, Json& answer) { addMvp(c, answer); }};
const Pages kPages{
    {"/DVWinoffer.php", winOffer},
};

}  // namespace

// Its days begin when it is first asked for.
int64_t firstPurchaseLeft(const WebCall& c) {
  if (c.player.payments > 0) return 0;
  start(c, kFirst);
  return offerOf(c, kFirst).left;
}

void addOffers(const WebCall& c, Json& answer) {
  answer.add("firstPurchase", firstPurchaseLeft(c));
  addMvp(c, answer);
  addStepUp(c, answer, "stepup");
}

}  // namespace server
