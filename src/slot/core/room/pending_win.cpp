#include "slot/core/room/pending_win.h"

#include <algorithm>

#include "base/numbers.h"

void PendingWin::enter() {
  settled_ = minusFloor0(coins_.now(), coins_.seen());
}

void PendingWin::answered(int64_t balance, uint64_t award) {
  const auto level = static_cast<int64_t>(award);
  won_ += static_cast<int64_t>(coins_.now() - coins_.seen()) - level;  // below 0 where the bet was more
  coins_.holdNew(unshown_);
  answered_ = balance;
  if (level == 0) return;
  if (!award_) award_ = coins_.hold(0, Balance::Prize);
  *award_ += level;
  *unshown_ -= level;
}

bool PendingWin::takeBet(uint64_t bet) {
  if (!unshown_) return false;
  *unshown_ += static_cast<int64_t>(bet);
  won_ += static_cast<int64_t>(bet);
  return true;
}

uint64_t PendingWin::countTo(uint64_t coins) {
  if (!unshown_) return coins;
  *unshown_ = answered_ - static_cast<int64_t>(coins) - (award_ ? *award_ : 0);
  return coins_.now();
}

void PendingWin::release(int64_t coins, bool award) {
  if (const Balance::Held& from = award && award_ ? award_ : unshown_) *from -= coins;
}

void PendingWin::close() {
  unshown_.reset();
  award_.reset();
  won_ = 0;
}

uint64_t PendingWin::won() const {
  return static_cast<uint64_t>(std::max<int64_t>(won_, 0));
}
