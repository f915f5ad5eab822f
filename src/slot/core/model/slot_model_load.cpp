// Reading a machine's model file. Whatever the game divides by or counts with is checked here, once.
#include <algorithm>

#include "base/json_crypto.h"
#include "engine/core/log.h"
#include "engine/io/files.h"
#include "model/stat_manager.h"
#include "slot/core/model/slot_model.h"

using jsonw::Value;

namespace {

// The last id is 1 << 30; one more shift would leave the positive range of an int.
constexpr size_t kMaxSymbols = 31;  // their ids are powers of two
constexpr int kMaxCells = 64;       // a pay has one bit for each

// Tells why it could not be read: line and column, if the text is at fault.
void explainFile(const std::string& file) {
  // Runs only after the real reader has failed. If this more tolerant parser accepts the text, the
  // strict form must be at fault, hence the last message.
  jsonw::Document again;
  const std::optional<std::string> text = engine::files().read(file);
  if (!text)
    engine::logf("There is no model file \"%s\"", file.c_str());
  else if (engine::parseRelaxed(again, *text, file))
    engine::logf("%s: must be an object, without comments or trailing commas", file.c_str());
}

// Null: absent, or not written with a fraction ("2.0").
const Value* readReal(const Value& object, const char* key) {
  const Value* real = jsonw::getDouble(object, key);
  // Only reported: the result of badModel is dropped, so the load goes on as if the key were
  // absent.
  if (!real && jsonw::getValue(object, key)) badModel(key, "is ignored: it must be written with a fraction");
  return real;
}

bool readInts(const Value& list, std::vector<int>& out) {
  if (!list.IsArray()) return false;
  for (const Value& number : list.GetArray()) {
    // Stricter than the reading of bets: a number with a fraction is refused, not cut.
    if (!number.IsInt()) return false;
    out.push_back(number.GetInt());
  }
  return true;
}

// Ids of symbols. A list that is not `needed` may be left out.
bool readIds(const Value& section, const char* key, bool needed, std::vector<int>& out) {
  const Value* list = jsonw::getArray(section, key);
  // `needed` matters only for an absent list. One that is there must be good even when optional,
  // since a half-read list would give wrong symbols.
  return (list ? readInts(*list, out) : !needed) || badModel(key, "must be a list of whole numbers");
}

bool readTexts(const Value& section, const char* key, Names& out) {
  const Value* list = jsonw::getArray(section, key);
  if (!list) return badModel(key, "must be a list of texts");
  for (const Value& text : list->GetArray()) {
    if (!text.IsString()) return badModel(key, "may hold texts only");
    out.push_back(text.GetString());
  }
  return true;
}

// One strip for each reel.
bool readStrips(const Value& section, const char* key, int reels, SlotModel::Strips& out) {
  const Value* list = jsonw::getArray(section, key);
  // The size is compared first, so that the loop can index the list. Empty strips pass here;
  // initReels refuses them for the normal reels.
  bool good = list && static_cast<int>(list->Size()) == reels;
  for (int reel = 0; good && reel < reels; ++reel) good = readInts((*list)[reel], out.emplace_back());
  return good || badModel(key, "must hold one list of symbol ids for each reel");
}

template <class Section>
bool readSection(const Value& document, const char* name, bool needed, Section& section) {
  const Value* object = jsonw::getObject(document, name);
  // An optional section may be absent, but one that is present and fails its init still gives
  // false.
  if (!object) return !needed || badModel(name, "is needed");
  return section.init(*object) || badModel(name, "cannot be used");
}

}  // namespace

std::string SlotModel::getModelFileName(const std::string& path) {
  // The name has no extension; loadSlotModel adds ".json" itself when it asks explainFile for the
  // reason.
  return path.empty() ? "" : path + "/model";
}

