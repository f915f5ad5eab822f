// The made-up neighbours, and the list of players who look for friends.
#include "platform/neighbours.h"

#include "server/debug/switches.h"
#include "server/pages/social.h"

namespace server {
namespace {

const Tables kTables{"add me", {"CREATE TABLE add_me(user INTEGER PRIMARY KEY, time INTEGER NOT NULL)"}};

const Rule kPage{"friends", [](const Figures& f) { return f.object("addMe").atLeast("page", 1); }};
const Rule kCoinsALevel{"friends", [](const Figures& f) { return f.object("neighbours").atLeast("coinsALevel", 1); }};

Json entryOf(const Account& a) {
  const size_t blank = std::min(a.name.find(' '), a.name.size());
  return object({{"userid", std::to_string(a.id)},
                 {"firstname", a.name.substr(0, blank)},
                 {"lastname", a.name.substr(std::min(blank + 1, a.name.size()))},
                 {"coin", a.coin},
                 {"level", a.level}});
}

// The player first, then whoever has posted last.
Json addMe(WebCall& c) {
  settleNeighbours(c);
  if (c.number("addme") != 0 && c.player.social) {
    c.core.database.run("INSERT OR REPLACE INTO add_me VALUES(?, ?)", c.player.id, c.core.now());
  }
  std::vector<Json> users;
  auto r = c.core.database.select("SELECT user FROM add_me ORDER BY user = ? DESC, time DESC, user LIMIT ? OFFSET ?",
                                  c.player.id, kPage(c.core), c.number("start"));
  while (r.next()) {
    if (const auto account = c.core.accounts.find(r.number(0))) users.push_back(entryOf(*account));
  }
  return object({{"rep", "get"}, {"users", users}});
}

const Pages kPages{{"/user/addme.php", addMe, WebPage::Money, "req userid addme start ts"}};

// `server set neighbourName NAME`: what the server calls all of them.
const Switch kName{"neighbourName", [](Core& core, Account&, const std::string& name) {
                     for (const platform::Neighbour& n : platform::kPlayingNeighbours) {
                       core.database.run("UPDATE account SET name = ? WHERE id = ?", name, n.id);
                     }
                     return true;
                   }};

}  // namespace

bool isNeighbour(int64_t id) {
  return std::ranges::count(platform::kNeighbours, id, &platform::Neighbour::id) > 0;
}

void settleNeighbours(const WebCall& c) {
  for (const platform::Neighbour& n : platform::kPlayingNeighbours) {
    if (c.core.accounts.find(n.id)) continue;
    const Visitor v{.id = std::to_string(n.id), .device = "", .name = n.name(), .social = true, .vouched = true};
    Account a = c.core.accounts.welcome(v, c.core.now(), 0, 0).value();
    a.level = n.level;
    c.core.accounts.save(a);
    c.core.accounts.book(a, "start", n.level * kCoinsALevel(c.core));
    c.core.database.run("INSERT OR IGNORE INTO add_me VALUES(?, 0)", n.id);
  }
}

}  // namespace server
