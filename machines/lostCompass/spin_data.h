#pragma once

// A result with its feature record: "freewheel" holds 42 cells, a code and its value.
#include "slot/core/model/slot_spin_data.h"

class DrJonesSpinData : public SlotSpinData {
 public:
  static constexpr int kCells = 42, kHigh4 = 1024, kWild = 2048;

  bool init(const jsonw::Value& answer) override;
  // The answers count respins as a series of two, which is none to the player.
  bool isFreeSpinMaster() const override { return !isRespin() && SlotSpinData::isFreeSpinMaster(); }
  bool isFreeSpin() const override { return getFreeIndex() != 0 && getFreeSpin() > getRespinCount(); }
  int getExtraFreeSpin() const override { return isRespin() ? 0 : SlotSpinData::getExtraFreeSpin(); }

  static int getRespinCount() { return 2; }
  int getRespinIndex() const { return respinIndex_; }  // respins still to come
  bool isRespin() const { return respinSeries_; }      // also the spin that wins them
  bool isRespinMaster() const { return isRespin() && respinIndex_ == getRespinCount(); }
  bool isLaterRespin() const { return isRespin() && !isRespinMaster(); }
  bool isLastRespin() const { return isRespin() && respinIndex_ == 0; }
  bool isRespinAllHigh4() const { return isLaterRespin() && respinAllHigh4_; }
  void setRespinAllHigh4(bool all) { respinAllHigh4_ = all; }

  int getWheelFreeSpinCount() const { return wheelFreeSpinCount_; }
  uint64_t getBonusPay() const { return bonusPay_; }  // part of the balance, but of no pay
  void setBonusGameEnded() { bonusGameEnded_ = true; }
  bool isPrizePending() const { return isBonusGame() && !bonusGameEnded_; }

  // ---- kept for others: the game itself calls none of these ----
  bool isCompass() const { return compass_; }
  bool isBonusGameEnded() const { return bonusGameEnded_; }

 private:
  uint64_t bonusPay_ = 0;
  int wheelFreeSpinCount_ = 0, respinIndex_ = 0;
  bool respinSeries_ = false, respinAllHigh4_ = false, compass_ = false, bonusGameEnded_ = false;
};
