#include "server/odds/play.h"

#include <algorithm>
#include <charconv>

#include "server/odds/rules.h"

namespace odds {
namespace {

constexpr int kLongestSeries = 100;

std::optional<int> numberIn(std::string_view text) {
  int n = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), n);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(n) : std::nullopt;
}

}  // namespace

Play::Play(const MachineFile& machine, const Stake& stake, Table& table, Random& random)
    : m_(machine), stake_(stake), table_(table), random_(random) {
  for (size_t i = table.jackpots.size(); i < m_.jackpots.size(); ++i) {
    table.jackpots.push_back(static_cast<double>(m_.jackpots[i].start));
  }
}

bool Play::scripted(std::string_view script) {
  const size_t colon = script.find(':');
  const std::string_view name = script.substr(0, colon);
  const auto number = colon == std::string_view::npos ? std::nullopt : numberIn(script.substr(colon + 1));
  return !name.empty() && (own(name, number) || general(name, number));
}

void Play::byChance() {
  for (const MachineFile::Rules::Chance& c : m_.rules().random) {
    const bool now = c.coins > 0 ? below(random_, c.coins) < static_cast<uint64_t>(stake_.charge())
                                 : c.spins > 0 && below(random_, c.spins) == 0;
    if (now && scripted(c.script)) return;
  }
  spin();
}

void Play::spin() {
  win(draw(m_, stake_, Reels::Paid, random_), {});
}

void Play::win(Result first, Series series) {
  series.spins = std::min(first.freeSpins, kLongestSeries);
  if (series.spins == 0 || !m_.rules().announcesFreeSpins) {
    first.freeSpins = 0;
    add(std::move(first));
    return;
  }
  first.freeSpins = series.spins;
  const auto told = std::find_if(first.pays.begin(), first.pays.end(),
                                 [&](const Pay& p) { return p.line == m_.rules().scatterLine; });
  if (told == first.pays.end()) {  // popups and summaries light up its cells
    first.pays.push_back({m_.rules().scatterLine, scattersOn(m_, first.symbols), 0, 0, {}});
  }
  if (!m_.asksForFreeGames) {
    add(std::move(first));
    show(series);
    return;
  }
  for (Pay& p : first.pays) {
    if (p.line == m_.rules().scatterLine) p.extra["freegame"] = series.spins;
  }
  add(std::move(first));

  jsonw::Document owed;
  jsonw::setObject(owed);
  auto& a = owed.GetAllocator();
  jsonw::addLong(owed, "bet", stake_.bet, a);
  jsonw::addInt(owed, "line", stake_.line, a);
  jsonw::addInt(owed, "spins", series.spins, a);
  jsonw::addInt(owed, "added", series.added, a);
  owed.AddMember("fixed", series.fixed, a);
  owed.AddMember("losing", series.losing, a);
  if (series.each) owed.AddMember("each", jsonw::Value(*series.each, a), a);
  outcome_.owed = jsonw::toJsonString(owed);
}

void Play::freeGames(const jsonw::Value& owed, int) {
  Series s;
  s.spins = std::clamp(jsonw::GetInt(owed, "spins"), 1, kLongestSeries);
  s.added = jsonw::GetInt(owed, "added");
  s.fixed = jsonw::GetBool(owed, "fixed");
  s.losing = jsonw::GetBool(owed, "losing");
  s.each = jsonw::getArray(owed, "each");
  show(s);
}

void Play::show(const Series& series) {
  int spins = series.spins;
  for (int i = 1; i <= spins; ++i) {
    Result r = freeSpin(series, i);
    spins = std::min(spins + r.freeSpins, kLongestSeries);
    r.freeSpins = spins;
    r.freeIndex = i;
    for (Pay& p : r.pays) r.win += p.pay * (series.times - 1), p.pay *= series.times;
    add(std::move(r));
  }
}

Result Play::freeSpin(const Series& s, int index) {
  if (s.each && index <= static_cast<int>(s.each->Size())) return written((*s.each)[index - 1], Reels::Free);
  if (s.added != 0 && index == 2) return announcing(Reels::Free, std::max(0, s.added), true);
  if (s.losing) return losing(Reels::Free);
  if (!s.fixed) return draw(m_, stake_, Reels::Free, random_);
  auto quiet = search(Reels::Free, [](const Result& r) { return r.freeSpins == 0; });
  return quiet ? std::move(*quiet) : losing(Reels::Free);
}

// Every result tells the jackpots as they stand after it.
void Play::add(Result r) {
  for (const size_t i : paidJackpots_) table_.jackpots[i] = static_cast<double>(m_.jackpots[i].start);
  paidJackpots_.clear();
  for (size_t i = 0; i < m_.jackpots.size(); ++i) r.jackpots.push_back(static_cast<int64_t>(table_.jackpots[i]));

  const std::vector<int>& places = m_.rules().jackpotPlaces;
  if (!places.empty()) {
    std::vector<int64_t> list;
    if (const auto written = r.extra.find("freewheel"); written != r.extra.end()) {
      jsonw::Document doc;
      jsonw::parse(doc, written->second);
      if (doc.IsArray()) {
        for (const jsonw::Value& v : doc.GetArray()) list.push_back(v.IsInt64() ? v.GetInt64() : 0);
      }
    }
    list.resize(std::max<size_t>(list.size(), *std::max_element(places.begin(), places.end()) + 1));
    for (size_t i = 0; i < places.size(); ++i) list[places[i]] = r.jackpots[i];
    std::string text = "[";
    for (const int64_t n : list) text += std::to_string(n) + ',';
    text.back() = ']';
    r.extra["freewheel"] = std::move(text);
  }
  outcome_.results.push_back(std::move(r));
}

}  // namespace odds
