#include "slot/core/model/slot_sections.h"

#include <algorithm>

#include "engine/core/log.h"
#include "engine/io/files.h"
#include "slot/core/model/slot_model.h"

using jsonw::Value;

bool badModel(const std::string& key, const char* what) {
  return badModel("\"" + key + "\" " + what);
}

void readInt(const Value& holder, const char* key, int& out) {
  if (const Value* v = jsonw::getInt(holder, key)) out = v->GetInt();
}

namespace {

// Keeps what the member's own kind allows; any other leaves `out` alone.
void readText(const Value& section, const char* key, std::string& out) {
  if (const Value* v = jsonw::getString(section, key)) out = v->GetString();
}

// All entries must be texts. False: one is not.
bool readNames(const Value& section, const char* key, Names& out) {
  const Value* list = jsonw::getArray(section, key);
  if (!list) return true;
  for (const Value& name : list->GetArray()) {
    if (!name.IsString()) return badModel(key, "may hold texts only");
    out.push_back(name.GetString());
  }
  return true;
}

// A scene file of the machine's own folder. False: it is named but missing.
bool readScene(const Value& section, const char* key, std::string& out) {
  const std::string name = jsonw::GetString(section, key);
  if (name.empty()) return true;
  out = SlotModel::getInstance()->getSearchPath() + "/" + name;
  return engine::files().exists(out) || badModel(key, ("names a missing file: " + out).c_str());
}

// A popup is a layer of the machine's scene or a scene file of its own.
bool readLayer(const Value& section, std::string& layer, std::string& csb) {
  readText(section, "layer", layer);
  return readScene(section, "csb", csb) &&
         (!(layer.empty() && csb.empty()) || badModel("layer", "or \"csb\" is needed"));
}

std::map<int, std::string> readTitles(const Value& section) {
  std::map<int, std::string> titles;
  if (const Value* list = jsonw::getArray(section, "titles"))
    for (const Value& title : list->GetArray())
      if (const std::string name = jsonw::GetString(title, "name"); !name.empty())
        titles.emplace(jsonw::GetInt(title, "type"), name);
  return titles;
}

std::string titleOf(const std::map<int, std::string>& titles, int type) {
  const auto found = titles.find(type);
  return found == titles.end() ? "" : found->second;
}

// Whole numbers, exactly `count` of them.
bool readNumbers(const Value& section, const char* key, int count, std::vector<int>& out) {
  const Value* list = jsonw::getArray(section, key);
  if (!list) return true;
  for (const Value& number : list->GetArray())
    if (number.IsInt()) out.push_back(number.GetInt());
  const bool all = out.size() == list->Size() && static_cast<int>(out.size()) == count;
  return all || badModel(key, ("needs whole numbers, as many as " + std::to_string(count)).c_str());
}

}  // namespace

bool badModel(const std::string& what) {
  engine::logf("Model of \"%s\": %s", SlotModel::getInstance()->getSearchPath().c_str(), what.c_str());
  return false;
}

bool SlotProgressive::init(const Value& section) {
  clear();
  type_ = jsonw::GetInt(section, "type");
  const Value* groups = jsonw::getArray(section, "ui");
  if (!groups || groups->Empty()) return badModel("ui", "must name the texts of the figures");
  for (const Value& group : groups->GetArray()) {
    Names& names = ui_.emplace_back();
    if (group.IsString()) names.push_back(group.GetString());
    if (group.IsArray())
      for (const Value& name : group.GetArray())
        if (name.IsString()) names.push_back(name.GetString());
  }
  if (type_ == 1) return true;
  const int count = getProgressiveCount();
  const Value* keys = jsonw::getArray(section, "betchange");
  if (count > 1 && (!keys || !jsonw::getArray(section, "spin")))
    return badModel("betchange", "and \"spin\" are needed");
  if (!readNames(section, "betchange", betChange_)) return false;
  if (keys && betChange_.size() != ui_.size()) return badModel("betchange", "needs one key for each figure");
  return readNumbers(section, "spin", count - 1, spin_) && readNumbers(section, "buck", count, buck_);
}

// ---- free spins ----

bool SlotFreeSpin::init(const Value& section) {
  clear();
  readText(section, "effect", effect_);
  if (!readNames(section, "background", background_)) return false;
  if (const Value* v = jsonw::getBool(section, "lastView")) lastView_ = v->GetBool();
  if (const Value* v = jsonw::getBool(section, "request")) request_ = v->GetBool();
  const Value* notice = jsonw::getObject(section, "notice");
  if (!notice) return badModel("notice", "is needed");
  if (!initNotice(*notice)) return false;
  const Value* display = jsonw::getObject(section, "display");
  if (display && !initDisplay(*display)) return false;
  const Value* extra = jsonw::getObject(section, "extra");
  if (!extra) return true;
  readText(*extra, "layer", extraLayer_);
  return readScene(*extra, "csb", extraCsb_);
}

