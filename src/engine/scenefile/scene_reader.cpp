// Reads scene files: fragments, ranges, timelines. What is wrong is logged with file and node and passed over.
#include <algorithm>
#include <charconv>

#include "engine/core/log.h"
#include "engine/io/files.h"
#include "engine/scenefile/scene_data.h"
#include "engine/scenefile/scene_keys.h"

namespace engine {

namespace {

using Json = rapidjson::Value;

constexpr int kMaxNodes = 20000;  // of one file: more is a slip in a range or a fragment that swells
constexpr int kMaxTimes = 1000;   // of one name
constexpr int kVersion = 1;

// Null means that the key is absent; a key written with the value null gives a pointer to that
// null value. The pointer goes into the document, and object must be a JSON object.
const Json* member(const Json& object, const char* key) {
  const auto m = object.FindMember(key);
  return m == object.MemberEnd() ? nullptr : &m->value;
}

// "reel{0-4}_x{0-1}" cut into its texts and ranges.
struct Pattern {
  // Both ends belong to the range.
  struct Range {
    int from = 0, to = 0;
  };
  std::vector<std::string> texts;  // one more than ranges
  std::vector<Range> ranges;
  // Braces that do not hold a proper range stay part of the text. The example above gives the
  // texts "reel", "_x" and "" with the ranges 0 to 4 and 0 to 1.
  explicit Pattern(std::string_view name) {
    size_t done = 0;
    for (size_t open = name.find('{'); open != name.npos; open = name.find('{', open + 1)) {
      const size_t close = name.find('}', open);
      if (close == name.npos) break;
      Range r;
      const char *at = name.data() + open + 1, *end = name.data() + close;
      const auto first = std::from_chars(at, end, r.from);
      // The first number has to be followed by a minus sign, so "{i}" or "{7}" is passed over and
      // ends up in a text.
      if (first.ec != std::errc() || first.ptr == end || *first.ptr != '-') continue;
      const auto second = std::from_chars(first.ptr + 1, end, r.to);
      if (second.ec != std::errc() || second.ptr != end) continue;
      texts.emplace_back(name.substr(done, open - done));
      ranges.push_back(r);
      done = close + 1;
    }
    // The rest is added even when it is empty, which keeps texts one longer than ranges; spread
    // relies on that.
    texts.emplace_back(name.substr(done));
  }
  // Counts the names: ranges of 5 and 2 steps make 10, while 40 and 30 make 1200 and are refused.
  // A range that runs backwards or starts below 0 counts as 0 and spoils the product. Two ranges
  // are the limit because spread has just i and j to give.
  bool good() const {
    int64_t times = 1;
    for (const Range& r : ranges) times *= r.from < 0 || r.to < r.from ? 0 : std::min(r.to - r.from + 1, kMaxTimes + 1);
    return ranges.size() <= 2 && times > 0 && times <= kMaxTimes;
  }
};

// Calls f(name, i, j, steps of the first range, steps of the second) for every name that the pattern stands for.
template <class F>
void spread(const Pattern& p, F f) {
  // A name without ranges is called once with -1 for both numbers, which leaves outer numbers in
  // force.
  if (p.ranges.empty()) return f(p.texts[0], -1, -1, 0, 0);
  for (int i = p.ranges[0].from; i <= p.ranges[0].to; ++i) {
    const std::string name = p.texts[0] + std::to_string(i) + p.texts[1];
    if (p.ranges.size() == 1) {
      // The steps count from 0 wherever the range starts: "{3-5}" gives i = 3, 4, 5 with steps 0,
      // 1, 2.
      f(name, i, -1, i - p.ranges[0].from, 0);
      continue;
    }
    for (int j = p.ranges[1].from; j <= p.ranges[1].to; ++j) {
      f(name + std::to_string(j) + p.texts[2], i, j, i - p.ranges[0].from, j - p.ranges[1].from);
    }
  }
}

// A name that comes twice keeps the later range.
bool readRange(const std::string& name, const Json& v, TimelineData& t) {
  if (!v.IsArray() || v.Size() != 2 || !v[0].IsInt() || !v[1].IsInt()) return false;
  const int from = v[0].GetInt(), to = v[1].GetInt();
  if (from < 0 || to < from) return false;
  t.ranges[name] = {from, to};
  return true;
}

// The frame is the key of the object and thus a string; it has to be a number to its last
// character, so "12" passes and "12a" does not. Several events may share a frame.
bool readEvent(const std::string& frame, const Json& name, TimelineData& t) {
  int number = 0;
  const char* end = frame.data() + frame.size();
  const auto read = std::from_chars(frame.data(), end, number);
  if (read.ec != std::errc() || read.ptr != end || !name.IsString()) return false;
  t.events.emplace_back(number, name.GetString());
  return true;
}

// Serves for one read: opened files, the chain of uses and the node count belong to the scene
// being built, which is moved out at the end. readNode, readKid and use call each other down the
// tree and fill scene_ as they go.
class SceneReader {
 public:
  std::shared_ptr<const SceneData> read(std::string_view file);

