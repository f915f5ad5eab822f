#pragma once

// Movies and skeletons that a machine's model file describes, by symbol or by group of effects. What it does not name
// is looked for by its name in the machine's folders "effects" and "standard".
#include <map>
#include <string>
#include <vector>

#include "base/json.h"
#include "base/lwf_wrapper.h"
#include "base/spine_loader.h"

struct LWFInfo {  // one movie, made of one or more files
  float frameRate = 0, delay = 0;
  bool clipping = false;
  std::vector<std::string> files{};
  std::map<int, ClipInfo> clips{};  // by place in `files`
  bool complete = false;
};
using LWFSymbolAniDef = std::map<std::string, LWFInfo>;  // by movie name
using LWFEffectAniDef = std::map<std::string, LWFInfo>;
using SpineDef = std::map<std::string, SpineSkeleton>;  // by skeleton name

class EffectDefs {
 public:
  explicit EffectDefs(const std::string& folder) : folder_(folder) {}  // of the machine; must outlive this object
  void clear();

  // False leaves the movie tables empty; the skeleton tables keep what was read before the fault.
  bool initSymbolMovie(const jsonw::Value* movies);
  bool initEffectMovie(const jsonw::Value* movies);
  bool initSpine(const jsonw::Value* section);

  // Null: there is none.
  const LWFInfo* getLWFInfo(int symbol, const std::string& name) const;
  const LWFInfo* getLWFInfo(const std::string& key, const std::string& name) const;
  const SpineSkeleton* getSpineSymbol(int symbol, const std::string& name) const;
  const SpineSkeleton* getSpineEffect(const std::string& key, const std::string& name) const;

  // ---- kept for others: the game itself calls none of these ----
  const std::vector<SpineAtlas>& getSpineAtlases() const { return atlases_; }
  const std::map<int, SpineDef>& getSpineSymbols() const { return spineSymbols_; }
  const std::map<std::string, SpineDef>& getSpineEffects() const { return spineEffects_; }

 private:
  std::string fileNamed(const std::string& name) const;  // "": in neither folder
  const LWFInfo* movieNamed(const std::string& name) const;
  const SpineSkeleton* skeletonNamed(const std::string& name) const;
  LWFInfo parseLWFInfo(const jsonw::Value& value) const;
  bool parseMovies(const jsonw::Value& group, const char* idKey, std::map<std::string, LWFInfo>& movies) const;
  bool parseSpineAtlas(const jsonw::Value* list);
  bool parseSpineSymbol(const jsonw::Value* list);
  bool parseSpineEffect(const jsonw::Value* list);
  bool parseSpineSkeleton(const jsonw::Value& entry, const char* idKey, SpineDef& def) const;

  const std::string& folder_;
  std::map<int, LWFSymbolAniDef> symbolMovies_;
  std::map<std::string, LWFEffectAniDef> effectMovies_;
  std::vector<SpineAtlas> atlases_;  // skeletons point into it
  std::map<int, SpineDef> spineSymbols_;
  std::map<std::string, SpineDef> spineEffects_;

  struct Named {
    SpineAtlas atlas{};
    SpineSkeleton skeleton{};
  };
  mutable std::map<std::string, LWFInfo> namedMovies_;  // also what was not found
  mutable std::map<std::string, Named> namedSkeletons_;
};
