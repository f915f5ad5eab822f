#pragma once

// Makes the long-lived services in the order in which they lean on each other, and lets them go again. Also the place
// that carries news between floors that do not know each other.
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/event.h"

class GameManager {
 public:
  static constexpr char kLongTimeBackground[] = "EVT::LongTimeBackgroundEvent";

  static GameManager* getInstance();  // null: a service could not be made; the next call tries again
  static void destroyInstance();
  ~GameManager();

  static bool isEngineThread();
  static void setForeground(bool on);
  static bool isForground() { return foreground_; }

  // Kinds of machines whose spins are logged, as the server lists them: "3,7".
  void setSlotLog(const std::string& kinds);
  bool isSlotLogEnabled(int kind) const;

 private:
  bool init();
  void connectFloors();

  static bool foreground_;
  static int64_t changed_;  // seconds; 0: not in the background
  std::vector<int> slotLog_;
  engine::Listeners listeners_;
};
