#pragma once

// The great pumpkin on the carriage's roof: it shows the server's gauge as one of eight levels, takes in the pumpkins
// that land on the reels, and shoots pumpkins back in a feature.
#include <cstdint>
#include <map>
#include <vector>

#include "slot/core/features/step_chain.h"

class PumpkinGauge {
 public:
  explicit PumpkinGauge(SlotMachine& machine) : machine_(machine) {}

  static int getGaugeLevel(long long value);
  int shownLevel() const { return gaugeShowLevel_; }

  void initGauge();
  void setValue(long long value);  // shown by `setGaugeLevel`, or when this spin's last pumpkin hits
  void setGaugeLevel() { showLevel(gaugeLevel_); }
  void idleGaugeAction();
  void maxGaugeAction(bool animate);
  void donwGaugeAction();

  void beginSpin(int pumpkins);  // so many will be collected
  void collect(int cell);
  void afterHit(Done done);  // of this spin's last pumpkin; at once when none is to come
  void shoot(int cell, float delay, Done landed);

 private:
  struct Pumpkins {
    int flying = 0, level = 0;  // yet to arrive; what the gauge shows after them
  };
  void play(const std::string& first, const std::string& then);
  void showLevel(int level);
  void settle(int level);
  engine::Node* createPumpkinShoot(engine::Vec2 at);
  engine::Vec2 placeOf(int cell) const;
  void arrive(int64_t spin);
  void displayPumpkinHit(int64_t spin);

  SlotMachine& machine_;
  engine::Vec2 gaugeOrgPos_{};
  int gaugeLevel_ = 0, gaugeShowLevel_ = 0;
  int64_t spinIndex_ = 0;
  std::map<int64_t, Pumpkins> scatterInfo_;  // by spin, until its hit is over
  Done waiting_;
};
