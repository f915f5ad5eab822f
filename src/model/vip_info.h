#pragma once

// The table of VIP classes: shipped with the game until the server has sent its own copy. Main thread.
#include <deque>
#include <memory>
#include <unordered_map>

#include "base/json.h"
#include "model/vip_def.h"

class VIPInfo {
 public:
  static VIPInfo* getInstance();  // null: no table could be read; the next call tries again
  static void destoryInstance();

  bool loadVIPInfo();                          // false: the table stays as it was
  static bool saveVIPInfo(jsonw::From array);  // the server's copy, read by the next load
  void clear();
  const std::deque<VIPDef>& getVipList() const { return list_; }  // in file order
  const VIPDef* getVipDefinition(int classCode) const;            // until the next load

 private:
  std::deque<VIPDef> list_;
  std::unordered_map<int, const VIPDef*> byClass_;
};