 private:
  // Kept behind a pointer in files_ for the reader's whole life, since places, faults and JSON
  // values refer into it.
  struct File {
    std::string name, folder;
    rapidjson::Document json;
  };
  // Being a WrittenIn, it can be handed straight to readKeys, fullName and withNumbers.
  struct Place : WrittenIn {
    const File* file = nullptr;
    std::string node;  // path, for the log
    // Not explicit, so that read can pass a file where the place of its root is wanted; the
    // numbers start as "no range".
    Place(const File& f) : WrittenIn{f.folder}, file(&f) {}
  };

  const File* open(std::string_view name, const char* user);
  void addSheets(const File& f);
  void readNode(const Json& object, const Place& place, NodeData& n);
  void readKids(const Json& kids, const Place& place, NodeData& n);
  Vec2 stepOf(const Json& object, const char* key, bool ranged, const Place& place);
  NodeData* readKid(const std::string& name, const Json& object, const Place& place, NodeData& parent);
  void use(std::string_view what, const Place& place, NodeData& n);
  std::shared_ptr<const TimelineData> timeline(const File& f);
  void readTrack(const std::string& path, const Json& track, const File& f, TimelineData& t);
  static Fault fault(const File& f, std::string node) {
    // The file is held by reference and must outlive the returned function; the node's path is
    // moved in.
    return [&f, node = std::move(node)](const std::string& what) {
      logf("scene file %s, node \"%s\": %s", f.name.c_str(), node.c_str(), what.c_str());
    };
  }

