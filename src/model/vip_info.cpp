#include "model/vip_info.h"

#include "model/saved_data.h"

namespace {

constexpr char kSaved[] = "vipInfo", kShipped[] = "data/vip";
std::unique_ptr<VIPInfo> table;

}  // namespace

VIPInfo* VIPInfo::getInstance() {
  if (!table) {
    auto made = std::make_unique<VIPInfo>();
    if (made->loadVIPInfo()) table = std::move(made);
  }
  return table.get();
}

void VIPInfo::destoryInstance() {
  table.reset();
}

bool VIPInfo::loadVIPInfo() {
  jsonw::Document doc;
  const auto source = saved_data::readArray(kSaved, kShipped, doc);
  if (source == saved_data::Source::None) return false;
  clear();
  for (const jsonw::Value& element : doc.GetArray()) {
    const auto def = VIPDef::create(element, source == saved_data::Source::Saved);
    if (!def) continue;
    list_.push_back(*def);
    byClass_[def->getClass()] = &list_.back();
  }
  return true;
}

bool VIPInfo::saveVIPInfo(jsonw::From array) {
  return saved_data::writeArray(array, kSaved);
}

void VIPInfo::clear() {
  byClass_.clear();
  list_.clear();
}

const VIPDef* VIPInfo::getVipDefinition(int classCode) const {
  const auto found = byClass_.find(classCode);
  return found != byClass_.end() ? found->second : nullptr;
}
