// Bumper Crop's windmills. A reel that lands full of bonus symbols nudges every other stack in view into place, before
// the lines are read; the number of full reels chooses one of the "wheels".
#include "server/odds/prizes.h"

namespace odds {
namespace {

class Windmills : public Mechanic {
 public:
  explicit Windmills(const Figures& f) : Mechanic(f), bonus_(f.symbol("symbol")) {
    for (const Figures& wheel : f.objects("wheels")) wheels_.emplace_back(wheel);
    if (wheels_.size() != kLastReel - kFirstReel + 1) f.fail("wheels", "needs one for each bonus reel");
  }

  void shape(Turn& t) const override {
    if (fullReels(t) != 0) t.turn(t.reelsOf(t.cellsWith({bonus_})), bonus_);
  }

  void landed(Turn& t) const override {
    const unsigned reels = fullReels(t);
    if (reels == 0) return;
    const int number = std::popcount(reels);
    const Prizes& wheel = wheels_[number - 1];
    const Prize& prize = wheel.all[wheel.draw(t)];
    wheel.give(t, prize, t.report(t.cellsWith({bonus_}), number));
    Pay& pay = t.result.pays.back();
    pay.extra["bucks"] = reels;
    pay.extra["multiply"] = prize.lineBets;
  }

 private:
  static constexpr int kFirstReel = 1, kLastReel = 3;

  unsigned fullReels(const Turn& t) const {  // a bit for each
    const Cells bonus = t.cellsWith({bonus_});
    unsigned reels = 0;
    for (int reel = kFirstReel; reel <= kLastReel; ++reel)
      if ((t.reel(reel) & ~bonus) == 0) reels |= 1u << reel;
    return reels;
  }

  Symbol bonus_;
  std::vector<Prizes> wheels_;
};
const Listed<Windmills> kWindmills{"bumperCropWindmills"};

}  // namespace
}  // namespace odds
