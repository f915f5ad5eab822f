// The three vaults that lucky wins fill, that time unlocks and that gems open at once.
#include <array>

#include "server/web_pages.h"

namespace server {
namespace {

constexpr int kSlots = 3;

struct Vault {
  int kind = 0;         // 0: none; from 1 on the kinds of the rules
  int64_t started = 0;  // server time; 0: not yet
};

using Vaults = std::array<Vault, kSlots + 1>;  // from 1

Vaults read(const WebCall& c) {
  Vaults vaults;
  auto r = c.core.database.select("SELECT slot, kind, started FROM vault WHERE user = ?", c.player.id);
  while (r.next()) vaults[static_cast<size_t>(r.number(0))] = {static_cast<int>(r.number(1)), r.number(2)};
  return vaults;
}

const jsonw::Value& rulesOf(const WebCall& c, const Vault& v) {
  return c.rules("vaults")[static_cast<rapidjson::SizeType>(v.kind - 1)];
}

int64_t left(const WebCall& c, const Vault& v) {
  return v.started ? std::max<int64_t>(0, v.started + jsonw::GetInt64(rulesOf(c, v), "open") - c.core.now()) : 0;
}

// The full price, less by the part of the time that has passed.
int64_t priceOf(const WebCall& c, const Vault& v) {
  const int64_t full = jsonw::GetInt64(rulesOf(c, v), "gem");
  return v.started ? full * left(c, v) / std::max<int64_t>(1, jsonw::GetInt64(rulesOf(c, v), "open")) : full;
}

void write(WebCall& c, int slot, const Vault& v) {
  c.core.database.run("INSERT OR REPLACE INTO vault VALUES(?, ?, ?, ?)", c.player.id, slot, v.kind, v.started);
}

// After a lucky win. The server remembers it, so a vault comes once and only when there was one.
Json won(WebCall& c) {
  const int64_t bets = std::exchange(c.player.lucky, 0);
  c.core.accounts.save(c.player);
  int slot = 0;
  const char* result = "fail";
  if (bets >= jsonw::GetInt64(c.core.data.rules(), "lucky")) {
    const Vaults vaults = read(c);
    for (int i = kSlots; i >= 1; --i) {
      if (vaults[static_cast<size_t>(i)].kind == 0) slot = i;
    }
    result = slot ? "ok" : "full";
  }
  if (slot) {
    int kind = 1;
    const jsonw::Value& kinds = c.rules("vaults");
    for (const auto& k : kinds.GetArray()) {
      if (bets >= jsonw::GetInt64(k, "below") && kind < static_cast<int>(kinds.Size()))
        ++kind;
      else
        break;
    }
    write(c, slot, {kind, 0});
  }
  return vaultsOf(c).add("retcode", result).add("vault_new", slot);
}

Json claim(WebCall& c) {
  const int64_t wish = c.number("kind"), slot = c.number("vault_no");
  Vaults vaults = read(c);
  Vault none;
  Vault& v = slot >= 1 && slot <= kSlots ? vaults[static_cast<size_t>(slot)] : none;
  int64_t gems = 0, coins = 0;
  const bool busy = std::any_of(vaults.begin(), vaults.end(), [](const Vault& other) { return other.started != 0; });
  if (v.kind && wish == 1 && !busy) {
    write(c, static_cast<int>(slot), {v.kind, c.core.now()});
  } else if (v.kind && wish == 2) {
    gems = v.started && left(c, v) == 0 ? 0 : priceOf(c, v);
    if (gems <= c.player.gem) {
      coins = jsonw::GetInt64(rulesOf(c, v), "coin");
      c.core.accounts.book(c.player, "vault", coins, -gems);
      c.core.database.run("DELETE FROM vault WHERE user = ? AND slot = ?", c.player.id, slot);
    }
  }
  Json answer = vaultsOf(c).add("kind", wish);
  if (coins > 0) answer.add("paycoin", coins).add("usercoin", c.player.coin);
  if (coins > 0 && gems > 0) answer.add("paygem", gems).add("usergem", c.player.gem);
  return answer;
}

constexpr WebPage kPages[] = {
    {"/event/luckyvault/luckyvault.php", won},
    {"/event/luckyvault/claim.php", claim},
};

}  // namespace

const std::span<const WebPage> vaultPages = kPages;

bool vaultWaits(const WebCall& c, int64_t slot) {
  if (slot < 1 || slot > kSlots) return false;
  const Vault v = read(c)[static_cast<size_t>(slot)];
  return v.kind != 0 && (v.started == 0 || left(c, v) > 0);
}

void endVaultTime(WebCall& c, int64_t slot) {
  if (!vaultWaits(c, slot)) return;
  Vault v = read(c)[static_cast<size_t>(slot)];
  v.started = c.core.now() - jsonw::GetInt64(rulesOf(c, v), "open");
  write(c, static_cast<int>(slot), v);
}

Json vaultsOf(const WebCall& c) {
  Json answer = object();
  const Vaults vaults = read(c);
  for (size_t i = 1; i < vaults.size(); ++i) {
    const Vault& v = vaults[i];
    const std::string name = "vault" + std::to_string(i);
    answer.add(name, v.kind);
    answer.add(name + "_remain", v.kind ? left(c, v) : 0);
    answer.add(name + "_gem", v.kind ? priceOf(c, v) : 0);
    answer.add(name + "_open", v.started ? 1 : 0);
  }
  return answer;
}

}  // namespace server
