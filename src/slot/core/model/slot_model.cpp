#include "slot/core/model/slot_model.h"

#include <algorithm>

#include "slot/core/model/slot_spin_data.h"

namespace {

bool has(const std::vector<int>& list, int id) {
  return std::find(list.begin(), list.end(), id) != list.end();
}

}  // namespace

SlotModel::SlotModel() = default;
SlotModel::~SlotModel() = default;

void SlotModel::clearSlotModel() {
  loaded_ = bonusGameJackpot_ = false;
  slotName_.clear();
  searchPath_.clear();
  reelParent_.clear();
  reelCount_ = rowCount_ = 0;
  reelRows_.clear();
  bigWinRate_ = 10;
  progressiveModel_.clear();
  freeSpinModel_.clear();
  congratulationModel_.clear();
  bigWinModel_.clear();
  jackpotModel_.clear();
  payTableModel_.clear();
  payLineModel_.clear();
  effects_.clear();
  lwfPath_.clear();
  textures_.clear();
  symbols_.clear();
  scatterSymbols_.clear();
  scatterPosition_.clear();
  wildSymbols_.clear();
  bonusSymbols_.clear();
  firstSymbolLast_ = true;
  reelNames_.clear();
  reelArray_.clear();
  freeReelArray_.clear();
  reelAcc_ = 0.2f;
  bottomCache_ = 1;
  topCache_ = 2;
  betMultiplier_ = maxBetMultiplier_ = 1;
  jsonw::Document().Swap(document_);
}

void SlotModel::clear() {
  clearSlotModel();
  clearPayLine();
  clearBetChange();
  clearSpinData();
  http_ = false;
  beforeFreeSpin_ = 0;
  freeGame_ = freeKind_ = freeSpin_ = freeIndex_ = respin_ = 0;
  totWin_ = lastEarn_ = 0;
}

const jsonw::Value* SlotModel::getModelElement(const char* name) const {
  return jsonw::getValue(document_, name);
}

// ---- symbols ----

const std::string& SlotModel::getSymbolName(int id) {
  return symbols_[id];
}

int SlotModel::getSymbolIndex(const std::string& name) const {
  for (const auto& [id, symbol] : symbols_)
    if (symbol == name) return id;
  return -1;
}

bool SlotModel::isScatterSymbol(int id) const {
  return has(scatterSymbols_, id);
}

bool SlotModel::isBonusSymbol(int id) const {
  return has(bonusSymbols_, id);
}

bool SlotModel::isWildSymbol(int id) const {
  return has(wildSymbols_, id);
}

// ---- cells ----

int SlotModel::getRowCount(int reel) const {
  return reel >= 0 && reel < static_cast<int>(reelRows_.size()) ? reelRows_[reel] : rowCount_;
}

int SlotModel::getReelIndex(int cell) const {
  return cell >= 0 && cell < reelCount_ * rowCount_ ? cell % reelCount_ : -1;
}

int SlotModel::getRowIndex(int cell) const {
  return cell >= 0 && cell < reelCount_ * rowCount_ ? cell / reelCount_ : -1;
}

void SlotModel::getPosReelAndRow(int cell, int& reel, int& row) const {
  const bool known = cell >= 0 && reelCount_ > 0;
  reel = known ? cell % reelCount_ : -1;
  row = known ? cell / reelCount_ : -1;
}
