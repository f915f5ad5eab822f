#pragma once

// How a theme spells what has happened: the further members of one result's answer.
#include <span>

#include "server/odds/figures.h"

namespace odds {

class Answer {
 public:
  Answer(const MachineFile& m, const Stake& s, std::span<Result> results, size_t i)
      : machine(m), stake(s), all(results), index(i), result(results[i]) {}

  const MachineFile& machine;
  const Stake& stake;
  const std::span<const Result> all;  // of this spin, or of the series after a player's choice
  const size_t index;
  Result& result;

  Numbers& list(const std::string& member) { return lists_[member]; }  // "freewheel", "extras", "dices"
  void append(const std::string& member, const Numbers& numbers);
  void place(const std::string& member, size_t at, const Numbers& numbers);  // zeros fill what lies before
  void set(const std::string& member, int64_t number);                       // also "freespin", "freeindx", "respin"

  Numbers grid(const Event& e) const;  // for every cell its value, or 1 when there are none; 0 for the other cells
  int64_t meter(std::string_view name) const;

  void write();  // asks the mechanics and fills `Result::extra`
  void writeKept();

 private:
  void writeLists();
  std::map<std::string, Numbers> lists_;
};

// Members as an odds file spells them: {"numwheel": 1, "freewheel": [61441, "count", "cells"], "extras@4": "meter"}.
class Members {
 public:
  explicit Members(const Figures& f);
  void write(Answer& a, const Event& e) const;

 private:
  using Word = Numbers (*)(const Answer&, const Event&);
  struct Item {
    Word word = nullptr;  // null: the number itself
    int64_t number = 1;   // else what the word's numbers are multiplied by
  };
  struct Member {
    std::string name;
    std::optional<size_t> at{};
    bool list = false;
    std::vector<Item> items{};
  };
  static Item itemOf(const jsonw::Value& v, const Figures& f, const std::string& name);

  std::vector<Member> members_;
};

}  // namespace odds