bool SlotFreeSpin::initNotice(const Value& section) {
  return readLayer(section, noticeLayer_, csb_) && readNames(section, "buttons", noticeButtons_);
}

bool SlotFreeSpin::initDisplay(const Value& section) {
  if (!jsonw::getString(section, "layer")) return badModel("layer", "of \"display\" is needed");
  readText(section, "layer", displayLayer_);
  if (!readNames(section, "countText", countText_) || !readNames(section, "multiplyText", multiplyText_)) return false;
  if (const Value* options = jsonw::getObject(section, "multiply")) {
    for (const auto& option : options->GetObject()) {
      if (!option.value.IsString()) return badModel("multiply", "may hold texts only");
      multiply_.emplace(option.name.GetString(), option.value.GetString());
    }
    if (multiply_.empty()) return badModel("multiply", "is empty");
  }
  if (const Value* options = jsonw::getObject(section, "count"))
    for (const auto& option : options->GetObject()) {
      if (!option.value.IsInt()) return badModel("count", "may hold whole numbers only");
      count_.emplace(option.name.GetString(), option.value.GetInt());
    }
  if (const Value* v = jsonw::getInt(section, "defaultCount")) defaultCount_ = std::max(0, v->GetInt());
  return true;
}

const std::string* SlotFreeSpin::getMultiply(const std::string& option) const {
  const auto found = multiply_.find(option);
  return found == multiply_.end() ? nullptr : &found->second;
}

int SlotFreeSpin::getCount(const std::string& option) const {
  const auto found = count_.find(option);
  return found == count_.end() ? defaultCount_ : found->second;
}

// ---- popups ----

bool SlotCongratulation::init(const Value& section) {
  clear();
  if (!readLayer(section, layer_, csb_)) return false;
  if (!jsonw::getArray(section, "coinText")) return badModel("coinText", "is needed");
  if (!readNames(section, "coinText", coinText_)) return false;
  readText(section, "closeButton", closeButton_);
  readText(section, "shareButton", shareButton_);
  readText(section, "collectButton", collectButton_);
  if (const Value* complete = jsonw::getObject(section, "completeLayer")) {
    readText(*complete, "ui", completeLayer_);
    if (!readScene(*complete, "csb", completeCsb_)) return false;
    readText(*complete, "closeButton", completeCloseButton_);
  }
  titles_ = readTitles(section);
  return true;
}

std::string SlotCongratulation::getTitle(int type) const {
  return titleOf(titles_, type);
}

bool SlotBigWin::init(const Value& section) {
  clear();
  if (!readLayer(section, layer_, csb_)) return false;
  if (!readNames(section, "coinText", coinText_) || !readNames(section, "mulText", mulText_)) return false;
  readText(section, "closeButton", closeButton_);
  readText(section, "shareButton", shareButton_);
  readText(section, "collectButton", collectButton_);
  titles_ = readTitles(section);
  return true;
}

std::string SlotBigWin::getTitle(int type) const {
  return titleOf(titles_, type);
}

bool SlotJackpot::init(const Value& section) {
  clear();
  const Value* notice = jsonw::getObject(section, "notice");
  if (!notice) return badModel("notice", "is needed");
  if (!readLayer(*notice, noticeLayer_, csb_) || !readNames(*notice, "coinText", coinText_)) return false;
  if (!jsonw::getString(*notice, "buttons")) return true;  // the other two go with the close button
  readText(*notice, "buttons", closeButton_);
  readText(*notice, "share", shareButton_);
  if (shareButton_.empty()) readText(*notice, "shareButton", shareButton_);
  readText(*notice, "collectButton", collectButton_);
  return true;
}

// ---- pay table, pay lines ----

bool SlotPayTable::init(const Value& section) {
  if (!jsonw::getString(section, "layer") || !jsonw::getString(section, "display"))
    return badModel("layer", "and \"display\" are needed");
  readText(section, "layer", layer_);
  readText(section, "display", display_);
  if (!readNames(section, "images", images_)) return false;
  const std::pair<const char*, std::string*> buttons[] = {{"back", &back_}, {"close", &close_}, {"next", &next_}};
  for (const auto& [key, name] : buttons) {
    if (!jsonw::getString(section, key)) return true;  // a table of one page, always of pictures
    readText(section, key, *name);
  }
  type_ = jsonw::GetInt(section, "type");
  if (type_ == 0) return true;
  return readScene(section, "resource", resource_) && (!resource_.empty() || badModel("resource", "is needed"));
}

bool SlotPayLine::init(const Value& section) {
  readText(section, "layer", layer_);
  drawAll_ = jsonw::GetBool(section, "drawAll");
  drawNegative_ = jsonw::GetBool(section, "drawNegative");
  type_ = jsonw::GetString(section, "type") == "rect" ? Rect : Line;
  return true;
}
