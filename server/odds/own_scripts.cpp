// Results that a machine's own file writes down: a theme's features.
#include <algorithm>
#include <cmath>

#include "server/odds/play.h"
#include "server/odds/rules.h"

namespace odds {

using jsonw::Value;

bool Play::own(std::string_view name, std::optional<int> number) {
  const Value* script = jsonw::getArray(jsonw::getObject(m_.rules().file, "scripts"), name);
  if (!script || script->Empty()) return false;
  for (const Value& result : script->GetArray()) {
    Result r = written(result, Reels::Paid);
    if (number && r.freeSpins > 0) r.freeSpins = *number;
    if (r.freeSpins > 0 && r.freeIndex == 0 && r.respin == 0) {
      win(std::move(r), {.each = jsonw::getArray(result, "each")});
    } else {
      add(std::move(r));
    }
  }
  return true;
}

Result Play::written(const Value& result, Reels reels) {
  const Value* symbols = jsonw::getValue(result, "symbols");
  Result r;
  if (symbols && symbols->IsArray()) {
    std::vector<int64_t> ids;
    for (const Value& id : symbols->GetArray()) ids.push_back(id.IsInt64() ? id.GetInt64() : 0);
    r = judge(m_, stake_, std::move(ids));
  } else {
    r = losing(reels);
    if (symbols && symbols->IsObject()) {
      for (const auto& one : symbols->GetObject()) {
        const size_t cell = std::strtoul(one.name.GetString(), nullptr, 10);
        if (cell < r.symbols.size() && one.value.IsInt64()) r.symbols[cell] = one.value.GetInt64();
      }
      r = judge(m_, stake_, std::move(r.symbols));
    }
  }
  r.freeSpins = jsonw::GetInt(result, "free", r.freeSpins);
  writtenPays(result, r);
  writtenMembers(result, r);
  return r;
}

void Play::writtenPays(const Value& result, Result& r) {
  const Value* pays = jsonw::getArray(result, "pays");
  if (!pays) return;
  for (const Value& row : pays->GetArray()) {
    if (!row.IsObject()) continue;
    Pay p;
    p.line = jsonw::GetInt(row, "line");
    std::optional<int64_t> before;
    for (const auto& member : row.GetObject()) {
      const std::string_view name = member.name.GetString();
      if (name == "cells") {
        for (const Value& cell : member.value.GetArray()) p.cells |= uint64_t{1} << (cell.GetInt() & 63);
      } else if (name == "pay") {
        p.pay = amount(member.value).value_or(0);
      } else if (name == "oripay") {
        before = amount(member.value);
      } else if (name != "line") {
        p.extra[std::string(name)] = amount(member.value).value_or(0);
      }
    }
    p.before = before.value_or(p.pay);
    r.win += p.pay;
    r.pays.push_back(std::move(p));
  }
}

void Play::writtenMembers(const Value& result, Result& r) {
  if (const Value* beside = jsonw::getValue(result, "beside")) r.win += amount(*beside).value_or(0);
  const Value* set = jsonw::getObject(result, "set");
  if (!set) return;
  jsonw::Document members;
  members.CopyFrom(*set, members.GetAllocator());
  coinsFor(members);
  for (const auto& member : members.GetObject()) {
    const std::string name = member.name.GetString();
    const int n = member.value.IsInt() ? member.value.GetInt() : 0;
    if (name == "respin") {
      r.respin = n;
    } else if (name == "freespin") {
      r.freeSpins = n;
    } else if (name == "freeindx") {
      r.freeIndex = n;
    } else {
      r.extra[name] = jsonw::toJsonString(member.value);
    }
  }
}

// Coins, or so many line bets, charges or the value of a jackpot, which then starts again.
std::optional<int64_t> Play::amount(const Value& v) {
  if (v.IsInt64()) return v.GetInt64();
  if (!v.IsObject() || v.MemberCount() != 1) return std::nullopt;
  const std::string_view unit = v.MemberBegin()->name.GetString();
  const Value& n = v.MemberBegin()->value;
  if (!n.IsNumber()) return std::nullopt;
  if (unit == "L") return std::llround(n.GetDouble() * static_cast<double>(stake_.bet));
  if (unit == "B") return std::llround(n.GetDouble() * static_cast<double>(stake_.charge()));
  const auto tier = static_cast<size_t>(n.GetDouble());
  if (unit != "J" || tier >= m_.jackpots.size()) return std::nullopt;
  paidJackpots_.insert(tier);
  return static_cast<int64_t>(table_.jackpots[tier]);
}

void Play::coinsFor(Value& v) {
  if (const auto coins = amount(v)) {
    v.SetInt64(*coins);
  } else if (v.IsArray()) {
    for (Value& item : v.GetArray()) coinsFor(item);
  } else if (v.IsObject()) {
    for (auto& member : v.GetObject()) coinsFor(member.value);
  }
}

}  // namespace odds
