#pragma once

// The machine that the player is in: what its model file says, and the live state of the visit: bets, lines, jackpot
// figures, and the spin results that wait to be shown.
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "base/json.h"
#include "base/singleton.h"
#include "engine/core/ref.h"
#include "slot/core/model/effect_defs.h"
#include "slot/core/model/slot_sections.h"

class SlotSpinData;

class SlotModel : public Singleton<SlotModel> {
 public:
  using Strips = std::vector<std::vector<int>>;  // by reel: symbol ids
  using Result = engine::RefPtr<SlotSpinData>;
  SlotModel();
  ~SlotModel();

  // ---- loading ----
  static std::string getModelFileName(const std::string& path);  // "" for an empty path
  bool loadSlotModel(const char* path);                          // the machine's folder; setKind comes before
  bool isValidSlotModel() const { return loaded_ && kind_ >= 0; }
  void clearSlotModel();  // forgets the machine
  void clear();           // ends the visit
  int getKind() const { return kind_; }
  void setKind(int kind) { kind_ = kind; }
  bool isHttp() const { return http_; }  // served over HTTP
  void setHttp(bool on) { http_ = on; }

  // ---- the machine ----
  const std::string& getSearchPath() const { return searchPath_; }
  const std::string& getSlotName() const { return slotName_; }
  float getVersion() const { return version_; }
  int getReelCount() const { return reelCount_; }
  int getRowCount() const { return rowCount_; }  // of the tallest reel
  int getRowCount(int reel) const;
  int getSymbolBottomCacheCount() const { return bottomCache_; }  // symbols kept below the window
  void setSymbolBottomCacheCount(int n) { bottomCache_ = n; }
  double getBigWinRate() const { return bigWinRate_; }
  bool getFirstSymbolLastAppend() const { return firstSymbolLast_; }
  float getReelAcc() const { return reelAcc_; }                   // symbols a frame
  int getReelType() const { return reelType_; }                   // 1: the reels start one after the other
  bool getBonusGameJackpot() const { return bonusGameJackpot_; }  // a jackpot shows the big-win popup
  void setBonusGameJackpot(bool on) { bonusGameJackpot_ = on; }
  const std::string& getReelParent() const { return reelParent_; }
  const Names& getReelNames() const { return reelNames_; }
  const Strips& getReelArray() const { return reelArray_; }
  const Strips& getFreeReelArray() const { return freeReelArray_; }  // may be empty
  const Names& getLWFPath() const { return lwfPath_; }

  const SlotProgressive& getProgressiveModel() const { return progressiveModel_; }
  const SlotFreeSpin& getFreeSpinModel() const { return freeSpinModel_; }
  const SlotCongratulation& getCongratulationModel() const { return congratulationModel_; }
  const SlotBigWin& getBigWinModel() const { return bigWinModel_; }
  const SlotJackpot& getJackpotModel() const { return jackpotModel_; }
  const SlotPayTable& getPayTableModel() const { return payTableModel_; }
  const SlotPayLine& getPayLineModel() const { return payLineModel_; }
  SlotGreatWinOffer& getGreatWinOffer() { return greatWinOffer_; }
  const EffectDefs& effects() const { return effects_; }
  bool getFreeSpinLastView() const { return freeSpinModel_.getLastView(); }
  bool isDisplayPayLine() const { return !payLineModel_.getLayer().empty(); }

  // ---- symbols and cells: cell = row × reels + reel ----
  const std::vector<SymbolTexture>& getSymbolTexture() const { return textures_; }
  const std::map<int, std::string>& getSymbols() const { return symbols_; }
  const std::string& getSymbolName(int id);  // an unknown id is entered with an empty name
  void setSymbolName(int id, const std::string& name) { symbols_[id] = name; }
  const std::vector<int>& getScatterSymbols() const { return scatterSymbols_; }
  const std::vector<int>& getScatterPosition() const { return scatterPosition_; }  // reels
  const std::vector<int>& getBonusSymbols() const { return bonusSymbols_; }
  bool isScatterSymbol(int id) const;
  bool isBonusSymbol(int id) const;
  bool isWildSymbol(int id) const;
  int getReelIndex(int cell) const;  // -1 outside the window
  int getRowIndex(int cell) const;

