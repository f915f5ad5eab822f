#include "slot/core/model/pay_data.h"

#include <algorithm>

#include "slot/core/model/slot_model.h"

namespace {

constexpr int kMaskCells = 64;

void readPay(const jsonw::Value& entry, const char* key, uint64_t& out) {
  if (const jsonw::Value* v = jsonw::getUInt64(entry, key)) out = v->GetUint64();
}

}  // namespace

engine::RefPtr<PayData> PayData::create(const jsonw::Value* entry) {
  return entry ? engine::makeOwned<PayData>(*entry) : nullptr;
}

bool PayData::init(const jsonw::Value& entry) {
  if (!jsonw::copyDocument(entry, entry_)) return false;
  readInt(entry, "line", line_);
  if (const jsonw::Value* v = jsonw::getInt64(entry, "pos")) pos_ = v->GetInt64();
  readPay(entry, "pay", pay_);
  readPay(entry, "oripay", oriPay_);  // the servers write it either way, the second one holds
  readPay(entry, "ori", oriPay_);
  readInt(entry, "multiply", multiply_);
  readInt(entry, "mul", multiply_);
  readInt(entry, "freegame", freeGame_);
  readInt(entry, "bucks", bucks_);
  prog_ = std::max<int64_t>(0, jsonw::GetInt64(entry, "prog"));
  jackpot_ = jsonw::GetInt(entry, "jackpot");
  if (pos_ >= 1) setPayPosition();
  return true;
}

void PayData::setPayPosition() {
  const SlotModel& model = *SlotModel::getInstance();
  const int cells = std::min(model.getRowCount() * model.getReelCount(), kMaskCells);
  for (int cell = 0; cell < cells; ++cell)
    if (static_cast<uint64_t>(pos_) >> cell & 1) cells_.push_back(cell);
}

const jsonw::Value* PayData::getElement(const char* name) const {
  if (!name || !entry_.IsObject()) return nullptr;
  const auto found = entry_.FindMember(name);
  return found == entry_.MemberEnd() ? nullptr : &found->value;
}
