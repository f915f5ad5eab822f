#include "server/debug/control.h"

#include <sstream>

#include "base/numbers.h"
#include "server/debug/switches.h"
#include "server/slots/slot_play.h"
#include "server/web/json_text.h"

namespace server {
namespace {

struct Order {
  Core& core;
  const WebRequest& request;
  Account player{};
  WebAnswer answer{200, "{}", "application/json"};

  bool has(const char* name) const { return request.query.contains(name); }
  std::string text(const char* name) const { return has(name) ? request.query.at(name) : std::string(); }
  int64_t number(const char* name, int64_t otherwise = 0) const {
    return scanNumber<int64_t>(text(name)).value_or(otherwise);
  }
};

void refuse(Order& o, const std::string& why) {
  o.answer.status = 400;
  o.answer.body = object({{"error", why}}).text();
}

// ---- Players

void state(Order& o) {
  const Account& a = o.player;
  Json ledger = object();
  auto r = o.core.database.select("SELECT what, coin, gem FROM ledger WHERE user = ?", a.id);
  while (r.next()) ledger.add(r.text(0), object({{"coin", r.number(1)}, {"gem", r.number(2)}}));
  o.answer.body = object({{"user", a.id},
                          {"name", a.name},
                          {"coin", a.coin},
                          {"cash", a.cash},
                          {"gem", a.gem},
                          {"level", a.level},
                          {"xp", a.xp},
                          {"vip", a.vipClass},
                          {"vip_point", a.vipPoint},
                          {"ledger", ledger}})
                      .text();
}

void set(Order& o) {
  Account& a = o.player;
  const int64_t coin = std::max<int64_t>(0, o.number("coin", a.coin)),
                gem = std::max<int64_t>(0, o.number("gem", a.gem));
  o.core.accounts.book(a, "set", coin - a.coin, gem - a.gem);
  a.level = static_cast<int>(std::clamp<int64_t>(o.number("level", a.level), 1, o.core.data.lastLevel()));
  a.xp = std::clamp<int64_t>(o.number("xp", a.xp), 0, o.core.data.level(a.level).need - 1);
  a.xpShown = a.xp;
  a.vipClass = jsonw::GetInt(o.core.data.vipClass(static_cast<int>(o.number("vip", a.vipClass))), "vip_class");
  if (o.has("name")) a.name = o.text("name");
  o.core.accounts.save(a);
  state(o);
}

void gift(Order& o) {
  o.core.database.run("INSERT INTO gift(user, event, pay, title, content, time) VALUES(?, ?, ?, ?, ?, ?)", o.player.id,
                      o.number("event", 1), std::max<int64_t>(0, o.number("pay")),
                      o.has("title") ? o.text("title") : "A gift", o.text("content"), o.core.now());
}

// Of "freespin:3" or "doors:1@2,bigwin": the first name that the machine does not know, "" when it knows all.
std::string unknownResult(const odds::MachineFile& machine, const std::string& script) {
  const std::vector<std::string> known = machine.scriptNames();
  std::istringstream results(script);
  for (std::string result; results >> result;) {
    const std::string name = result.substr(0, result.find_first_of(":@,"));
    if (std::find(known.begin(), known.end(), name) == known.end()) return name;
  }
  return {};
}

void results(Order& o) {
  const Machine* m = o.core.data.machine(o.number("kind"));
  if (!m || !m->file) return refuse(o, "no such machine");
  o.answer.body = object({{"names", m->file->scriptNames()}}).text();
}

void next(Order& o) {
  if (const Machine* m = o.core.data.machine(o.number("kind")); m && m->file) {
    const std::string unknown = unknownResult(*m->file, o.text("script"));
    if (!unknown.empty()) return refuse(o, "unknown result " + printable(unknown));
  }
  auto& waiting = o.core.scripts[o.player.id];
  std::string names = o.text("script");
  for (size_t blank = 0; !names.empty(); names.erase(0, blank == names.npos ? names.size() : blank + 1)) {
    blank = names.find(' ');
    if (blank != 0) waiting.push_back(names.substr(0, blank));
  }
}

// In every machine that has a meter of that name.
void meter(Order& o) {
  bool found = false;
  for (const Machine& m : o.core.data.machines()) {
    found |= m.file && SlotPlay(o.core).setMeter(o.player, m, o.text("name"), std::max<int64_t>(0, o.number("value")));
  }
  if (!found) refuse(o, "no such meter");
}

// ---- The server itself

void setSwitch(Order& o) {
  const Switch* s = Switch::find(o.text("name"));
  if (!s) return refuse(o, "no such switch");
  if (s->apply && o.player.id == 0) return refuse(o, "no such user");
  if (s->apply && !s->apply(o.core, o.player, o.text("value"))) return refuse(o, "no such value");
  o.core.switches[s->name] = o.text("value");
}

void interruption(Order& o) {
  if (!Interruption::known(o.text("name"))) refuse(o, "nothing is called " + printable(o.text("name")));
}

void clock(Order& o) {
  o.core.ahead += o.number("add");
  o.answer.body = object({{"now", o.core.now()}}).text();
}

void fault(Order& o) {
  Fault f{o.text("kind"), o.text("path")};
  f.count = static_cast<int>(o.number("count", 1));
  f.ms = static_cast<int>(o.number("ms"));
  f.status = static_cast<int>(o.number("status", 500));
  if (f.kind == "none") {
    o.core.faults.clear();
    o.answer.order = WebAnswer::Order::Accept;
  } else if (f.kind == "refuse") {
    o.answer.order = WebAnswer::Order::Refuse;
    o.answer.refuseMs = f.ms;
  } else if (f.kind == "cut" && f.path.empty() && f.count != Fault::kEverySecond) {
    o.answer.order = WebAnswer::Order::DropAll;
  } else if (Faults::known(f.kind)) {
    o.core.faults.add(f);
  } else {
    refuse(o, "unknown fault");
  }
}

struct Row {
  std::string_view path;
  void (*run)(Order&);
  bool needsPlayer;
};
constexpr Row kRows[] = {
    {"/control/results", results, false},
    {"/control/switch", setSwitch, false},
    {"/control/interruption", interruption, false},
    {"/control/state", state, true},
    {"/control/set", set, true},
    {"/control/gift", gift, true},
    {"/control/next", next, true},
    {"/control/meter", meter, true},
    {"/control/clock", clock, false},
    {"/control/fault", fault, false},
};

}  // namespace

WebAnswer control(Core& core, const WebRequest& request) {
  Order o{core, request};
  for (const Row& row : kRows) {
    if (row.path != request.path) continue;
    Transaction whole(core.database);
    const std::optional<Account> player = core.accounts.find(o.text("user"));
    if (player) o.player = *player;
    if (row.needsPlayer && !player) {
      refuse(o, "no such user");
    } else {
      row.run(o);
    }
    whole.commit();
    return o.answer;
  }
  return {404};
}

}  // namespace server
