#include "slot/core/model/effect_defs.h"

#include <algorithm>

#include "engine/io/files.h"

using jsonw::Value;

namespace {

float number(const Value& object, const char* key) {
  const Value* v = jsonw::getValue(object, key);
  return v && v->IsNumber() ? v->GetFloat() : 0;
}

template <class Table, class Key>
const typename Table::mapped_type::mapped_type* find(const Table& table, const Key& key, const std::string& name) {
  const auto group = table.find(key);
  if (name.empty() || group == table.end()) return nullptr;
  const auto found = group->second.find(name);
  return found == group->second.end() ? nullptr : &found->second;
}

}  // namespace

void EffectDefs::clear() {
  symbolMovies_.clear();
  effectMovies_.clear();
  spineSymbols_.clear();
  spineEffects_.clear();
  atlases_.clear();
  namedMovies_.clear();
  namedSkeletons_.clear();
}

// ---- by name ----

std::string EffectDefs::fileNamed(const std::string& name) const {
  for (const char* folder : {"/effects/", "/standard/"})
    if (engine::files().exists(folder_ + folder + name)) return folder_ + folder + name;
  return "";
}

const LWFInfo* EffectDefs::movieNamed(const std::string& name) const {
  const auto [entry, fresh] = namedMovies_.try_emplace(name);
  if (const std::string file = fresh ? fileNamed(name + ".lwf") : ""; !file.empty())
    entry->second = {.files = {file}, .complete = true};
  return entry->second.complete ? &entry->second : nullptr;
}

const SpineSkeleton* EffectDefs::skeletonNamed(const std::string& name) const {
  const auto [entry, fresh] = namedSkeletons_.try_emplace(name);
  auto& [atlas, skeleton] = entry->second;
  if (const std::string file = fresh ? fileNamed(name + ".skel") : ""; !file.empty()) {
    atlas = {.atlas = file.substr(0, file.rfind('.')) + ".atlas", .cached = true};
    skeleton = {.skeleton = file, .atlas = &atlas};
  }
  return skeleton.atlas ? &skeleton : nullptr;
}

// ---- movies ----

LWFInfo EffectDefs::parseLWFInfo(const Value& value) const {
  LWFInfo info;
  info.frameRate = number(value, "frameRate");
  info.delay = number(value, "delay");
  info.clipping = jsonw::GetBool(value, "clipping");
  const Value* files = jsonw::getArray(value, "lwf");
  if (!files) return info;
  for (const Value& file : files->GetArray()) {
    if (!file.IsString() || !engine::files().exists(folder_ + "/" + file.GetString())) return info;
    info.files.push_back(folder_ + "/" + file.GetString());
  }
  if (const Value* clips = jsonw::getArray(value, "clipInfo"))
    for (const Value& clip : clips->GetArray()) {
      if (!clip.IsObject()) continue;
      const int index = jsonw::GetInt(clip, "index");
      info.clips.emplace(index, ClipInfo{index, number(clip, "left"), number(clip, "right"), number(clip, "top"),
                                         number(clip, "bottom")});
    }
  info.complete = !info.files.empty();
  return info;
}

// Every member but the key's own that holds an object. False: one of them is incomplete.
bool EffectDefs::parseMovies(const Value& group, const char* idKey, std::map<std::string, LWFInfo>& movies) const {
  for (const auto& member : group.GetObject()) {
    const std::string name = member.name.GetString();
    if (name.empty() || name == idKey || !member.value.IsObject()) continue;
    LWFInfo info = parseLWFInfo(member.value);
    if (!info.complete) return false;
    movies.emplace(name, std::move(info));
  }
  return true;
}

bool EffectDefs::initSymbolMovie(const Value* movies) {
  symbolMovies_.clear();
  if (!movies || !movies->IsArray()) return false;
  std::map<int, LWFSymbolAniDef> table;
  for (const Value& group : movies->GetArray()) {
    if (!group.IsObject()) continue;
    const int symbol = jsonw::GetInt(group, "sym", -1);
    LWFSymbolAniDef def;
    if (symbol == -1 || !parseMovies(group, "sym", def)) return false;
    table.emplace(symbol, std::move(def));
  }
  symbolMovies_ = std::move(table);
  return true;
}

bool EffectDefs::initEffectMovie(const Value* movies) {
  effectMovies_.clear();
  if (!movies || !movies->IsArray()) return false;
  std::map<std::string, LWFEffectAniDef> table;
  for (const Value& group : movies->GetArray()) {
    if (!group.IsObject()) continue;
    const std::string key = jsonw::GetString(group, "key");
    LWFEffectAniDef def;
    if (key.empty() || !parseMovies(group, "key", def)) return false;
    table.emplace(key, std::move(def));
  }
  effectMovies_ = std::move(table);
  return true;
}

