#pragma once

// The board above the reels in free spins: a collector with four lights for each golden animal. The lights that are on
// are its only count.
#include "slot/core/machine/slot_machine.h"

class Bulletin {
 public:
  bool init(SlotMachine& machine, engine::Node* parent);  // false: a node or picture is missing
  void setVisible(bool on) { engine::setVisible(root_, on); }
  void reset();

  void playAnimalCollector(int goldenId, Done next);  // a full collector calls `next` at once
  int getLatestTurnOnLight(int collector) const;      // -1: none is on

  int getFixedCollector() const { return fixedCollector_; }  // the last that has filled in this spin; -1: none
  void resetFixedCollector() { fixedCollector_ = -1; }
  static int getGoldenSymbol(int collector);  // -1: there is no such collector

 private:
  static constexpr int kCollectors = 4, kLights = 4;

  engine::Node* getCollector(int collector) const;
  bool initCollector(int collector);
  void setDisplayCollectorBlinker(int collector, int light, bool on);
  void setBlinker(int collector, Done next);
  void changeToFixingdGold(int collector, Done next);

  SlotMachine* machine_ = nullptr;
  engine::Node* root_ = nullptr;
  int fixedCollector_ = -1;
};
