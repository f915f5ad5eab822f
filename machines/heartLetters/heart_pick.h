#pragma once

// The pick game of twenty hearts. The server sends their prizes in the order of the picks, so it does not matter which
// heart the player opens.
#include <map>
#include <string>
#include <vector>

#include "engine/gfx/picture.h"
#include "engine/widgets/widgets.h"
#include "slot/core/machine/slot_machine.h"

class HeartPick {
 public:
  explicit HeartPick(SlotMachine& machine) : machine_(machine) {}

  bool initBonusLayer(int sexMode);           // false: a node or a sheet is missing
  bool takePrizes(const SlotSpinData& spin);  // false: the answer has not one for each heart
  void displayBonusIntro(Done closed);        // and all that follows it
  void hurry();                               // the stop button

 private:
  enum State { Idle, Intro, IntroClosing, Picking, Revealing, Won, Closed };
  struct Heart {
    engine::RefPtr<engine::Widget> layout;  // takes touches as long as it may be picked
    engine::Sprite* sprite = nullptr;
    bool picked = false;
  };
  using Steps = std::vector<engine::ActionPtr>;

  bool initHearts();
  bool initAnimations();
  void closeBonusIntro();
  void startPickBonus();
  void clearBonusLayer();
  std::vector<Heart*> freeHearts();
  void autoBonusPick();
  void pickBouns(Heart& heart);
  Steps createPickAction(engine::Sprite& sprite, long long prize);
  void stopBounsPick();
  void closeBonusLayer();
  engine::ActionPtr cue(const char* sound);
  engine::ActionPtr enter(State state);

  SlotMachine& machine_;
  engine::Node *bonusIntroLayer_ = nullptr, *bonusLayer_ = nullptr, *winLayer_ = nullptr;
  engine::Label *totalWinText_ = nullptr, *winCoinText_ = nullptr;
  std::vector<Heart> hearts_;
  std::map<std::string, engine::RefPtr<engine::SpriteFrame>> numberFrames_;

  State bonusState_ = Idle;
  std::vector<long long> prizes_;
  size_t pickCount_ = 0;
  uint64_t totalMultiplier_ = 0;  // line bets
  Done closed_;
};