bool SlotModel::loadSlotModel(const char* path) {
  // Cleared first and again after a failure, so that nothing of the previous machine or of a
  // half-read file remains.
  clearSlotModel();
  // Must come before getModelFileName, whose std::string parameter cannot be made from a null
  // pointer.
  if (!path) {
    StatManager::logForStat(StatManager::MachineModel, "SlotModel::loadSlotModel --> Slot Model path is null");
    return false;
  }
  const std::string name = getModelFileName(path);
  if (name.empty()) {
    StatManager::logForStat(StatManager::MachineModel, "SlotModel::loadSlotModel --> Model path is empty : %s", path);
    return false;
  }
  if (JsonCrypto::getInstance()->readJsonFile(name, document_) != JsonCrypto::kDone || !document_.IsObject()) {
    StatManager::logForStat(StatManager::MachineModel, "Json Parsing Error : %s", name.c_str());
    explainFile(name + ".json");
    clearSlotModel();
    return false;
  }
  // Set before the check, because the paths of the symbol and effect sheets are built from it.
  searchPath_ = path;
  loaded_ = checkSlotModel();
  if (!loaded_) clearSlotModel();
  return loaded_;
}

bool SlotModel::checkSlotModel() {
  const Value* name = jsonw::getString(document_, "slotName");
  if (!name || !jsonw::getInt(document_, "kind"))  // which kind it is, the lobby has said
    return badModel("slotName", "and \"kind\" are needed");
  slotName_ = name->GetString();
  const Value* version = readReal(document_, "version");
  version_ = version ? version->GetFloat() : 1;
  readInt(document_, "reelCount", reelCount_);
  readInt(document_, "rowCount", rowCount_);
  // Dividing avoids a product that could overflow, and the first test keeps the divisor above
  // zero. With 5 reels 64 / 5 allows 12 rows, so 60 cells.
  if (reelCount_ < 1 || rowCount_ < 1 || rowCount_ > kMaxCells / reelCount_)
    return badModel("reelCount", "and \"rowCount\" must be 1 or more, and make no more than 64 cells");
  if (const Value* rate = readReal(document_, "bigWinRate"); rate && rate->GetDouble() >= 0)
    bigWinRate_ = rate->GetDouble();
  // The order counts: symbols and reels are checked against reelCount_ and rowCount_, which must
  // be known good by now.
  if (!initSymbols() || !initReels() || !initSections()) return false;
  initLWFResource();
  const Value* spine = jsonw::getObject(document_, "spine");
  return !spine || effects_.initSpine(spine) || badModel("spine", "cannot be used");
}

// ---- symbols ----

bool SlotModel::initSymbols() {
  const Value* section = jsonw::getObject(document_, "symbol");
  if (!section) return badModel("symbol", "is needed");
  if (!initSymbolSheets(*section) || !initSymbolList(*section)) return false;
  if (!readIds(*section, "scatter", true, scatterSymbols_)) return false;
  if (const Value* reels = jsonw::getArray(section, "scatterPos"))
    for (const Value& reel : reels->GetArray()) {
      // An entry that is no whole number is passed over, while a reel outside the machine fails
      // the load.
      if (!reel.IsInt()) continue;
      if (reel.GetInt() < 0 || reel.GetInt() >= reelCount_)
        return badModel("scatterPos", "names a reel that is not there");
      scatterPosition_.push_back(reel.GetInt());
    }
  if (!readIds(*section, "bonus", false, bonusSymbols_) || !readIds(*section, "wild", false, wildSymbols_))
    return false;
  if (const Value* last = jsonw::getValue(jsonw::getObject(section, "animation"), "symbol_last"))
    firstSymbolLast_ = last->IsTrue();
  const Value* movies = jsonw::getArray(section, "movie");
  return !movies || effects_.initSymbolMovie(movies) || badModel("movie", "of the symbols cannot be used");
}

bool SlotModel::initSymbolSheets(const Value& section) {
  Names sheets;
  if (!readTexts(section, "plist", sheets)) return false;
  for (const std::string& sheet : sheets) {
    const std::string file = searchPath_ + "/" + sheet;
    // The .png is preferred; .webp is assumed without it, and the next test makes sure that the
    // chosen file exists.
    const std::string picture = file + (engine::files().exists(file + ".png") ? ".png" : ".webp");
    if (!engine::files().exists(file + ".plist") || !engine::files().exists(picture))
      return badModel("there is no sheet of symbols \"" + file + "\"");
    textures_.emplace_back(file + ".plist", picture);
  }
  return true;
}

