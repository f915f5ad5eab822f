// Reading a machine's model file. Whatever the game divides by or counts with is checked here, once.
#include <algorithm>

#include "base/json_crypto.h"
#include "engine/files.h"
#include "model/stat_manager.h"
#include "slot/core/slot_model.h"

using jsonw::Value;

namespace {

constexpr int kLogCode = 523;
constexpr size_t kMostSymbols = 31;  // their ids are powers of two

void readInt(const Value& object, const char* key, int& out) {
  if (const Value* v = jsonw::getInt(object, key)) out = v->GetInt();
}

// Whole numbers only. False: something else stands there.
bool readInts(const Value& list, std::vector<int>& out) {
  if (!list.IsArray()) return false;
  for (const Value& number : list.GetArray()) {
    if (!number.IsInt()) return false;
    out.push_back(number.GetInt());
  }
  return true;
}

bool readTexts(const Value* list, Names& out) {
  if (!list) return false;
  for (const Value& text : list->GetArray()) {
    if (!text.IsString()) return false;
    out.push_back(text.GetString());
  }
  return true;
}

// One strip for each reel.
bool readStrips(const Value& list, int reels, SlotModel::Strips& out) {
  for (const Value& strip : list.GetArray())
    if (!readInts(strip, out.emplace_back())) return false;
  return static_cast<int>(out.size()) == reels;
}

// False: it is there but bad.
template <class Section>
bool readOptional(const Value& document, const char* name, Section& section) {
  const Value* object = jsonw::getObject(document, name);
  return !object || section.init(*object);
}

}  // namespace

std::string SlotModel::getModelFileName(const std::string& path) {
  return path.empty() ? "" : path + "/model";
}

bool SlotModel::loadSlotModel(const char* path) {
  clearSlotModel();
  if (!path) {
    StatManager::logForStat(kLogCode, "SlotModel::loadSlotModel --> Slot Model path is null");
    return false;
  }
  const std::string name = getModelFileName(path);
  if (name.empty()) {
    StatManager::logForStat(kLogCode, "SlotModel::loadSlotModel --> Model path is empty : %s", path);
    return false;
  }
  if (JsonCrypto::getInstance()->readJsonFile(name, document_) != JsonCrypto::kDone || !document_.IsObject()) {
    StatManager::logForStat(kLogCode, "Json Parsing Error : %s", name.c_str());
    clearSlotModel();
    return false;
  }
  searchPath_ = path;
  loaded_ = checkSlotModel();
  if (!loaded_) clearSlotModel();
  return loaded_;
}

bool SlotModel::checkSlotModel() {
  const Value* name = jsonw::getString(document_, "slotName");
  if (!name || !jsonw::getInt(document_, "kind")) return false;  // which kind it is, the lobby has said
  slotName_ = name->GetString();
  const Value* version = jsonw::getDouble(document_, "version");
  version_ = version ? version->GetFloat() : 1;
  readInt(document_, "reelCount", reelCount_);
  readInt(document_, "rowCount", rowCount_);
  if (reelCount_ < 1 || rowCount_ < 1) return false;
  if (const Value* rate = jsonw::getDouble(document_, "bigWinRate"); rate && rate->GetDouble() >= 0)
    bigWinRate_ = rate->GetDouble();
  if (!initSymbols() || !initReels() || !initSections()) return false;
  initLWFResource();
  const Value* spine = jsonw::getObject(document_, "spine");
  return !spine || effects_.initSpine(spine);
}

// ---- symbols ----

