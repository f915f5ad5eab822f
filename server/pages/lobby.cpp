// What the loading scene and the lobby ask for: machines, ranks, timers, shops, advertisements.
#include <map>
#include <set>

#include "server/pages/club.h"
#include "server/pages/notices.h"
#include "server/pages/store.h"
#include "server/pages/support.h"
#include "server/poker/dealer.h"

namespace server {
namespace {

const char* yes(bool b) {
  return b ? "Y" : "N";
}

Json machineList(const WebCall& c) {
  const int fresh = newMachine(c), soon = comingSoonMachine(c);
  const bool announced = announcesComingSoon(c);
  std::vector<Json> list;
  for (const Machine& m : c.core.data.machines()) {
    list.push_back(object({{"kind", m.kind},
                           {"slotname", m.name},
                           {"slotcode", std::to_string(m.kind)},
                           {"is_new", yes(m.kind == fresh)},
                           {"is_comming", yes(!m.file || m.kind == soon)},
                           {"is_jackpot", yes(m.file && !m.file->jackpots.empty())},
                           {"is_featured", yes(static_cast<bool>(m.file))},
                           {"is_view_dt", 0},
                           {"remain_day", m.kind == soon && announced ? 1 : 0}}));
  }
  return list;
}

Json jackpotList(WebCall& c) {
  Json all = object();
  for (const Machine& m : c.core.data.machines()) {
    if (!m.file || m.file->jackpots.empty()) continue;
    all.add(std::to_string(m.kind), object({{"last_jp", std::to_string(c.play.topJackpot(c.player, m))}}));
  }
  return all;
}

// The classes as the game stores them when they come from the server: every number as a text.
Json vipTable(const WebCall& c) {
  std::vector<Json> list;
  for (const auto& entry : c.core.data.vipClasses().GetArray()) {
    Json row = object();
    for (const auto& [name, value] : entry.GetObject()) {
      row.add(name.GetString(), value.IsString() ? value.GetString() : jsonw::toJsonString(value));
    }
    list.push_back(row);
  }
  return list;
}

Json vaultsWithRules(const WebCall& c) {
  Json vaults = vaultsOf(c);
  for (const VaultKind& kind : kVaultKinds(c.core)) {
    vaults.add("winToUp_" + kind.name, kind.coin);
    vaults.add("openTime_" + kind.name, kind.open);
    vaults.add("openGem_" + kind.name, kind.gem);
  }
  return vaults;
}

Json mobileInfo(WebCall& c) {
  settleClub(c);
  shortenWaits(c);
  poker::Dealer(c.core, c.play).settle(c.player);  // nobody plays a hand in the lobby
  Json answer = object({{"profile", profileOf(c.player)},
                        {"jackpot", jackpotList(c)},
                        {"timebonus", timeBonusOf(c)},
                        {"inbox", inboxOf(c)},
                        {"vipinfo", object({{"vip", vipForLobby(c)}, {"deal", dealsOf(c)}})},
                        {"daily", dailyOf(c)},
                        {"slot_list_mobile", machineList(c)},
                        {"luckyvault", vaultsWithRules(c)},
                        {"ad_config", adConfigOf(c)},
                        {"coinshop_items", shopOf(c, "coin")},
                        {"gemshop_items", shopOf(c, "gem")}});
  if (c.number("mobile_config") == 1) {
    answer.add("mobile_config",
               object({{"iteminfo", Json::raw(jsonw::toJsonString(c.core.data.items()))}, {"vipinfo", vipTable(c)}}));
  }
  if (const std::string text = supportReply(c); !text.empty()) answer.add("reply", object({{"reply", text}}));
  Section::addAll(Section::MobileInfo, c, answer);
  return answer;
}

// Machines that stand in a tab for everybody.
struct Tabs {
  odds::Numbers classic, recommend;
};
const Rule kTabs{"lobby", [](const Figures& f) {
                   const Figures tabs = f.object("tabs");
                   return Tabs{tabs.numbers("classic"), tabs.numbers("recommend")};
                 }};

bool contains(const odds::Numbers& tab, int kind) {
  return std::ranges::count(tab, kind) > 0;
}

// The lobby appends the machines that "popular" leaves out; its other tabs show exactly what they are given. Until the
// player has played two machines, "recommend" stands in for the player's own.
Json rank(WebCall& c) {
  std::map<int64_t, int64_t> counts;
  auto all = c.core.database.select("SELECT kind, sum(count) FROM spins GROUP BY kind");
  while (all.next()) counts[all.number(0)] = all.number(1);

  Json own = object();
  std::set<int64_t> played;
  auto mine = c.core.database.select("SELECT kind, count FROM spins WHERE user = ?", c.player.id);
  while (mine.next()) {
    own.add(mine.text(0), object({{"kind", mine.text(0)}, {"spins", mine.text(1)}}));
    played.insert(mine.number(0));
  }

  Json popular = object();
  std::vector<Json> classic, recommend;
  for (const Machine& m : c.core.data.machines()) {
    const int64_t spins = counts[m.kind];
    const Json entry = object({{"kind", m.kind}, {"spins", spins}});
    if (m.file || spins > 0) popular.add(std::to_string(m.kind), entry);
    if (!m.file) continue;
    if (played.contains(m.kind) || contains(kTabs(c.core).recommend, m.kind)) recommend.push_back(entry);
    if (m.file->reels == 3 || contains(kTabs(c.core).classic, m.kind)) classic.push_back(entry);
  }
  if (classic.empty()) classic = recommend;
  return object(
      {{"popular", popular}, {std::to_string(c.player.id), own}, {"recommend", recommend}, {"classic", classic}});
}

const Pages kPages{
    {"/api/mobile_info.php", mobileInfo, WebPage::News},
    {"/slot/slot_rank_mobile.php", rank, WebPage::Player, "userid proto kind ts"},
};

}  // namespace

}  // namespace server
