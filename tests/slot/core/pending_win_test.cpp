// What the counter in a room shows, and what a player who leaves has missed, while answers come and are shown.
#include "slot/core/room/pending_win.h"

#include <gtest/gtest.h>

#include <optional>
#include <utility>
#include <vector>

namespace {

enum Event {
  kAnswer,   // with this balance
  kLevel,    // the same, and 100 of it are a new level's
  kBet,      // the machine begins to show the spin
  kCount,    // the machine counts to this balance
  kRelease,  // the level's popup shows its award
  kGift,     // something beside the spin brings this balance, to be seen at once
  kPrize,    // an answer pays so much, and its popup holds it back
  kCollect,  // that popup shows it
  kClose,    // all results have been shown
  kLeave
};

struct Moment {
  Event event;
  int64_t coins;
  uint64_t counter, won;  // after it
};

// All begin with 1000 coins; a bet is 30.
TEST(PendingWin, TheCounterLearnsOfAWinWhenItIsShown) {
  const struct {
    const char* name;
    std::vector<Moment> moments;
  } cases[] = {
      {"a win", {{kAnswer, 1020, 1000, 20}, {kBet, 30, 970, 50}, {kCount, 1020, 1020, 50}, {kClose, 0, 1020, 0}}},
      {"a win that is never counted", {{kAnswer, 1020, 1000, 20}, {kBet, 30, 970, 50}, {kClose, 0, 1020, 0}}},
      {"a won series is cut off",
       {{kAnswer, 970, 1000, 0},
        {kBet, 30, 970, 0},
        {kAnswer, 1070, 970, 100},
        {kAnswer, 1270, 970, 300},
        {kLeave, 0, 1270, 300}}},
      {"an answer comes late, while the one before is counted",
       {{kAnswer, 1020, 1000, 20},
        {kBet, 30, 970, 50},
        {kAnswer, 1120, 970, 150},
        {kCount, 1020, 1020, 150},
        {kCount, 1120, 1120, 150},
        {kClose, 0, 1120, 0}}},
      {"a popup's prize is neither the spin's nor shown by its count",
       {{kPrize, 500, 1000, 0},
        {kAnswer, 1520, 1000, 20},
        {kBet, 30, 970, 50},
        {kCount, 1520, 1020, 50},
        {kClose, 0, 1020, 0},
        {kCollect, 0, 1520, 0}}},
      {"coins that come beside the spin stay",
       {{kAnswer, 1020, 1000, 20}, {kBet, 30, 970, 50}, {kGift, 1220, 1170, 50}, {kCount, 1020, 1220, 50}}},
      {"a level's award is shown by its own popup, the next spin has been answered",
       {{kLevel, 1120, 1000, 20},
        {kBet, 30, 970, 50},
        {kCount, 1020, 1020, 50},
        {kAnswer, 1090, 1020, 20},
        {kRelease, 100, 1120, 20},
        {kBet, 30, 1090, 50}}},
      {"a level's award is a prize, and no win of a lost spin",
       {{kLevel, 1070, 1000, 0}, {kBet, 30, 970, 0}, {kLeave, 0, 1070, 0}}},
      {"without an answer nothing is pending", {{kBet, 30, 1000, 0}, {kRelease, 100, 1000, 0}}},
  };
  for (const auto& c : cases) {
    Balance coins;
    coins.tell(1000);
    coins.see();
    std::optional<PendingWin> pending(coins);
    Balance::Held prize;
    uint64_t won = 0;
    for (const Moment& m : c.moments) {
      const auto amount = static_cast<uint64_t>(m.coins);
      const bool answer = m.event == kAnswer || m.event == kLevel;
      if (answer || m.event == kGift) coins.tell(amount);
      if (answer) pending->answered(m.coins, m.event == kLevel ? 100 : 0);
      if (m.event == kBet) pending->takeBet(amount);
      if (m.event == kCount) {
        EXPECT_EQ(pending->countTo(amount), m.counter) << c.name;
      }
      if (m.event == kRelease) pending->release(m.coins, true);
      if (m.event == kPrize) {
        coins.tell(coins.now() + amount);
        coins.win(prize, amount);
      }
      if (m.event == kCollect) Balance::release(prize);
      if (m.event == kClose) pending->close();
      if (pending) won = pending->won();
      if (m.event == kLeave) pending.reset();
      EXPECT_EQ(coins.now(), m.counter) << c.name << ", moment " << &m - c.moments.data();
      EXPECT_EQ(won, m.won) << c.name << ", moment " << &m - c.moments.data();
      if (!answer) coins.see();
    }
  }
}

TEST(PendingWin, EnteringPaysWhatAnEarlierVisitWasOwed) {
  for (const auto& [total, settled] : {std::pair<uint64_t, uint64_t>{1300, 300}, {1000, 0}, {900, 0}}) {
    Balance coins;
    coins.tell(1000);
    coins.see();
    coins.tell(total);
    PendingWin pending(coins);
    pending.enter();
    coins.see();
    EXPECT_EQ(pending.settled(), settled) << total;
  }
}

}  // namespace
