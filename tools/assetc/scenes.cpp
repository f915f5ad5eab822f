#include "assetc/scenes.h"

#include <cmath>

#include "assetc/records.h"
#include "assetc/variables.h"

namespace art {

namespace {

using rapidjson::Document;
using rapidjson::Value;

constexpr char kPopupTracks[] = R"({"title": "pulse", "rays": "turn"})";

class SceneWriter {
 public:
  SceneWriter(const std::string& name, const Recipe& r) : name_(name), r_(r) {}

  Files write(const std::string& scene, const std::string& timeline) {
    Document d = parseJson(scene);
    memory_ = &d.GetAllocator();
    if (!d.IsObject()) throw Fault("a scene is an object in braces");
    if (!timeline.empty()) d.AddMember("timeline", json(timeline), *memory_);
    if (d.HasMember("timeline")) timeline_ = &d["timeline"];
    visit(d, "");
    files_[name_ + ".json"] = writeJson(d);
    return files_;
  }

 private:
  Value json(const std::string& text) { return Value(parseJson(text), *memory_); }

  void visit(Value& node, const std::string& path) {
    if (!node.IsObject()) return;
    for (auto& [key, value] : node.GetObject()) {
      if ((key == "text" || key == "digits") && value.IsInt()) value.SetString(join(value.GetInt()), *memory_);
      if ((key == "sprite" || key == "image" || key == "button" || key == "bar") && value.IsObject())
        value.SetString(draw(value, path), *memory_);
      if (key != "kids" || !value.IsObject()) continue;
      for (auto& kid : value.GetObject()) visit(kid.value, (path.empty() ? "" : path + "/") + kid.name.GetString());
    }
  }

  // Gives the name of the picture, or of the first of its "frames". Equal recipes are drawn once.
  std::string draw(Value& recipe, const std::string& path) {
    Recipe own(recipe, r_.where());
    const bool loop = own.flag("loop");
    const Size during = own.size("during", {0, -1});
    recipe.EraseMember("loop"), recipe.EraseMember("during");
    const auto [known, fresh] = pictures_.try_emplace(join(loop, writeJson(recipe)));
    std::vector<std::string>& names = known->second;
    if (fresh) {
      for (const auto& [name, picture] : drawFrames(recipe, r_, join(name_, ".", pictures_.size()), !loop)) {
        names.push_back(name + ".png");
        files_[names.back()] = png(*picture);
      }
    }
    if (names.size() > 1) addPictureTrack(path, names, during, loop);
    return names[0];
  }

  void addPictureTrack(const std::string& path, const std::vector<std::string>& names, Size during, bool loop) {
    if (!timeline_ || !timeline_->IsObject() || !timeline_->HasMember("tracks"))
      throw Fault("a picture with \"frames\" needs the scene's \"seconds\"");
    const double from = during.w, to = during.h < 0 ? Recipe(*timeline_, "").number("frames", 0) : during.h;
    Members keys;
    for (size_t i = 0; i < names.size(); ++i)
      keys.add(
          join("[", std::lround(std::lerp(from, to, double(i) / (names.size() - !loop))), ",", quote(names[i]), "]"));
    (*timeline_)["tracks"].AddMember(json(quote(path.empty() ? "." : path)), json("{\"pic\":" + keys.list() + "}"),
                                     *memory_);
  }

  const std::string& name_;
  const Recipe& r_;
  Document::AllocatorType* memory_ = nullptr;
  Value* timeline_ = nullptr;
  std::map<std::string, std::vector<std::string>> pictures_;  // recipe -> files
  Files files_;
};

// "play" is the tracks, or effects for the node `subject`; in their frames "end" is the last one.
std::string readTimeline(Recipe& r, const std::string& subject) {
  if (!r.has("play") && !r.has("seconds")) return {};
  const long frames = std::lround(r.number("seconds", 2) * 60);
  const Value* play = r.get("play");
  Document tracks = parseJson(!play              ? "{}"
                              : *play == "popup" ? kPopupTracks
                              : play->IsString() ? join("{", quote(subject), ":", writeJson(*play), "}")
                                                 : writeJson(*play));
  forEachText(tracks, [&](Value& v) {
    std::string text = v.GetString();
    for (size_t at; (at = text.find("-end")) != text.npos;) text.replace(at + 1, 3, join(frames));
    v.SetString(text, tracks.GetAllocator());
  });
  Members timeline;
  timeline.add("frames", join(frames)), timeline.add("tracks", writeJson(tracks));
  for (const char* key : {"ranges", "events"})
    if (const Value* v = r.get(key)) timeline.add(key, writeJson(*v));
  return timeline.object();
}

Files makeScene(Recipe& r, const std::string& name) {
  return sceneFiles(name, writeJson(*r.get("scene")), r, readTimeline(r, "."));
}

Files makeEffect(Recipe& r, const std::string& name) {  // a scene of one picture
  const std::string scene = join(R"({"kids": {"pic": {"sprite": )", writeJson(*r.get("effect")), "}}}");
  return sceneFiles(name, scene, r, readTimeline(r, "pic"));
}

}  // namespace

void Members::add(const std::string& key, const std::string& value) {
  add(quote(key) + ":" + value);
}

std::string point(double x, double y) {
  return join("[", x, ",", y, "]");
}

Files sceneFiles(const std::string& name, const std::string& scene, const Recipe& r, const std::string& timeline) {
  return SceneWriter(name, r).write(scene, timeline);
}

void addScenes(Kinds& k) {
  k["scene"] = {.files = makeScene};
  k["effect"] = {.files = makeEffect};
}

}  // namespace art
