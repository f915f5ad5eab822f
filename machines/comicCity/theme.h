#pragma once

// A comic page. A speech bubble above the reels greets each spin and tells its pays; in free spins, wilds burst onto
// the page while the reels still turn. Scatters and jackpot symbols are counted as they land.
#include "slot/core/features/cell_overlay.h"
#include "slot/core/machine/slot_machine.h"

struct RezoDivovazFreespinWildInfo {
  int symbol = 0, cell = 0;
};

class RezoDivovaz : public SlotMachine {
 public:
  RezoDivovaz();
  static std::string convertCoin(uint64_t amount);  // "999", "1.5K", "25M"

  WinSounds getWinSounds() const override;

 protected:
  bool initTheme() override;
  void onSpinStart(SlotSpinData& spin) override;
  void playScatterSound(int reel) override;
  bool isAnimationSymbol(int reel, int id) const override;
  void afterReels(SlotSpinData& spin, StepChain& chain) override;
  void afterCount(SlotSpinData& spin, StepChain& chain) override;
  void onPayShown(const PayData& pay, bool firstPass) override;
  void popupEnters(Popup popup, const PopupSpec& record, engine::Node& layer) override;
  void setFreeSpinBackground(bool free) override;

 private:
  enum class Panel { Normal, PayLine, FreeSpin };
  void showPanel(Panel mode);
  void setNormalInfo(const std::string& text);  // these two also put the panel in their mode
  void setPaylineInfo(const std::string& text);

  bool isExistingFreespinWild();  // fills `wilds_`
  void placeWild(const RezoDivovazFreespinWildInfo& wild);
  void fadeWilds(float after);

  bool scattersMayWin(int reel) const;
  void iconJackpotSound(int reel);
  void playBGM();

  int scatters_ = 0, jackpots_ = 0;  // landed so far, and heard
  std::vector<RezoDivovazFreespinWildInfo> wilds_;
  CellOverlay wildSlots_{*this, "effectFreespinWild", "effect_%d"};
};
