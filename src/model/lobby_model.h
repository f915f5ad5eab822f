#pragma once

// The catalogue of machines and the rankings that the lobby's tabs show. Main thread.
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/json.h"
#include "model/lobby_item.h"

class LobbyModel {
 public:
  using Ranks = std::vector<SlotRank>;

  static LobbyModel* getInstance();  // null: no catalogue could be read; the next call tries again
  static void destoryInstance();

  LobbyItem* getItem(int kind);  // null: unknown
  LobbyItem* getItem(const std::string& path);
  LobbyItem* getNewSlot();
  LobbyItem* getVideoPokerItem() { return &videoPoker_; }
  std::deque<LobbyItem>& getSlotList() { return slots_; }  // in file order
  void clearDownloading();

  void setSlotRank(jsonw::From answer);
  const Ranks& getPopularList() const { return popular_; }
  const Ranks& getClassicList() const { return classic_; }
  const Ranks& getFavoriteList() const { return favorite_; }
  const Ranks& getRecommendList() const { return recommend_; }

  void clearFeaturedList() { featured_.clear(); }
  void addFeaturedSlot(int kind) { featured_.push_back(kind); }
  void generateFeaturedSlotList();  // most played first
  const std::vector<int>& getFeaturedSlotList() const { return featured_; }

 private:
  bool loadLobbyItem();
  void rankPopular(const jsonw::Value& object);
  void markHot();
  Ranks rankByPopular(const jsonw::Value& array) const;

  std::deque<LobbyItem> slots_;
  std::unordered_map<int, LobbyItem*> byKind_;
  std::unordered_map<std::string, LobbyItem*> byPath_;
  LobbyItem videoPoker_;
  Ranks popular_, classic_, favorite_, recommend_;
  std::map<int, uint64_t> popularSpins_;
  std::vector<int> featured_;
};