  // ---- bets and lines ----
  bool setJsonPayLine(const jsonw::Value* answer);
  bool setJsonBetChange(const jsonw::Value* answer);
  bool setHttpSlotEnterJson(const jsonw::Value& answer);
  bool setHttpBetChange(const jsonw::Value* answer);
  const jsonw::Document& getHttpSlotEnterJson() const { return enterAnswer_; }
  const Strips& getLineData() const { return lineData_; }  // by line: its cells
  int getPayLines() const { return payLines_; }
  void setPayLines(int n) { payLines_ = n; }
  int getCurrentPayLines() const { return currentPayLines_; }
  void setCurrentPayLines(int n) { currentPayLines_ = n; }
  int getBetMultiplier() const { return betMultiplier_; }
  void setBetMultiplier(int n) { betMultiplier_ = n; }
  void setMaxBetMultiplier(int n) { maxBetMultiplier_ = n; }
  int getCurrentLineBet();  // 0: no bets at all
  int64_t getTotalBet();
  int getBetChanIndex() const { return betChanIndex_; }
  void initBetIndex();  // the highest bet below a seventieth of the player's coins
  void setEventBetIndex(long long minBet);
  bool increaseLineBetIndex();
  bool decreaseLineBetIndex();
  bool isMaxBet() const;
  bool isMinBet() const;
  void findHttpBet(int chan, int bet);                 // becomes the present one
  bool getHttpBetChange(int up, int* chan, int* bet);  // the neighbouring bet; the position stays
  void clearPayLine();
  const std::vector<uint64_t>& getProgressive() const { return progressive_; }
  void setProgressive(std::vector<uint64_t> values) { progressive_ = std::move(values); }
  void clearBetChange() { progressive_.clear(); }

  // ---- spin results ----
  SlotSpinData* setJsonSpinData(const jsonw::Value* answer);  // makes and queues one; null: unusable
  SlotSpinData* setHttpJsonSpinData(const jsonw::Value* answer);
  SlotSpinData* getNextSpinData();  // becomes the current one; null while one is on show, or none waits
  SlotSpinData* getCurrentSpinData() const { return current_.get(); }
  bool hasMoreSpinData() const;
  void stopSpin();  // the current one has been shown; may queue the closing display of a series
  bool isLastFreeSpin() const;
  SlotSpinData* getFreeSpinMaster() const { return master_.get(); }  // the spin that won the running series
  void clearFreeSpinMaster();
  bool inSeries() const;  // the current one belongs to a series, perhaps as a respin between two free spins
  void clearSpinData();
  int getBeforeFreeSpin() const { return beforeFreeSpin_; }  // spins of the series as the last result told them
  int getFreeGame() const { return freeGame_; }
  int getFreeKind() const { return freeKind_; }
  int getFreeSpin() const { return freeSpin_; }
  int getFreeIndex() const { return freeIndex_; }
  int getRespin() const { return respin_; }
  int getGauge() const { return gauge_; }
  uint64_t getTotWin() const { return totWin_; }

