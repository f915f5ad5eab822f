#pragma once

// The movie machine: ring reels whose symbols play movies, popups with a movie in their child "lwf", and movies that a
// theme starts and stops by name.
#include <map>
#include <string>

#include "slot/animated/ring_machine.h"

class LWFWrapper;

class LWFSlotMachine : public RingMachine {
 public:
  explicit LWFSlotMachine(MachineSpec record = {});

 protected:
  virtual bool isWinCoinOverTotalBet() const { return true; }  // the summary's face is 2 then, else 1; nothing won: 0

  // One movie of a name plays at a time. It goes by itself when the model gives it a delay.
  void runMovie(const std::string& name, const std::string& key, engine::Node* parent);
  void stopMovie(const std::string& name);
  LWFWrapper* getMovie(const std::string& name) const;

  bool initBase() override;
  int popupFace(Popup popup) const override;
  void popupEnters(Popup popup, const PopupSpec& shown, engine::Node& layer) override;

 private:
  std::map<std::string, engine::Weak<engine::Node>> movieMap_;
};