bool SlotModel::initSymbols() {
  const Value* section = jsonw::getObject(document_, "symbol");
  Names sheets;
  if (!section || !readTexts(jsonw::getArray(section, "plist"), sheets)) return false;
  for (const std::string& sheet : sheets) {
    const std::string file = searchPath_ + "/" + sheet;
    const std::string picture = file + (engine::files().exists(file + ".png") ? ".png" : ".webp");
    if (!engine::files().exists(file + ".plist") || !engine::files().exists(picture)) return false;
    textures_.emplace_back(file + ".plist", picture);
  }
  if (!initSymbolList(*section)) return false;
  const Value* scatters = jsonw::getArray(section, "scatter");
  if (!scatters || !readInts(*scatters, scatterSymbols_)) return false;
  if (const Value* reels = jsonw::getArray(section, "scatterPos"))
    for (const Value& reel : reels->GetArray()) {
      if (!reel.IsInt()) continue;
      if (reel.GetInt() < 0 || reel.GetInt() >= reelCount_) return false;
      scatterPosition_.push_back(reel.GetInt());
    }
  const Value* bonus = jsonw::getArray(section, "bonus");
  const Value* wilds = jsonw::getArray(section, "wild");
  if ((bonus && !readInts(*bonus, bonusSymbols_)) || (wilds && !readInts(*wilds, wildSymbols_))) return false;
  if (const Value* last = jsonw::getValue(jsonw::getObject(section, "animation"), "symbol_last"))
    firstSymbolLast_ = last->IsTrue();
  const Value* movies = jsonw::getArray(section, "movie");
  return !movies || effects_.initSymbolMovie(movies);
}

// Ids are 1, 2, 4, 8 …; two kinds list their own.
bool SlotModel::initSymbolList(const Value& section) {
  Names names;
  if (!readTexts(jsonw::getArray(section, "list"), names)) return false;
  std::vector<int> ids;
  if (kind_ == 1 || kind_ == 89) {
    const Value* keys = jsonw::getArray(section, "key");
    if (!keys || !readInts(*keys, ids)) return false;
  } else {
    for (size_t i = 0; i < std::min(names.size(), kMostSymbols); ++i) ids.push_back(1 << i);
  }
  if (ids.size() < names.size()) return false;
  for (size_t i = 0; i < names.size(); ++i)
    if (!names[i].empty()) symbols_[ids[i]] = names[i];  // an empty name only uses up its id
  return true;
}

// ---- reels ----

bool SlotModel::initReels() {
  const Value* section = jsonw::getObject(document_, "reel");
  if (!section || !readTexts(jsonw::getArray(section, "ui"), reelNames_)) return false;
  if (static_cast<int>(reelNames_.size()) != reelCount_) return false;
  reelParent_ = jsonw::GetString(section, "parent");
  const Value* acc = jsonw::getDouble(section, "accelerator");
  if (acc && acc->GetDouble() > 0) reelAcc_ = acc->GetFloat();  // reels must move
  reelType_ = 0;
  readInt(*section, "type", reelType_);
  const Value* strips = jsonw::getArray(section, "reelArray");
  if (!strips || !readStrips(*strips, reelCount_, reelArray_)) return false;
  for (const std::vector<int>& strip : reelArray_)
    if (strip.empty()) return false;
  const Value* free = jsonw::getArray(section, "freeArray");
  return !free || readStrips(*free, reelCount_, freeReelArray_);
}

// ---- the rest of the screen ----

bool SlotModel::initSections() {
  const Value* freeSpin = jsonw::getObject(document_, "freespin");
  const Value* congratulation = jsonw::getObject(document_, "congratulation");
  if (!freeSpin || !congratulation) return false;
  if (!readOptional(document_, "progressive", progressiveModel_)) return false;
  if (!freeSpinModel_.init(*freeSpin) || !congratulationModel_.init(*congratulation)) return false;
  if (!readOptional(document_, "bigwin", bigWinModel_) || !readOptional(document_, "jackpot", jackpotModel_))
    return false;
  readOptional(document_, "paytable", payTableModel_);  // a machine plays without them
  readOptional(document_, "payLine", payLineModel_);
  return true;
}

void SlotModel::initLWFResource() {
  const Value* section = jsonw::getObject(document_, "lwf_effect");
  const Value* sheets = jsonw::getArray(section, "plist");
  if (!sheets) return;
  for (const Value& sheet : sheets->GetArray()) {
    if (!sheet.IsString()) return;
    const std::string file = searchPath_ + "/" + sheet.GetString();
    if (!engine::files().exists(file + ".plist") || !engine::files().exists(file + ".png")) return;
    lwfPath_.push_back(sheet.GetString());
  }
  if (const Value* movies = jsonw::getArray(section, "movie")) effects_.initEffectMovie(movies);
}
