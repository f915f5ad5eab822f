#include "slot/core/model/slot_spin_data.h"

#include <algorithm>
#include <cmath>

#include "slot/core/model/slot_model.h"

namespace {

int at(const std::vector<int>& counts, int reel) {
  return reel >= 0 && reel < static_cast<int>(counts.size()) ? counts[reel] : 0;
}

int member(const jsonw::Document& answer, const char* name) {
  const jsonw::Value* v = jsonw::getInt(answer, name);
  return v ? v->GetInt() : 0;
}

}  // namespace

void SlotSpinData::setState(int state) {
  if (state == state_) return;
  prevState_ = state_;
  state_ = state;
}

void SlotSpinData::clear() {
  if (!lastDisplay_) return;
  bonusGames_.clear();
  bonusGame_ = false;
}

// ---- symbols ----

std::vector<int> SlotSpinData::getReelSymbols(int reel) const {
  return reel >= 0 && reel < static_cast<int>(symbols_.size()) ? symbols_[reel] : std::vector<int>();
}

int SlotSpinData::getSymbol(int reel, int row) const {
  if (reel < 0 || reel >= static_cast<int>(symbols_.size())) return -1;
  return row >= 0 && row < static_cast<int>(symbols_[reel].size()) ? symbols_[reel][row] : -1;
}

void SlotSpinData::setSymbol(int reel, int row, int id) {
  if (reel < 0 || reel >= static_cast<int>(symbols_.size())) return;
  if (row >= 0 && row < static_cast<int>(symbols_[reel].size())) symbols_[reel][row] = id;
}

int SlotSpinData::symbolAt(int cell) const {
  const SlotModel& model = *SlotModel::getInstance();
  return getSymbol(model.getReelIndex(cell), model.getRowIndex(cell));
}

void SlotSpinData::setSymbolAt(int cell, int id) {
  const SlotModel& model = *SlotModel::getInstance();
  setSymbol(model.getReelIndex(cell), model.getRowIndex(cell), id);
}

std::vector<int> SlotSpinData::cellsWith(int id) const {
  const SlotModel& model = *SlotModel::getInstance();
  std::vector<int> cells;
  for (int cell = 0; cell < model.getReelCount() * model.getRowCount(); ++cell)
    if (symbolAt(cell) == id) cells.push_back(cell);
  return cells;
}

int SlotSpinData::scatters(int reel) const {
  return at(scatters_, reel);
}

int SlotSpinData::wilds(int reel) const {
  return at(wilds_, reel);
}

// ---- pays ----

const PayData* SlotSpinData::getPayData(int line) const {
  return getPayDataFromIndex(getPayDataIndex(line));
}

int SlotSpinData::getPayDataIndex(int line) const {
  for (int i = 0; i < getPayCount(); ++i)
    if (pays_[i]->getLine() == line) return i;
  return -1;
}

const PayData* SlotSpinData::getPayDataFromIndex(int index) const {
  return index >= 0 && index < getPayCount() ? pays_[index] : nullptr;
}

uint64_t SlotSpinData::getTotalCoinExceptLine(int line) const {
  uint64_t sum = 0;
  for (const PayData* pay : pays_)
    if (pay->getLine() != line) sum += pay->getPay();
  return sum;
}

void SlotSpinData::copySpinPay(const SlotSpinData& other) {
  kept_ = other.kept_;
  pays_ = other.pays_;
}

void SlotSpinData::sortPayData() {
  std::stable_sort(kept_.begin(), kept_.end(), [](const auto& a, const auto& b) { return a->getPay() > b->getPay(); });
  pays_.clear();
  for (const engine::RefPtr<PayData>& pay : kept_) pays_.push_back(pay.get());
}

void SlotSpinData::addTotalWinCoin(uint64_t coins) {
  totalWin_ += coins;
  SlotModel& model = *SlotModel::getInstance();
  const double needed = std::max(0.0, static_cast<double>(model.getTotalBet()) * model.getBigWinRate());
  bigWin_ = bigWin_ || static_cast<double>(totalWin_) >= std::floor(needed);
}

// ---- free spins ----

bool SlotSpinData::isFreeSpinMaster() const {
  return master_ || (freeSpin_ > 0 && freeIndex_ == 0);
}

bool SlotSpinData::isFreeSpin() const {
  return freeIndex_ != 0;
}

int SlotSpinData::getExtraFreeSpin() const {
  const int before = SlotModel::getInstance()->getBeforeFreeSpin();
  return freeIndex_ == 0 || before == 0 ? 0 : std::max(0, freeSpin_ - before);
}

// ---- members for features ----

int SlotSpinData::getJackpot() const {
  return member(answer_, "jackpot");
}

int SlotSpinData::getNumWheel() const {
  return member(answer_, "numwheel");
}

int SlotSpinData::getMulWheel() const {
  return member(answer_, "mulwheel");
}

int SlotSpinData::getFiveKind() const {
  return member(answer_, "fivekind");
}

int SlotSpinData::getBonusSpin() const {
  return member(answer_, "bonus_spin");
}

NumberList SlotSpinData::numbers(const char* name) const {
  return {getData(name), SlotModel::getInstance()->getReelCount()};
}

const jsonw::Value* SlotSpinData::getData(const char* name) const {
  return jsonw::getArray(answer_, name);
}
