// Files beside pictures: number styles, particles, skeletons, movies, fonts.
#include <fontconfig/fontconfig.h>

#include "assetc/build.h"
#include "assetc/image.h"
#include "assetc/kinds.h"
#include "assetc/records.h"

namespace art {

namespace {

using rapidjson::Document;
using rapidjson::Value;

// Gives back a deep copy with an allocator of its own, so callers can rewrite values without
// touching the recipe. Only the keys of the outermost object are checked, and the first unknown
// one throws. An empty object passes.
Document copyOf(Recipe& r, const char* key, const std::set<std::string>& known) {
  const auto* v = r.get(key);
  if (!v || !v->IsObject()) throw Fault("\"" + std::string(key) + "\" needs an object in braces");
  for (const auto& m : v->GetObject())
    if (!known.count(m.name.GetString())) throw Fault("unknown key \"" + std::string(m.name.GetString()) + "\"");
  Document d;
  d.CopyFrom(*v, d.GetAllocator());
  return d;
}

Files makeDigits(Recipe& r, const std::string& name) {
  return {{name + ".fnt", writeJson(copyOf(r, "digits", {"font", "px", "color", "outline", "outlineColor", "signs"}))}};
}

// A picture given as a recipe is drawn beside the file, which then names it.
void drawBeside(Document& d, const Recipe& r, const std::string& name, const char* key, Files& files) {
  // A value that is already a string counts as a file name and stays as it is.
  if (!d.HasMember(key) || !d[key].IsObject()) return;
  files[name + ".png"] = drawPng(makePiece(d[key], r));
  // The overload with an allocator copies the characters. That is needed because the joined string
  // is gone at the end of the statement.
  d[key].SetString((name + ".png").c_str(), d.GetAllocator());
}

Files makeParticles(Recipe& r, const std::string& name) {
  Document d = copyOf(r, "particles",
                      {"count", "rate", "time", "life", "speed", "angle", "size", "endSize", "spin", "gravity", "area",
                       "color", "endColor", "add", "picture"});
  Files files;
  // This has to come before writeJson(d), or the file would hold the picture's recipe instead of
  // its name.
  drawBeside(d, r, name, "picture", files);
  files[name + ".plist"] = writeJson(d);
  return files;
}

// The "kids" of a skeleton or movie become a scene file beside it, and the recipes in its parts, tracks and skins files
// of their own, equal ones the same.
class Parts {
 public:
  // Keeps references to the recipe and the files, so both must outlive this object.
  Parts(const Recipe& r, std::string name, Files& files) : r_(r), name_(std::move(name)), files_(files) {}

  // Without "kids" the document is left untouched, recipes in its other members included. With
  // them, "kids" is replaced by "scene", the name of the new file without its ending: "hero" gives
  // "hero_parts".
  void take(Document& d, const std::string& scene) {
    if (!d.HasMember("kids")) return;
    auto& a = d.GetAllocator();
    // Runs before "kids" is moved out, so the scene file already names the drawn files instead of
    // holding their recipes.
    for (auto& m : d.GetObject()) drawRecipes(m.value, m.name.GetString(), a);
    Value tree(rapidjson::kObjectType);
    // AddMember moves the value and leaves null behind, which is why the member is removed below.
    // The tree uses the document's own allocator, so the moved value stays valid.
    tree.AddMember("kids", d["kids"], a);
    files_[scene + "_parts.json"] = writeJson(tree);
    d.RemoveMember("kids");
    d.AddMember("scene", Value((scene + "_parts").c_str(), a), a);
  }

 private:
  // `key`: under which the value stands; lists and the "pics" of a skin hand theirs down.
  void drawRecipes(Value& v, const std::string& key, Document::AllocatorType& a) {
    if (v.IsArray())
      for (auto& one : v.GetArray()) drawRecipes(one, key, a);
    if (!v.IsObject()) return;
    // A recipe is replaced as a whole, and the walk doesn't go into it. Its text is taken before
    // SetString overwrites the value.
    if (key == "sprite" || key == "pic" || key == "particle") return void(v.SetString(fileOf(v, key).c_str(), a));
    // The members of "pics" have free names, so each of them is handled as if its key were "pic".
    for (auto& m : v.GetObject()) drawRecipes(m.value, key == "pics" ? "pic" : m.name.GetString(), a);
  }

