#pragma once

// The game web server's pages, by topic: each file lists its own. A page reads a genuine request and gives the answer's
// JSON; money moves inside the caller's transaction. A new page is one function and one line.
#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>

#include "server/core.h"
#include "server/data/tables.h"
#include "server/rule.h"
#include "server/slots/slot_play.h"
#include "server/web/json_text.h"

namespace server {

struct WebCall {
  Core& core;
  SlotPlay& play;
  const jsonw::Value& request;
  Account player{};    // not set on a page that asks for no account
  int64_t merged = 0;  // the guest whose account has just become somebody else's

  std::string text(const char* name) const { return jsonw::GetString(request, name); }
  int64_t number(const char* name) const { return jsonw::GetInt64(request, name); }
  int64_t left(int64_t due) const { return std::max<int64_t>(0, due - core.now()); }  // seconds
  int64_t today() const { return core.now() / 86400 * 86400; }                        // when the server's day began
  int64_t tomorrow() const { return today() + 86400; }
};

struct WebPage {
  enum Access {
    Anybody,
    Player,  // "userid" names an account; unless it is signed in, the page changes nothing
    News,    // the same, and it tells some things once: a request that comes again gets its first answer
    Money,   // that account is signed in, and a request that comes again gets its first answer
  };
  std::string_view path;
  Json (*answer)(WebCall& call);
  Access access = Player;
  std::string_view signs{};  // a page that takes the data form: the members under its "code", as in "userid kind ts"
};

// A topic's pages, known to the server by being there: `const Pages kPages{{"/user/x.php", answerX}};`
struct Pages {
  Pages(std::initializer_list<WebPage> pages);
  static const WebPage* at(std::string_view path);  // null: not served
};

// What a topic adds to an answer that all topics share: `const Section kInLobby{Section::MobileInfo, addBingo};`
struct Section {
  enum Answer { Login, MobileInfo };
  using Add = void (*)(WebCall& call, Json& answer);
  Section(Answer answer, Add add);
  static void addAll(Answer answer, WebCall& call, Json& json);  // in no particular order
};

// Figures that several topics ask for.
struct BonusRules {
  int64_t every, first;         // seconds between two days; before a new player's first one
  odds::Numbers welcome, days;  // coins of each welcome day, of each day of the calendar
};
extern const Rule<BonusRules> kBonusRules;

struct GaugeRules {
  int64_t every, coin;
};
extern const Rule<GaugeRules> kGaugeRules;  // the lobby's

struct VaultKind {
  std::string name;
  int64_t below;            // lucky wins of fewer bets bring this kind
  int64_t open, gem, coin;  // seconds, price, prize
};
extern const Rule<std::vector<VaultKind>> kVaultKinds;

// Sections that several answers share.
Json profileOf(const Account& a);                  // "jsonUser" and what is in it
Json dailyOf(const WebCall& c);                    // seconds until bonus and wheel
void shortenWaits(WebCall& c);                     // for both and the gauge, where a clock that ran ahead has set them
Json inboxOf(const WebCall& c);                    // counts
Json timeBonusOf(const WebCall& c);                // the lobby's gauge
Json adConfigOf(const WebCall& c);                 // what is left of the day's advertisements
Json shopOf(const WebCall& c, const char* goods);  // the list of "coin" or "gem" packs
int64_t couponsUsed(const WebCall& c, int kind);   // in this month; 1 and 2 are the VIP classes' kinds
Json vaultsOf(const WebCall& c);                   // the three vaults; more members may follow

struct FriendGifts {
  int64_t taken = 0, most = 0;  // today, allowed a day
  int64_t waiting = 0;
};
FriendGifts friendGiftsOf(const WebCall& c);

// An advertisement ends the time of a vault that waits or is being unlocked.
bool vaultWaits(const WebCall& c, int64_t slot);
void endVaultTime(WebCall& c, int64_t slot);

}  // namespace server