  SceneData scene_;
  std::map<std::string, std::unique_ptr<File>, std::less<>> files_;  // opened; null: not to be had
  std::vector<std::string> using_;                                   // what is being put in, outermost first
  // Counts the kids that readKid makes, those inside fragments included. It does not go down when
  // a node is removed or replaced.
  int nodes_ = 0;
};

const SceneReader::File* SceneReader::open(std::string_view file, const char* user) {
  const std::string name = sceneName(file);
  const auto known = files_.find(name);
  if (known != files_.end()) return known->second.get();
  // The null entry is made before reading. Each failure below returns without filling it, so a
  // file that cannot be had is logged once and not read again.
  auto& slot = files_[name];
  const std::string full = name + ".json";
  const std::optional<std::string> text = files().read(full);
  if (!text) {
    logf("scene file %s is missing%s", full.c_str(), user);
    return nullptr;
  }
  auto f = std::make_unique<File>();
  f->name = full;
  // For "ui/shop/main" the folder is "ui/shop/". Without a slash rfind gives npos, which wraps to
  // 0 when 1 is added, and the folder is empty.
  f->folder = name.substr(0, name.rfind('/') + 1);
  if (!parseRelaxed(f->json, *text, full)) return nullptr;
  const Json* version = f->json.IsObject() ? member(f->json, "v") : nullptr;
  // A file without "v" is accepted; one that has it must give exactly kVersion as a whole number.
  if (!f->json.IsObject() || (version && !(version->IsInt() && version->GetInt() == kVersion))) {
    logf("scene file %s is of another version or no scene at all", full.c_str());
    return nullptr;
  }
  slot = std::move(f);
  // Sheets are gathered as files are opened, so those of a fragment's file come along even if one
  // part of it is used.
  addSheets(*slot);
  return slot.get();
}

void SceneReader::addSheets(const File& f) {
  const Json* sheets = member(f.json, "sheets");
  if (!sheets) return;
  if (!sheets->IsArray()) return fault(f, "")("\"sheets\" is no list");
  for (const Json& s : sheets->GetArray()) {
    if (!s.IsString()) continue;
    const std::string name = fullName({f.folder}, s.GetString());
    // Each sheet is listed once, in the order in which the files first name it.
    if (!std::count(scene_.sheets.begin(), scene_.sheets.end(), name)) scene_.sheets.push_back(name);
  }
}

std::shared_ptr<const SceneData> SceneReader::read(std::string_view file) {
  const File* f = open(file, "");
  if (!f) return nullptr;
  scene_.file = f->name;
  // Marks the root file as being put in, in the same form that use builds for a whole file, so a
  // fragment that leads back to it is noticed.
  using_.push_back(sceneName(file) + "#");
  readNode(f->json, *f, scene_.root);
  scene_.timeline = timeline(*f);
  // A scene without a timeline gets an empty one, so whoever takes the result need not check for
  // null.
  if (!scene_.timeline) scene_.timeline = std::make_shared<TimelineData>();
  return std::make_shared<SceneData>(std::move(scene_));
}

void SceneReader::readNode(const Json& object, const Place& place, NodeData& n) {
  const Fault wrong = fault(*place.file, place.node);
  if (!object.IsObject()) return wrong("a node is an object of keys");
  // The fragment has to come first because it replaces the whole node. The node's own keys and
  // kids are then laid over it: a part with scale 2 used by a node that says 1 ends up with 1.
  if (const Json* what = member(object, "use")) {
    if (what->IsString()) {
      use(what->GetString(), place, n);
    } else {
      wrong("\"use\" is no name");
    }
  }
  readKeys(object, place, n, wrong);
  if (const Json* kids = member(object, "kids")) readKids(*kids, place, n);
}

// "part" of this file, "file#part" of another, "folder/file" as a whole. Takes the place of what the node was.
void SceneReader::use(std::string_view what, const Place& place, NodeData& n) {
  const Fault wrong = fault(*place.file, place.node);
  // Numbers go in before the name is taken apart, so "cell{i}" can choose a different part for
  // each copy.
  const std::string name = withNumbers(place, what);
  const size_t hash = std::min(name.find('#'), name.size());
  const bool foreign = hash < name.size() || name.find('/') != name.npos;
  // "lib/buttons#ok" has its hash at 11, which gives the file "lib/buttons" and the part "ok".
  // "lib/window" has none, so the part is empty and the file's root is meant. A bare "ok" is a
  // part of the present file.
  const std::string part = foreign ? name.substr(std::min(hash + 1, name.size())) : name;
  const std::string user = " and used by " + place.file->name;
  const File* f = foreign ? open(fullName(place, name.substr(0, hash)), user.c_str()) : place.file;
  if (!f) return wrong("nothing to use: \"" + name + "\"");

  const std::string whole = sceneName(f->name) + "#" + part;
  // Just the fragments still being read are in the list, so two siblings may use the same part; a
  // part that reaches itself again would otherwise recurse without end.
  if (std::count(using_.begin(), using_.end(), whole)) return wrong("\"" + name + "\" uses itself in a circle");
  const Json* parts = member(f->json, "parts");
  const Json* object = part.empty() ? &f->json : parts && parts->IsObject() ? member(*parts, part.c_str()) : nullptr;
  if (!object) return wrong("nothing to use: \"" + name + "\"");

  // Read into a new node, so nothing but the name remains of the former one. The errors above
  // return before this and leave n as it was.
  NodeData fresh;
  fresh.name = n.name;
  // The folder is that of the used file, so "./" means the place where it is written; the path for
  // the log and the numbers come from the user.
  Place there(*f);
  there.node = place.node;
  there.i = place.i;
  there.j = place.j;
  using_.push_back(whole);
  readNode(*object, there, fresh);
  using_.pop_back();
  n = std::move(fresh);
}

void SceneReader::readKids(const Json& kids, const Place& place, NodeData& n) {
  // Null drops the kids that a fragment brought.
  if (kids.IsNull()) return n.kids.clear();
  if (!kids.IsObject()) return fault(*place.file, place.node)("\"kids\" is no object of nodes");
  for (const auto& m : kids.GetObject()) {
    // Outer numbers go in before the ranges are looked for, so they may even be a bound: inside i
    // = 2, "x{0-{i}}" becomes "x{0-2}".
    const std::string written = withNumbers(place, m.name.GetString());
    const Pattern pattern(written);
    Place kid = place;
    kid.node += (place.node.empty() ? "" : "/") + written;
    // A slash separates the names in a path, so no single name may contain one.
    if (written.empty() || written.find('/') != written.npos || !pattern.good()) {
      fault(*place.file, kid.node)("no name that a node can have");
      continue;
    }
    // Read before the copies are made, so a bad step is reported once and not for each of them.
    const Vec2 step = stepOf(m.value, "step", pattern.ranges.size() > 0, kid);
    const Vec2 step2 = stepOf(m.value, "step2", pattern.ranges.size() > 1, kid);
    spread(pattern, [&](const std::string& name, int i, int j, int first, int second) {
      Place one = kid;
      // A range in this name hides the outer number; without one the outer number goes on to the
      // kids.
      if (i >= 0) one.i = i;
      if (j >= 0) one.j = j;
      NodeData* made = readKid(name, m.value, one, n);
      // Added to the position the kid has after reading. With "at" [10, 0] and "step" [50, 0] the
      // third copy has first = 2 and stands at x = 110.
      if (made) made->at = made->at + step * static_cast<float>(first) + step2 * static_cast<float>(second);
    });
  }
}

Vec2 SceneReader::stepOf(const Json& object, const char* key, bool ranged, const Place& place) {
  // The value may be null, which takes kids away, so it is checked before it is searched.
  const Json* s = object.IsObject() ? member(object, key) : nullptr;
  if (!s) return {};
  if (ranged && s->IsArray() && s->Size() == 2 && (*s)[0].IsNumber() && (*s)[1].IsNumber()) {
    return {(*s)[0].GetFloat(), (*s)[1].GetFloat()};
  }
  fault(*place.file, place.node)("a step is [x, y] and needs a range in the name");
  return {};
}

// Changes the kid of that name or makes one. Null: there is none, because it was taken away or is one too many.
NodeData* SceneReader::readKid(const std::string& name, const Json& object, const Place& place, NodeData& parent) {
  auto& kids = parent.kids;
  auto kid = std::find_if(kids.begin(), kids.end(), [&](const NodeData& k) { return k.name == name; });
  if (object.IsNull()) {
    // Takes away a kid that came with a fragment; with a range in the name this happens for every
    // name in it.
    if (kid != kids.end()) kids.erase(kid);
    return nullptr;
  }
  if (kid == kids.end()) {
    if (++nodes_ > kMaxNodes) {
      // The count goes on past the limit, so the message comes for the first node too many and not
      // for the rest.
      if (nodes_ == kMaxNodes + 1) fault(*place.file, place.node)("too many nodes");
      return nullptr;
    }
    kid = kids.emplace(kids.end());
    // Set before reading, because use carries the name over to the node it builds.
    kid->name = name;
  }
  readNode(object, place, *kid);
  return &*kid;
}

// Its own, else that of the file whose root it uses.
std::shared_ptr<const TimelineData> SceneReader::timeline(const File& f) {
  const Json* own = member(f.json, "timeline");
  if (!own) {
    const Json* base = member(f.json, "use");
    const std::string name = base && base->IsString() ? base->GetString() : "";
    // A slash and no hash means that the whole of another file is the root. A part has no timeline
    // to hand on.
    if (name.find('/') == name.npos || name.find('#') != name.npos) return nullptr;
    const std::string other = fullName({f.folder}, name);
    // Follows files that use one another as their root, and stops when one comes up again.
    if (std::count(using_.begin(), using_.end(), sceneName(other) + "#")) return nullptr;
    using_.push_back(sceneName(other) + "#");
    const File* used = open(other, "");
    return used ? timeline(*used) : nullptr;
  }
  const Fault wrong = fault(f, "timeline");
  auto t = std::make_shared<TimelineData>();
  if (!own->IsObject()) {
    wrong("it is an object of keys");
    // Returned even though it is empty: a timeline of its own, good or bad, hides that of the used
    // file.
    return t;
  }
  // Fetched ahead of the loop because tracks need the length, and the keys may stand in any order.
  const Json* frames = member(*own, "frames");
  if (frames && frames->IsInt() && frames->GetInt() >= 0) {
    t->frames = frames->GetInt();
  } else {
    wrong("\"frames\" says how long it is");
  }
  for (const auto& m : own->GetObject()) {
    const std::string key = m.name.GetString();
    if (key == "frames") continue;
    const bool known = key == "ranges" || key == "events" || key == "tracks";
    if (!known || !m.value.IsObject()) {
      wrong("unknown key or a value that it cannot have: \"" + key + "\"");
      continue;
    }
    for (const auto& one : m.value.GetObject()) {
      const std::string name = one.name.GetString();
      if (key == "tracks") readTrack(name, one.value, f, *t);
      if (key == "ranges" && !readRange(name, one.value, *t)) wrong("a range is [from, to]: \"" + name + "\"");
      if (key == "events" && !readEvent(name, one.value, *t)) wrong("an event is a frame's name: \"" + name + "\"");
    }
  }
  // Events may be written in any order; the stable sort keeps those of the same frame as they were
  // written.
  std::stable_sort(t->events.begin(), t->events.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  return t;
}

void SceneReader::readTrack(const std::string& path, const Json& track, const File& f, TimelineData& t) {
  const Fault wrong = fault(f, "timeline " + path);
  const Pattern pattern(path);
  if (!pattern.good()) return wrong("no path that a track can have");
  // One entry may move many nodes: "reels/x{0-4}" makes five tracks, each with its own i for the
  // names in its keys.
  spread(pattern, [&](const std::string& node, int i, int j, int, int) {
    Track one;
    // A dot means the root, whose path is empty.
    one.path = node == "." ? "" : node;
    if (track.IsString()) {
      addEffects(one, track.GetString(), t.frames, wrong);
    } else if (track.IsObject()) {
      const WrittenIn w{f.folder, i, j};
      addKeys(
          one, track, t.pictures, [&](std::string_view name) { return fullName(w, name); }, wrong);
    } else {
      wrong("a track is a list of effects or an object of keys");
    }
    t.tracks.push_back(std::move(one));
  });
}

}  // namespace

std::string sceneName(std::string_view name) {
  // The endings are tried in this order, so "a.json", "a.csb" and "a" are one scene with one cache
  // entry.
  for (const std::string_view ending : {".json", ".csb"}) {
    if (name.ends_with(ending)) name.remove_suffix(ending.size());
  }
  return std::string(name);
}

std::shared_ptr<const SceneData> readScene(std::string_view file) {
  return SceneReader().read(file);
}

}  // namespace engine