  std::string fileOf(const Value& recipe, const std::string& key) {
    // The JSON text is the key, so two recipes share a file only if their members also stand in
    // the same order. The number is the map's size before the insertion: for "hero" the first
    // recipe becomes hero_0, the second hero_1.
    const auto [it, fresh] = names_.try_emplace(writeJson(recipe), name_ + "_" + std::to_string(names_.size()));
    if (fresh && key == "particle") {
      Recipe inner(recipe, r_.where());
      // The particles may bring a picture of their own, so hero_0.plist can come with hero_0.png.
      // merge takes over both.
      files_.merge(makeParticles(inner, it->second));
    } else if (fresh) {
      files_[it->second + ".png"] = drawPng(makePiece(recipe, r_));
    }
    return it->second + (key == "particle" ? ".plist" : ".png");
  }

  const Recipe& r_;
  std::string name_;
  Files& files_;
  std::map<std::string, std::string> names_;  // recipe -> file without ending
};

Files makeMovie(Recipe& r, const std::string& name) {
  Document d = copyOf(r, "movie", {"size", "frames", "fps", "pic", "fx", "kids", "scene", "anims"});
  Files files;
  // Comes before drawBeside: if there are "kids", a "pic" recipe is already a file name by then
  // and drawBeside leaves it alone.
  Parts(r, name, files).take(d, name);
  drawBeside(d, r, name, "pic", files);
  files[name + ".lwf"] = writeJson(d);
  return files;
}

// Skeletons that share one atlas: every "pic" that is a recipe becomes a frame of it, equal ones the same.
class Troupe {
 public:
  Troupe(const Recipe& r, const std::string& name) : r_(r), name_(name), parts_(r, name, files_) {}

  // Call once for each skeleton, before write(). Frames and part files are shared between the
  // calls, while the size is worked out for each skeleton alone.
  void add(const Value& v, const std::string& name, const std::string& ending) {
    Document d;
    d.CopyFrom(v, d.GetAllocator());
    static const std::set<std::string> known = {"size", "pic", "anims", "skins", "kids", "scene"};
    for (const auto& m : v.GetObject())
      if (!known.count(m.name.GetString())) throw Fault("unknown key \"" + std::string(m.name.GetString()) + "\"");
    // Must come before takePictures. In a skeleton with "kids", the recipes found here become
    // separate files, and takePictures then meets only their names.
    parts_.take(d, name);
    int w = 0, h = 0;
    // Width and height grow independently: pictures of 100 by 40 and 60 by 80 give the size [100,
    // 80]. Both stay 0 if no recipe was met, and then no size is added.
    takePictures(d, d, w, h);
    // Pictures are fitted into the size, so it is the largest picture's unless the record says otherwise.
    if (!d.HasMember("size") && w > 0) {
      auto& a = d.GetAllocator();
      d.AddMember("size", Value(rapidjson::kArrayType).PushBack(w, a).PushBack(h, a), a);
    }
    files_[name + "." + ending] = writeJson(d);
  }

  // Call once, after the last add(): packing moves the frames away, and the indices in names_
  // would no longer lead to a picture.
  Files write() {
    // An atlas without frames is still written, so the file is there for skeletons that draw no
    // pictures of their own.
    files_[name_ + ".atlas"] = "{\"frames\":{}}";
    if (frames_.empty()) return files_;
    const Sheet s = pack(std::move(frames_));
    files_[name_ + ".atlas"] = s.plist, files_[name_ + ".png"] = s.picture;
    return files_;
  }

