#pragma once

// A beach hut between surfboards. A reel full of wilds becomes one standing board. In a chance spin a wave rolls over
// the reels, and those with boards or parasols stop first. Free spins are played between two boards.
#include "machines/sunnyCove/wild_stands.h"

class HitTheBeach : public SlotMachine {
 public:
  HitTheBeach();

  void forceEndSpin() override;
  void displayInitFreeSpinLayer() override;
  WinSounds getWinSounds() const override;

 protected:
  bool initTheme() override;

  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  bool getSlotSpinArray(const SlotSpinData& spin, int reel, int size, std::vector<int>& strip) const override;
  int getDrawSymbol(int id, int reel, int row) const override;
  void nextSpin() override;
  void playReelStopSound(int reel) override;
  void displayReelStopAnimation(int reel, int stopped) override;
  void onPayShown(const PayData& pay, bool firstPass) override;
  void stopAnimation() override;

  void displayFreeSpinNoticeLayer() override;
  void closeFreeSpinNotiLayer(std::string option) override;
  void endFreeSpin() override;
  void finishSlotSpin() override;

  void beforeCount(SlotSpinData& spin, StepChain& chain) override;
  void afterCloseLayout(int kind) override;

 private:
  enum class Chance { None, Pending, Shown };

  void planScatters(const SlotSpinData& spin, SpinPlan& plan) const;
  void planChance(const SlotSpinData& spin, SpinPlan& plan) const;
  void displayChanceAni();
  void setReelSpeed(float symbolsPerFrame);
  void announceSeries();
  void displayDontWorryLayer();
  void playMusic(bool free);

  HitTheBeachWildStands stands_{*this};
  Chance chance_ = Chance::None;
};
