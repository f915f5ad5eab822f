#pragma once

// Results that are asked for by name. A wish changes no pay: the reels are drawn until what it names has fallen.
#include <optional>
#include <span>

#include "server/odds/machine_file.h"
#include "server/odds/result.h"

namespace odds {

struct Wish {
  std::string name;
  std::optional<int64_t> number{};
  std::string word{};  // as it was asked for; "": the name
};

// What one spin with its respins is to show, or a series somewhere.
struct Wishes {
  std::vector<Wish> all;

  const Wish* find(std::string_view name) const;
  std::string words() const;  // "doors,bigwin:5"
  // How many things the results show that nobody asked for; nothing when they do not fit.
  std::optional<int> distance(const MachineFile& m, const Stake& stake, std::span<const Result> results) const;
};

// "freespin:5,doors bigwin@2": a number behind a colon; commas join what one spin shows; @ names a free spin.
struct Script {
  Script() = default;
  Script(const MachineFile& m, const std::string& text);

  Wishes paid, series;
  std::map<int, Wishes> free;
  bool quiet = false;   // free spins without a wish of their own add no spins and win no jackpot
  bool losing = false;  // they win nothing at all
  bool levelUp = false;
  std::string unknown;

 private:
  void add(const MachineFile& m, Wish wish, int freeSpin);
};

std::vector<std::string> wishNames(const MachineFile& m);

}  // namespace odds
