// Strips from an odds file: written out, or laid from the number of each symbol on each reel.
#include "server/odds/figures.h"
#include "server/odds/reels.h"

namespace odds {
namespace {

constexpr int64_t kMaxOfOne = 2000;

struct Supply {
  Symbol id;
  Numbers counts, stacks;  // by reel; the last one also holds for further reels
};

std::vector<Supply> supplyOf(const Figures& f) {
  std::vector<Supply> all;
  const Figures stacks = f.object("stacks");
  for (const std::string& name : f.names()) {
    if (name == "stacks" || name == "between" || name == "note") continue;
    all.push_back({f.symbolNamed(name), f.numbers(name), stacks.has(name) ? stacks.numbers(name) : Numbers{1}});
    for (const Numbers& list : {all.back().counts, all.back().stacks}) {
      if (list.size() != 1 && std::ssize(list) != f.machine().reels) f.fail(name, "needs one number, or one per reel");
      if (std::ranges::min(list) < 0 || std::ranges::max(list) > kMaxOfOne) f.fail(name, "is out of range");
    }
  }
  return all;
}

// The copies of a symbol lie about evenly round the strip, so that a rare one never shows twice on a reel. The same
// figures always give the same strip.
Symbols laid(const std::vector<Supply>& supply, int reel, const Symbols& between) {
  constexpr uint64_t kRound = 1 << 20;
  std::multimap<uint64_t, const Supply*> places;
  for (const Supply& s : supply) {
    Random random(static_cast<uint64_t>(s.id) * 64 + reel);
    const auto count = static_cast<uint64_t>(forCount(s.counts, reel + 1));
    const uint64_t first = below(random, kRound);
    for (uint64_t i = 0; i < count; ++i) {
      places.emplace((first + (i * kRound + below(random, kRound / 2)) / count) % kRound, &s);
    }
  }
  Symbols strip;
  for (const auto& [place, s] : places) {
    strip.insert(strip.end(), forCount(s->stacks, reel + 1), s->id);
    strip.insert(strip.end(), between.begin(), between.end());
  }
  return strip;
}

}  // namespace

Strips Figures::strips(std::string_view name) const {
  if (!has(name)) return {};
  Strips all;
  if (value(name)->IsObject()) {
    const Figures f = object(name);
    const std::vector<Supply> supply = supplyOf(f);
    for (int reel = 0; reel < machine().reels; ++reel) all.push_back(laid(supply, reel, f.symbols("between")));
  } else {
    all = lists(name);
  }
  if (std::ssize(all) != machine().reels) fail(name, "does not have one strip per reel");
  for (const Symbols& strip : all) {
    if (strip.empty()) fail(name, "leaves a reel empty");
    for (const Symbol id : strip) {
      if (machine().rules().face(id).id < 0) fail(name, "the machine has no symbol " + std::to_string(id));
    }
  }
  return all;
}

}  // namespace odds
