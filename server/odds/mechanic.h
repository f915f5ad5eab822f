#pragma once

// What a machine does beyond lines and scatters. An odds file lists its mechanics with their figures, and each hook
// runs through them in that order. General ones lie in mechanics/, a machine's own in its server.cpp; both list
// themselves:
//   const Listed<Doors> kDoors{"doors"};
#include <functional>

#include "server/odds/answer.h"
#include "server/odds/figures.h"
#include "server/odds/turn.h"

namespace odds {

enum class When { Always, Paid, Free };

class Mechanic {
 public:
  explicit Mechanic(const Figures& f);
  virtual ~Mechanic() = default;

  virtual void shape(Turn&) const {}   // the reels have stopped, the lines are not read yet: change symbols
  virtual void landed(Turn&) const {}  // the lines are read: pay, multiply, add spins, ask for a respin
  // Before the first free spin, after the player's choice; whatever `when` says.
  virtual void begin(Series&) const {}
  // When all is decided, for every result: the members of its answer. No coin changes here, and no simulation calls it.
  virtual void spell(Answer&) const {}
  // The same before the first spin, for what lasts from visit to visit: `Result` has the meters and nothing else.
  virtual void spellKept(Answer&) const {}

  const std::string name;
  When when;                   // in which spins, with their respins, `shape` and `landed` run
  bool inRespins;              // they run in respins too
  const Members tell, always;  // members of the answer: when it has happened; in every result that it runs in

  struct Named {
    std::string name;
    bool free = false;  // only free spins show it
  };
  std::vector<Named> results;  // what it reports and what can be wished for: its name, unless it says otherwise
  std::vector<int> choices;    // that it offers the player before a series

  bool runsIn(const Result& r) const {
    return (when == When::Always || (when == When::Free) == (r.freeIndex > 0)) && (inRespins || r.respins == 0);
  }

 protected:
  void onlyInFreeSpins();
};

// One that only writes answers, from the events of others.
class Spelling : public Mechanic {
 public:
  explicit Spelling(const Figures& f) : Mechanic(f) { results.clear(); }
};

// When a mechanic acts: every condition that its figures name must hold.
class Trigger {
 public:
  explicit Trigger(const Figures& f);
  // The cells that set it off, which may be none at all; nothing when it does not act.
  std::optional<Cells> fires(Turn& t) const;

  const Symbols symbols;
  const Cells area;

 private:
  int atLeast_;
  bool fromLeft_, perSymbol_, last_;
  double oneIn_;
  int64_t fromLine_;
  std::string on_, unless_;
};

using MakeMechanic = std::function<std::shared_ptr<const Mechanic>(const Figures&)>;
void listMechanic(const std::string& use, MakeMechanic make);
std::shared_ptr<const Mechanic> makeMechanic(const Figures& f);

template <class Own>
struct Listed {
  explicit Listed(const std::string& use) {
    listMechanic(use, [](const Figures& f) { return std::make_shared<const Own>(f); });
  }
};

}  // namespace odds
