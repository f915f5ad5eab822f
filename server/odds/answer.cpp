#include "server/odds/answer.h"

#include <numeric>

#include "base/numbers.h"
#include "server/odds/mechanic.h"

namespace odds {
namespace {

using Word = Numbers (*)(const Answer&, const Event&);

Numbers cellsOf(const Answer&, const Event& e) {
  const std::vector<int> cells = listOf(e.cells);
  return {cells.begin(), cells.end()};
}

Numbers marksOf(const Answer& a, const Event& e) {
  return a.grid({.name = e.name, .cells = e.cells});
}

Numbers symbolsOf(const Answer& a, const Event& e) {
  Numbers grid = marksOf(a, e);
  for (size_t cell = 0; cell < grid.size(); ++cell) grid[cell] *= a.result.screen()[cell];
  return grid;
}

Numbers reelsOf(const Answer& a, const Event& e) {
  Numbers reels;
  for (const Cells reel : a.machine.rules().reelCells) reels.push_back((reel & e.cells) != 0);
  return reels;
}

Numbers pairsOf(const Answer&, const Event& e) {
  Numbers pairs;
  for (size_t i = 0; i < e.values.size() && i < e.prizes.size(); ++i)
    pairs.insert(pairs.end(), {e.values[i], e.prizes[i]});
  return pairs;
}

const std::map<std::string_view, Word> kWords = {
    {"number", [](const Answer&, const Event& e) { return Numbers{e.number}; }},
    {"count", [](const Answer&, const Event& e) { return Numbers{countOf(e.cells)}; }},
    {"coins", [](const Answer&, const Event& e) { return Numbers{e.coins}; }},
    {"values", [](const Answer&, const Event& e) { return e.values; }},
    {"prizes", [](const Answer&, const Event& e) { return e.prizes; }},
    {"draws", [](const Answer&, const Event& e) { return Numbers{std::ssize(e.values)}; }},
    {"sum", [](const Answer&, const Event& e) { return Numbers{std::reduce(e.values.begin(), e.values.end())}; }},
    {"pairs", pairsOf},
    {"cells", cellsOf},
    {"marks", marksOf},
    {"symbols", symbolsOf},
    {"reels", reelsOf},
    {"grid", [](const Answer& a, const Event& e) { return a.grid(e); }},
    {"screen", [](const Answer& a, const Event&) { return a.result.screen(); }},
    {"spins", [](const Answer& a, const Event&) { return Numbers{a.result.wonSpins}; }},
    {"jackpot", [](const Answer& a, const Event&) { return Numbers{a.result.jackpotsWon != 0}; }},
    {"meter", [](const Answer& a, const Event& e) { return Numbers{a.meter(e.name)}; }},
};

}  // namespace

void Answer::append(const std::string& member, const Numbers& numbers) {
  place(member, list(member).size(), numbers);
}

void Answer::place(const std::string& member, size_t at, const Numbers& numbers) {
  Numbers& all = list(member);
  all.resize(std::max(all.size(), at + numbers.size()));
  std::ranges::copy(numbers, all.begin() + static_cast<ptrdiff_t>(at));
}

void Answer::set(const std::string& member, int64_t number) {
  result.extra[member] = std::to_string(number);
}

Numbers Answer::grid(const Event& e) const {
  Numbers all(result.symbols.size());
  size_t i = 0;
  for (const int cell : listOf(e.cells)) all[cell] = i < e.values.size() ? e.values[i++] : 1;
  return all;
}

int64_t Answer::meter(std::string_view name) const {
  for (size_t i = 0; i < machine.meters.size(); ++i) {
    if (machine.meters[i].name == name) return result.meters[i];
  }
  return 0;
}

void Answer::write() {
  const MachineFile::Rules& rules = machine.rules();
  result.extra.merge(meterMembers(machine, result.meters));
  if (result.jackpotsWon >> machine.topJackpot() & 1) set("jackpot", 1);
  for (int i = 0; i < std::ssize(rules.mechanics); ++i) {
    const Mechanic& mechanic = *rules.mechanics[i];
    const auto own = std::ranges::find(result.events, i, &Event::mechanic);
    const Event event = own != result.events.end() ? *own : Event{mechanic.name, i, false};
    if (mechanic.runsIn(result)) mechanic.always.write(*this, event);
    if (event.happened) mechanic.tell.write(*this, event);
    mechanic.spell(*this);
  }
  for (size_t i = 0; i < rules.platePlaces.size(); ++i) place("freewheel", rules.platePlaces[i], {result.plates[i]});
  writeLists();
}

void Answer::writeKept() {
  result.extra.merge(meterMembers(machine, result.meters));
  for (const auto& mechanic : machine.rules().mechanics) mechanic->spellKept(*this);
  writeLists();
}

void Answer::writeLists() {
  for (const auto& [name, numbers] : lists_) {
    std::string text;
    for (const int64_t n : numbers) text += (text.empty() ? "" : ",") + std::to_string(n);
    result.extra[name] = '[' + text + ']';
  }
}

// A number, a word, or a word times a number: "marks*2048".
Members::Item Members::itemOf(const jsonw::Value& v, const Figures& f, const std::string& name) {
  if (v.IsInt64()) return {nullptr, v.GetInt64()};
  const std::string_view text = v.IsString() ? v.GetString() : "";
  const size_t star = text.find('*');
  const auto word = kWords.find(text.substr(0, star));
  const auto times = star == text.npos ? 1 : scanNumber<int64_t>(text.substr(star + 1));
  if (word == kWords.end() || !times) f.fail(name, "cannot spell \"" + std::string(text) + '"');
  return {word->second, *times};
}

Members::Members(const Figures& f) {
  constexpr int kMaxList = 256;
  for (const std::string& name : f.names()) {
    const jsonw::Value* v = f.value(name);
    if (!v) f.fail(name, "is null");
    const size_t sign = name.find('@');
    Member& member = members_.emplace_back(name.substr(0, sign));
    if (sign != name.npos) {
      member.at = scanNumber<int>(std::string_view(name).substr(sign + 1)).value_or(kMaxList);
      if (*member.at >= kMaxList) f.fail(name, "is no place in a list");
    }
    member.list = v->IsArray() || member.at;
    for (const jsonw::Value& item : v->IsArray() ? std::span(v->Begin(), v->End()) : std::span(v, 1)) {
      member.items.push_back(itemOf(item, f, name));
    }
  }
}

void Members::write(Answer& a, const Event& e) const {
  for (const Member& member : members_) {
    Numbers all;
    for (const Item& item : member.items) {
      for (const int64_t n : item.word ? item.word(a, e) : Numbers{1}) all.push_back(n * item.number);
    }
    if (member.list) {
      a.place(member.name, member.at.value_or(a.list(member.name).size()), all);
    } else {
      a.set(member.name, all.empty() ? 0 : all.front());
    }
  }
}

}  // namespace odds
