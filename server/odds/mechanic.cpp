#include "server/odds/mechanic.h"

namespace odds {
namespace {

std::multimap<std::string, MakeMechanic>& listed() {
  static std::multimap<std::string, MakeMechanic> all;
  return all;
}

When whenOf(const Figures& f) {
  const std::string word = f.word("when", {"always", "paid", "free"});
  return word == "paid" ? When::Paid : word == "free" ? When::Free : When::Always;
}

// "win", "freespin" or the result of a mechanic that stands earlier in the list.
std::string causeIn(const Figures& f, std::string_view member) {
  std::vector<std::string> known = {"", "win", "freespin"};
  for (const auto& earlier : f.machine().rules().mechanics) {
    for (const Mechanic::Named& result : earlier->results) known.push_back(result.name);
  }
  return f.word(member, known);
}

std::optional<Cells> cellsOfCause(const Turn& t, std::string_view cause) {
  if (cause == "win") return t.payingCells() ? std::optional(t.payingCells()) : std::nullopt;
  if (cause == "freespin") {
    return t.result.wonSpins > 0 ? std::optional(scattersOn(t.machine, t.result.screen())) : std::nullopt;
  }
  const Event* e = t.result.happened(cause);
  return e ? std::optional(e->cells) : std::nullopt;
}

}  // namespace

Mechanic::Mechanic(const Figures& f)
    : name(f.text("name", f.text("use"))),
      when(whenOf(f)),
      inRespins(f.flag("inRespins", true)),
      tell(f.object("tell")),
      always(f.object("always")),
      results{{name, when == When::Free}} {}

void Mechanic::onlyInFreeSpins() {
  when = When::Free;
  for (Named& result : results) result.free = true;
}

Trigger::Trigger(const Figures& f)
    : symbols(f.symbols("symbols")),
      area(f.area()),
      atLeast_(static_cast<int>(f.count("atLeast", 1))),
      fromLeft_(f.flag("fromLeft")),
      perSymbol_(f.flag("perSymbol")),
      last_(f.flag("afterRespins")),
      oneIn_(f.real("oneIn")),
      fromLine_(f.count("fromLine")),
      on_(causeIn(f, "on")),
      unless_(causeIn(f, "unless")) {}

std::optional<Cells> Trigger::fires(Turn& t) const {
  if (t.stake.line < fromLine_ || (last_ && t.result.respin > 0)) return std::nullopt;
  if (!unless_.empty() && cellsOfCause(t, unless_)) return std::nullopt;
  std::optional<Cells> cells = on_.empty() ? 0 : cellsOfCause(t, on_);
  if (!cells) return std::nullopt;
  if (!symbols.empty()) {
    cells = t.cellsWith(symbols) & area;
    int reels = 0;
    for (Cells run = 0; fromLeft_ && reels <= t.machine.reels; run |= t.reel(reels++)) {
      if (reels < t.machine.reels && *cells & t.reel(reels)) continue;
      *cells &= run;
      break;
    }
    if ((fromLeft_ ? reels : countOf(*cells)) < atLeast_) return std::nullopt;
  }
  if (oneIn_ > 0 && !t.chance(perSymbol_ ? oneIn_ / std::max(1, countOf(*cells)) : oneIn_)) return std::nullopt;
  return cells;
}

void listMechanic(const std::string& use, MakeMechanic make) {
  listed().emplace(use, std::move(make));
}

std::shared_ptr<const Mechanic> makeMechanic(const Figures& f) {
  const std::string use = f.text("use");
  const size_t found = listed().count(use);
  if (found != 1) f.fail("use", (found ? "several mechanics are called \"" : "no mechanic is called \"") + use + '"');
  return listed().find(use)->second(f);
}

}  // namespace odds