  // ---- kept for others: the game itself calls none of these ----
  int getSymbolIndex(const std::string& name) const;           // -1: unknown
  void getPosReelAndRow(int cell, int& reel, int& row) const;  // -1, -1 for a negative cell
  int getSymbolTopCacheCount() const { return topCache_; }
  void setSymbolTopCacheCount(int n) { topCache_ = n; }
  void setFirstSymbolLastAppend(bool on) { firstSymbolLast_ = on; }
  void setReelAcc(float acc) { reelAcc_ = acc; }
  void setReelType(int type) { reelType_ = type; }
  const jsonw::Document& getJsonSlotModel() const { return document_; }
  const jsonw::Value* getJsonProgressiveModel() const { return jsonw::getObject(document_, "progressive"); }
  const jsonw::Value* getJsonFreeSpinModel() const { return jsonw::getObject(document_, "freespin"); }
  const jsonw::Value* getJsonCongratulationModel() const { return jsonw::getObject(document_, "congratulation"); }
  const jsonw::Value* getJsonBigWinModel() const { return jsonw::getObject(document_, "bigwin"); }
  const jsonw::Value* getJsonJackpotModel() const { return jsonw::getObject(document_, "jackpot"); }
  const jsonw::Value* getJsonPayTableModel() const { return jsonw::getObject(document_, "paytable"); }
  const jsonw::Value* getJsonPayLineModel() const { return jsonw::getObject(document_, "payLine"); }
  const jsonw::Value* getModelElement(const char* name) const;  // null when absent
  int getSymbolCount() const { return static_cast<int>(symbols_.size()); }
  const jsonw::Document& getJsonPayLine() const { return payLineAnswer_; }
  const std::vector<int>& getLineBet() const { return lineBet_; }
  int getMaxBetMultiplier() const { return maxBetMultiplier_; }
  SlotSpinData* getLastSpinData() const { return master_.get(); }
  const Strips* getSpinSymbols() const;  // on the reels now; null: nothing yet
  uint64_t getLastEarn() const { return lastEarn_; }

 private:
  bool checkSlotModel();
  bool initSymbols();
  bool initSymbolSheets(const jsonw::Value& section);
  bool initSymbolList(const jsonw::Value& section);
  bool initReels();
  bool initSections();
  void initLWFResource();
  void readFreeGame(const jsonw::Value& answer);
  void initHttpBetIndex(uint64_t limit);
  void initSockBetIndex(uint64_t limit);
  bool affordable(int bet, uint64_t limit) const;  // as the first bet
  bool moveToBlock(int block);
  SlotSpinData* queue(const jsonw::Value* answer, bool http);

  std::string searchPath_, slotName_, reelParent_;
  int kind_ = -1, reelCount_ = 0, rowCount_ = 0, bottomCache_ = 1, topCache_ = 2, reelType_ = 0;
  float version_ = 1, reelAcc_ = 0.1f;
  double bigWinRate_ = 10;
  bool firstSymbolLast_ = true, bonusGameJackpot_ = false, loaded_ = false, http_ = false;
  jsonw::Document document_;
  std::map<int, std::string> symbols_;
  std::vector<SymbolTexture> textures_;
  std::vector<int> scatterSymbols_, scatterPosition_, bonusSymbols_, wildSymbols_;
  std::vector<int> reelRows_;  // empty: all alike
  Names reelNames_, lwfPath_;
  Strips reelArray_, freeReelArray_;
  SlotProgressive progressiveModel_;
  SlotFreeSpin freeSpinModel_;
  SlotCongratulation congratulationModel_;
  SlotBigWin bigWinModel_;
  SlotJackpot jackpotModel_;
  SlotPayTable payTableModel_;
  SlotPayLine payLineModel_;
  SlotGreatWinOffer greatWinOffer_;
  EffectDefs effects_{searchPath_};

  jsonw::Document payLineAnswer_, enterAnswer_;
  Strips lineData_, betChans_;
  std::vector<int> lineBet_;
  std::vector<uint64_t> progressive_;
  int payLines_ = 0, currentPayLines_ = 0, betMultiplier_ = 1, maxBetMultiplier_ = 1;
  int lineBetIndex_ = 0, betChanIndex_ = 0;

  Result master_, current_;
  std::deque<Result> spinQueue_;
  int beforeFreeSpin_ = 0, freeGame_ = 0, freeKind_ = 0, freeSpin_ = 0, freeIndex_ = 0, respin_ = 0, gauge_ = 0;
  uint64_t lastEarn_ = 0, totWin_ = 0;
};

inline SlotModel& model() {
  return *SlotModel::getInstance();
}