const LWFInfo* EffectDefs::getLWFInfo(int symbol, const std::string& name) const {
  const LWFInfo* listed = find(symbolMovies_, symbol, name);
  return listed ? listed : movieNamed("symbol" + std::to_string(symbol) + "_" + name);
}

const LWFInfo* EffectDefs::getLWFInfo(const std::string& key, const std::string& name) const {
  const LWFInfo* listed = find(effectMovies_, key, name);
  return listed ? listed : movieNamed(name == "step_0" || name == "default" ? key : key + "_" + name);
}

// ---- skeletons ----

bool EffectDefs::initSpine(const Value* section) {
  if (!section || !parseSpineAtlas(jsonw::getArray(section, "atlaes"))) return false;  // the files spell it so
  if (!parseSpineSymbol(jsonw::getArray(section, "symbol"))) return false;
  const Value* effects = jsonw::getValue(section, "effect");
  return !effects || parseSpineEffect(effects);
}

bool EffectDefs::parseSpineAtlas(const Value* list) {
  if (!list) return false;
  for (const Value& entry : list->GetArray()) {
    if (!entry.IsObject()) continue;
    SpineAtlas atlas;
    if (const Value* textures = jsonw::getArray(entry, "texture"))
      for (const Value& file : textures->GetArray()) {
        if (!file.IsString() || file.GetStringLength() == 0) return false;
        atlas.textures.push_back(folder_ + "/" + file.GetString());
        if (!engine::files().exists(atlas.textures.back())) return false;
      }
    atlas.cached = !atlas.textures.empty();
    const std::string file = jsonw::GetString(entry, "atlas");
    atlas.atlas = folder_ + "/" + file;
    if (file.empty() || !engine::files().exists(atlas.atlas)) return false;
    atlases_.push_back(std::move(atlas));
  }
  return true;
}

bool EffectDefs::parseSpineSymbol(const Value* list) {
  if (!list) return false;
  for (const Value& entry : list->GetArray()) {
    const int symbol = jsonw::GetInt(entry, "sym", -1);
    SpineDef def;
    if (symbol < 0 || spineSymbols_.contains(symbol) || !parseSpineSkeleton(entry, "sym", def)) return false;
    spineSymbols_.emplace(symbol, std::move(def));
  }
  return true;
}

bool EffectDefs::parseSpineEffect(const Value* list) {
  if (!list->IsArray()) return false;
  for (const Value& entry : list->GetArray()) {
    const std::string key = jsonw::GetString(entry, "key");
    SpineDef def;
    if (key.empty() || spineEffects_.contains(key) || !parseSpineSkeleton(entry, "key", def)) return false;
    spineEffects_.emplace(key, std::move(def));
  }
  return true;
}

bool EffectDefs::parseSpineSkeleton(const Value& entry, const char* idKey, SpineDef& def) const {
  for (const auto& member : entry.GetObject()) {
    const std::string name = member.name.GetString();
    if (name.empty() || name == idKey || name == "name") continue;
    if (!member.value.IsObject()) break;
    const std::string file = jsonw::GetString(member.value, "skel");
    SpineSkeleton skeleton{.skeleton = folder_ + "/" + file,
                           .skin = jsonw::GetString(member.value, "skin"),
                           .animation = jsonw::GetString(member.value, "aniName"),
                           .atlasIndex = jsonw::GetInt(member.value, "atlasIndex", -1),
                           .delay = static_cast<float>(std::max(0, jsonw::GetInt(member.value, "delay"))),
                           .loop = jsonw::GetBool(member.value, "loop")};
    const int atlas = skeleton.atlasIndex;
    if (file.empty() || atlas < 0 || atlas >= static_cast<int>(atlases_.size())) return false;
    if (!engine::files().exists(skeleton.skeleton)) return false;
    skeleton.atlas = &atlases_[atlas];
    def.emplace(name, std::move(skeleton));
  }
  return !def.empty();
}

const SpineSkeleton* EffectDefs::getSpineSymbol(int symbol, const std::string& name) const {
  const SpineSkeleton* listed = find(spineSymbols_, symbol, name);
  return listed || name != "default" ? listed : skeletonNamed("symbol" + std::to_string(symbol));
}

const SpineSkeleton* EffectDefs::getSpineEffect(const std::string& key, const std::string& name) const {
  const SpineSkeleton* listed = find(spineEffects_, key, name);
  return listed || name != "default" ? listed : skeletonNamed(key);
}
