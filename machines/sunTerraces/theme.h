#pragma once

// Three reels and one line in a stepped pyramid. The player bets once, twice or four times the line bet; with the
// last, every win also turns a fourth reel of multipliers in the sun disc.
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_spin_data.h"

class VodAveri : public SlotMachine {
 public:
  // There are no free spins here; a wrong answer that spoke of some would leave the room waiting for them.
  class SpinData : public SlotSpinData {
   public:
    bool init(const jsonw::Value& answer) override;
  };

  VodAveri();
  bool updateProgressive() override;
  bool lowerOwnBet(uint64_t coins) override;

  // What passes on the bonus reel, from its place `start` or the next one: a blank first just when `first` is one.
  static std::vector<int> getBonusBetSlotSpinArray(int start, int first);

 protected:
  bool initTheme() override;
  void onSpinStart(SlotSpinData& spin) override;
  void playReelStopSound(int reel) override;
  void displayPayLine() override;
  bool showPayLine(int pay, bool show) override;
  engine::ActionPtr getSymbolAction(int id, int reel, When when) override;
  void stopAnimation() override;
  void runWinCoinAction(float seconds) override;
  void afterCount(SlotSpinData&, StepChain&) override { stopWinAction(); }

 private:
  bool initBonusLayer();
  bool initWinLayer() const;
  void onTouchBonusBet();
  void onTouchBonusBetChange(int multiplier);
  void showBet();
  void checkPayLine() { SlotMachine::displayPayLine(); }
  bool celebratesBonus() const;
  void displayWinAction();
  void stopWinAction();
  void rewind(std::string_view node, const char* file);

  BatchReel* betReel_ = nullptr;  // child of "bonusreel"
};
