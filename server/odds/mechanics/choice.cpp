// The player's choice of a series: fewer spins with higher pays or richer strips. Who does not choose gets the first.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Choice : public Mechanic {
 public:
  explicit Choice(const Figures& f) : Mechanic(f), fromSpins_(f.count("fromSpins")) {
    for (const Figures& one : f.objects("options")) {
      choices.push_back(static_cast<int>(one.number("choice")));
      options_.push_back({static_cast<int>(one.count("spins")), static_cast<int>(one.count("divide", 1)),
                          static_cast<int>(one.count("times", 1)), one.strips("strips")});
      if (options_.back().divide < 1) one.fail("divide", "must be above 0");
    }
    if (options_.empty()) f.fail("options", "are missing");
    if (!f.machine().asksForFreeGames) f.fail("use", "the model does not let the player ask for free games");
    results.clear();
  }

  void begin(Series& series) const override {
    const size_t chosen = std::ranges::find(choices, series.choice) - choices.begin();
    const size_t taken = chosen < options_.size() && series.spins >= fromSpins_ ? chosen : 0;
    const Option& option = options_[taken];
    series.choice = choices[taken];
    series.spins = option.spins > 0 ? option.spins : (series.spins + option.divide - 1) / option.divide;
    series.times *= option.times;
    if (!option.strips.empty()) series.strips = &option.strips;
  }

  // Where the choice decides the number of spins, the winning result must not tell one.
  void spell(Answer& a) const override {
    if (a.result.freeIndex == 0 && options_.front().spins > 0) a.set("freespin", 0);
  }

 private:
  struct Option {
    int spins, divide, times;
    Strips strips;
  };
  int64_t fromSpins_;
  std::vector<Option> options_;
};

const Listed<Choice> kChoice{"choice"};

}  // namespace
}  // namespace odds