 private:
  void takePictures(Value& v, Document& d, int& w, int& h) {
    // Ends the descent at plain values and at lists, whose elements are not searched.
    if (!v.IsObject()) return;
    for (auto& m : v.GetObject()) {
      if (m.name != "pic" || !m.value.IsObject()) {
        takePictures(m.value, d, w, h);
        continue;
      }
      // The current frame count is the index the new frame gets on the next line, so the map and
      // the vector must grow together.
      auto [it, fresh] = names_.try_emplace(writeJson(m.value), frames_.size());
      if (fresh) frames_.emplace_back("pic" + std::to_string(frames_.size()), drawCanvas(makePiece(m.value, r_)));
      // A reused frame is measured too, because w and h belong to the current skeleton and not to
      // the one that first drew it.
      const auto& [name, picture] = frames_[it->second];
      w = std::max(w, picture->width()), h = std::max(h, picture->height());
      m.value.SetString(name.c_str(), d.GetAllocator());
    }
  }

  const Recipe& r_;
  std::string name_;  // of the atlas
  // Must be declared before parts_, which holds a reference to it. For the same reason a Troupe
  // can't simply be copied.
  Files files_;
  Parts parts_;
  std::map<std::string, size_t> names_;  // recipe -> frame
  std::vector<Frame> frames_;
};

Files makeSkeleton(Recipe& r, const std::string& name) {
  const auto* v = r.get("skeleton");
  if (!v->IsObject()) throw Fault("\"skeleton\" needs an object in braces");
  Troupe all(r, name);
  all.add(*v, name, r.text("ending", "skel"));
  return all.write();
}

Files makeSkeletons(Recipe& r, const std::string& name) {  // the name is the atlas', the skeletons lie beside it
  const auto* v = r.get("skeletons");
  if (!v->IsObject()) throw Fault("\"skeletons\" needs an object of names and skeletons");
  // Without a slash rfind gives npos, and adding 1 wraps to 0, so the folder is empty. "ui/cast"
  // gives "ui/".
  const std::string folder = name.substr(0, name.rfind('/') + 1), ending = r.text("ending", "skel");
  Troupe all(r, name);
  for (const auto& m : v->GetObject()) {
    if (!m.value.IsObject()) throw Fault(std::string(m.name.GetString()) + " needs an object in braces");
    all.add(m.value, folder + m.name.GetString(), ending);
  }
  return all.write();
}

Files makeTypeface(Recipe& r, const std::string& name) {
  const std::string wanted = r.text("typeface");  // the file's name without ending
  // An empty pattern matches every font that fontconfig knows; the object set limits the answer to
  // file paths.
  FcPattern* p = FcPatternCreate();
  FcObjectSet* set = FcObjectSetBuild(FC_FILE, nullptr);
  FcFontSet* fonts = FcFontList(nullptr, p, set);
  std::string found;
  for (int i = 0; fonts && i < fonts->nfont; ++i) {
    FcChar8* file = nullptr;
    if (FcPatternGetString(fonts->fonts[i], FC_FILE, 0, &file) != FcResultMatch) continue;
    // The string belongs to the font set, so it is copied into a path before the set is destroyed.
    const std::filesystem::path path(reinterpret_cast<const char*>(file));
    // The search goes on after a match, so the last of several files with this stem wins.
    if (path.stem() == wanted) found = path.string();
  }
  if (fonts) FcFontSetDestroy(fonts);
  FcObjectSetDestroy(set), FcPatternDestroy(p);
  if (found.empty()) throw Fault("the font " + wanted + " is not installed");
  // The ending comes from the installed file: the name "fonts/title" and a found .otf give
  // "fonts/title.otf".
  return {{name + std::filesystem::path(found).extension().string(), readFile(found)}};
}

}  // namespace

// Each kind is registered under the same key that its maker reads from the recipe, so the two must
// be changed together.
void addFiles(Kinds& k) {
  k["digits"] = {.files = makeDigits};
  k["particles"] = {.files = makeParticles};
  k["movie"] = {.files = makeMovie};
  k["skeleton"] = {.files = makeSkeleton};
  k["skeletons"] = {.files = makeSkeletons};
  k["typeface"] = {.files = makeTypeface};
}

}  // namespace art