// Ids are 1, 2, 4, 8 …; two kinds list their own.
bool SlotModel::initSymbolList(const Value& section) {
  Names names;
  if (!readTexts(section, "list", names)) return false;
  std::vector<int> ids;
  if (kind_ == 1 || kind_ == 89) {
    if (!readIds(section, "key", true, ids)) return false;
  } else {
    // Stops at 31 ids, so that the shift stays in range; a 32nd name is then refused by the count
    // below.
    for (size_t i = 0; i < std::min(names.size(), kMaxSymbols); ++i) ids.push_back(1 << i);
  }
  // Also keeps ids[i] in the loop below within the list.
  if (ids.size() < names.size()) return badModel("list", "has more symbols than there are ids");
  for (size_t i = 0; i < names.size(); ++i)
    if (!names[i].empty()) symbols_[ids[i]] = names[i];  // an empty name only uses up its id
  return true;
}

// ---- reels ----

bool SlotModel::initReels() {
  const Value* section = jsonw::getObject(document_, "reel");
  if (!section) return badModel("reel", "is needed");
  if (!readTexts(*section, "ui", reelNames_)) return false;
  if (static_cast<int>(reelNames_.size()) != reelCount_) return badModel("ui", "must name one node for each reel");
  reelParent_ = jsonw::GetString(section, "parent");
  if (const Value* acc = readReal(*section, "accelerator")) {
    // Zero or less would leave the reels standing, so the speed keeps its former value and the
    // load goes on.
    if (acc->GetDouble() > 0)
      reelAcc_ = acc->GetFloat();
    else
      badModel("accelerator", "is ignored: the reels must move");
  }
  reelRows_.clear();
  if (const Value* rows = jsonw::getArray(section, "rows")) {
    // Entries out of range are dropped and then missed by the count: for 5 reels, a list of five
    // with one 0 leaves four and is refused.
    for (const Value& n : rows->GetArray())
      if (n.IsInt() && n.GetInt() >= 1 && n.GetInt() <= rowCount_) reelRows_.push_back(n.GetInt());
    if (static_cast<int>(reelRows_.size()) != reelCount_)
      return badModel("rows", "must give each reel 1 to \"rowCount\" rows");
  }
  // Reset first, so that a model without "type" gets 0.
  reelType_ = 0;
  readInt(*section, "type", reelType_);
  if (!readStrips(*section, "reelArray", reelCount_, reelArray_)) return false;
  for (const std::vector<int>& strip : reelArray_)
    if (strip.empty()) return badModel("reelArray", "has an empty reel");
  // May be absent, but if given it must have a strip for each reel.
  return !jsonw::getArray(section, "freeArray") || readStrips(*section, "freeArray", reelCount_, freeReelArray_);
}

// ---- the rest of the screen ----

bool SlotModel::initSections() {
  // The first section that fails ends the chain, and with it the load.
  if (!readSection(document_, "progressive", false, progressiveModel_) ||
      !readSection(document_, "freespin", true, freeSpinModel_) ||
      !readSection(document_, "congratulation", true, congratulationModel_) ||
      !readSection(document_, "bigwin", false, bigWinModel_) ||
      !readSection(document_, "jackpot", false, jackpotModel_))
    return false;
  // The results are dropped on purpose of the call: a failure is reported by badModel but does not
  // stop the load.
  readSection(document_, "paytable", false, payTableModel_);  // a machine plays without them
  readSection(document_, "payLine", false, payLineModel_);
  return true;
}

void SlotModel::initLWFResource() {
  const Value* section = jsonw::getObject(document_, "lwf_effect");
  const Value* sheets = jsonw::getArray(section, "plist");
  if (!sheets) return;
  for (const Value& sheet : sheets->GetArray()) {
    // Any bad sheet ends the reading without failing the machine. Sheets before it stay in
    // lwfPath_, but the movies are not set up, as they come after the last sheet.
    if (!sheet.IsString()) return;
    const std::string file = searchPath_ + "/" + sheet.GetString();
    if (!engine::files().exists(file + ".plist") || !engine::files().exists(file + ".png")) return;
    lwfPath_.push_back(sheet.GetString());
  }
  if (const Value* movies = jsonw::getArray(section, "movie")) effects_.initEffectMovie(movies);
}
