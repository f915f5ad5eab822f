// Commands for the server: the account, its switches, and faults on purpose.
#include <cmath>

#include "app/script/player.h"
#include "engine/app/haste.h"

namespace play {
namespace {

std::string whole(double n) {
  return std::to_string(std::llround(n));
}

// ---- The account and the switches

Fault account(Player& p, const char* member, const Words& w) {
  return p.control("set", {{member, whole(number(w, 0))}});
}

Fault gift(Player& p, const Words& w) {
  return p.control("gift", {{"pay", whole(number(w, 0))}, {"title", w.size() > 1 ? w[1] : ""}});
}

Fault later(Player& p, const Words& w) {
  return p.control("clock", {{"add", whole(number(w, 0))}});
}

Fault set(Player& p, const Words& w) {
  std::string value;
  for (size_t i = 1; i < w.size(); ++i) value += (i > 1 ? " " : "") + w[i];
  return p.control("switch", {{"name", w[0]}, {"value", value}});
}

// The wishes have been granted at the start; here their spelling is checked.
Fault with(Player& p, const Words& w) {
  for (const std::string& name : w) {
    if (const Fault fault = p.control("interruption", {{"name", name}}); !fault.empty()) return fault;
  }
  return {};
}

// ---- Faults

std::string second(const Words& w) {
  return w.size() > 1 ? w[1] : "";
}

Fault fault(Player& p, Player::Query query) {
  p.session().log().allowNetworkErrors();
  return p.control("fault", query);
}

Fault late(Player& p, const Words& w) {
  const double seconds = number(w, 0, 1);
  engine::hastenWaiting(seconds);
  return fault(p, {{"kind", "late"}, {"path", second(w)}, {"ms", whole(seconds * 1000 / engine::kHaste)}});
}

Fault stall(Player& p, const Words& w) {
  return fault(p, {{"kind", "late"}, {"ms", whole(number(w, 0) * 1000)}});
}

Fault spoil(Player& p, const Words& w) {
  return fault(p, {{"kind", w[0]}, {"path", second(w)}});
}

Fault twice(Player& p, const Words& w) {
  return fault(p, {{"kind", w[0]}, {"path", second(w)}, {"count", "0"}});
}

Fault status(Player& p, const Words& w) {
  return fault(p, {{"kind", "status"}, {"status", w[0]}, {"path", second(w)}});
}

Fault stop(Player& p, void (ServerProcess::*how)()) {
  p.session().log().allowNetworkErrors();
  (p.session().server().*how)();
  return {};
}

Fault up(Player& p, const Words&) {
  if (p.session().server().running()) return p.control("fault", {{"kind", "none"}});
  return p.session().server().start() ? "" : "the server does not start";
}

Fault balance(Player& p, const Words& w) {
  return account(p, "coin", w);
}

const Commands kServerCommands{
    {"with NAME [...]", with},
    {"server set NAME [VALUE ...]", set},
    {"server balance N", balance},
    {"server gems N", [](Player& p, const Words& w) { return account(p, "gem", w); }},
    {"server level N", [](Player& p, const Words& w) { return account(p, "level", w); }},
    {"server xp N", [](Player& p, const Words& w) { return account(p, "xp", w); }},
    {"server vip N", [](Player& p, const Words& w) { return account(p, "vip", w); }},
    {"server gift PAY [TITLE]", gift},
    {"server later SECONDS", later},

    {"server cut", [](Player& p, const Words&) { return spoil(p, {"cut"}); }},
    {"server late [SECONDS] [PATH]", late},
    {"server stall SECONDS", stall},
    {"server status N [PATH]", status},
    {"server nonsense [PATH]",
     [](Player& p, const Words& w) {
       return spoil(p, {"badjson", w.empty() ? "" : w[0]});
     }},
    {"server elsewhere",
     [](Player& p, const Words&) {
       return spoil(p, {"duplicate", "60006"});
     }},  // a machine asks
    {"server fault KIND [PATH]", spoil},
    {"server twice KIND [PATH]", twice},
    {"server down", [](Player& p, const Words&) { return stop(p, &ServerProcess::end); }},
    {"server kill", [](Player& p, const Words&) { return stop(p, &ServerProcess::kill); }},
    {"server up", up},
};

}  // namespace
}  // namespace play
