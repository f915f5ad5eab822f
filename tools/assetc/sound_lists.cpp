// A machine's list of sounds, one line each: a shared sound by its name, or a recipe of its own.
#include "assetc/sound_lists.h"

#include <algorithm>
#include <map>

#include "assetc/build.h"
#include "assetc/catalogue.h"
#include "assetc/kinds.h"
#include "assetc/scenes.h"

namespace art {

namespace {

const std::string kShared = "common/sound/";

// Turns one machine's lines into the members of its list and the jobs for what it brings along.
// Recipes gather in known_, the shared ones first, so that an equal recipe finds the file that
// already has it; shared_ is where the machine's own begin. The job is held by reference and must
// outlive this object.
class SoundList {
 public:
  explicit SoundList(const Job& list) : list_(list) {
    std::vector<std::string> faults;  // told where that record is made
    readRecord(kShared + "sounds.art", readFile(sourceOf(kShared + "sounds.art")), known_, faults);
    shared_ = known_.size();
  }

  void add(const std::string& ids, const rapidjson::Value& line) {
    std::istringstream all(ids);
    // Line and word are counted so that addFile can tell ids written side by side from those that
    // one word expands to.
    ++place_.line, place_.word = 0;
    for (std::string id; all >> id; ++place_.word) {
      const std::vector<Job> sounds = expandName(id, line);
      // A tune under several numbers is cut into its phrases, which play in turn.
      if (line.IsObject() && line.HasMember("tune") && sounds.size() > 1)
        addPhrases(sounds);
      else
        for (const Job& sound : sounds) addFile(sound.name, fileOf(sound));
    }
  }

  // known_ only grows at its end, so whatever lies from shared_ on was put there by keep.
  std::vector<Job> own() const { return {known_.begin() + static_cast<long>(shared_), known_.end()}; }
  std::string object() const { return files_.object(); }

 private:
  std::string folder() const { return list_.machine() + "/sound/"; }

  // What is drawn at random, comes in turn or goes by what has landed shall not sound the same, unless it is written
  // so.
  void addFile(const std::string& id, const std::string& file) {
    std::string stem = id;
    std::erase_if(stem, ::isdigit);
    // try_emplace leaves the first place standing. The same stem and file pass only from another
    // word of the same line: "a1 a2" has words 0 and 1, while one word that expands to a1 and a2
    // gives 0 twice and is refused, as is a repeat on a later line.
    const auto [other, first] = numbers_.try_emplace({stem, file}, place_);
    if (!first && (other->second.line != place_.line || other->second.word == place_.word))
      throw Fault(id + " sounds like another number: use {i}, or write \"a1 a2\" if it may");
    files_.add(id, quote(file));
  }

  void addPhrases(const std::vector<Job>& sounds) {
    Job tune = sounds[0];
    // The names go into the recipe's own document, so they are copied with its allocator.
    auto& memory = tune.recipe->GetAllocator();
    rapidjson::Value names(rapidjson::kArrayType);
    const auto addName = [&](const std::string& name) {
      names.PushBack(rapidjson::Value(name, memory), memory);
      addFile(name, folder() + name + ".ogg");
    };
    for (const Job& sound : sounds) addName(sound.name);
    if (sounds[0].name.starts_with("reel_spin")) addName("reel_end");
    tune.recipe->AddMember("phrases", names, memory);
    keep(tune);
  }

  std::string fileOf(const Job& sound) {
    const rapidjson::Value& v = *sound.recipe;
    // A string looks for a name under kShared, an object for any equal recipe kept so far, the
    // machine's own included. RapidJSON compares objects whatever the order of their members.
    const auto same = std::ranges::find_if(
        known_, [&](const Job& j) { return v.IsString() ? j.name == kShared + v.GetString() : *j.recipe == v; });
    if (same != known_.end()) return same->name + ".ogg";
    if (v.IsString()) throw Fault(sound.name + ": no such shared sound: " + v.GetString());
    const std::string kind = kindOf(v);
    if (kind != "sound" && kind != "tune") throw Fault(sound.name + " is no \"sound\" or \"tune\"");
    return keep(sound) + ".ogg";
  }

  std::string keep(const Job& sound) {
    known_.push_back({folder() + sound.name, list_.record, sound.recipe});
    return known_.back().name;
  }

  struct Place {
    int line = 0, word = 0;
  };

  const Job& list_;
  std::vector<Job> known_;  // equal recipes share a file
  size_t shared_ = 0;
  Members files_;
  Place place_;
  std::map<std::pair<std::string, std::string>, Place> numbers_;  // by name without its number, and file
};

Files writeSoundList(Recipe& r, const std::string& name) {
  const std::string machine = name.substr(0, name.find('/'));
  return {{machine + "/sound/" + machine + ".plist", writeJson(*r.get("soundList"))}};
}

}  // namespace

void splitSoundLists(std::vector<Job>& jobs, std::vector<std::string>& faults) {
  // Kept apart until the end, as jobs must not grow while erase_if walks through it.
  std::vector<Job> sounds;
  std::erase_if(jobs, [&](Job& job) {
    if (!job.recipe->HasMember("sounds")) return false;
    try {
      const CatalogueEntry* machine = catalogueEntry(job.machine());
      const auto& lines = (*job.recipe)["sounds"];
      if (!machine || !lines.IsObject()) throw Fault("\"sounds\" is an object of ids, in a machine's folder");
      SoundList list(job);
      for (const auto& line : lines.GetObject()) list.add(line.name.GetString(), line.value);
      // Reached only when every line went through: a fault in one of them drops the list, and none
      // of its sounds are handed on.
      for (Job& own : list.own()) sounds.push_back(std::move(own));
      const auto made = std::make_shared<rapidjson::Document>(
          parseJson(join("{\"soundList\":{\"name\":", quote(machine->title), ",\"path\":", quote(machine->path),
                         ",\"sound\":", list.object(), "}}")));
      // The job keeps its place, now with a recipe of the kind soundList, which writeSoundList
      // turns into the plist.
      job.recipe = made;
      return false;
    } catch (const Fault& f) {
      faults.push_back(job.record + ": " + f.what());
      return true;
    }
  });
  std::ranges::move(sounds, std::back_inserter(jobs));
}

void addSoundLists(Kinds& k) {
  k["soundList"] = {.files = writeSoundList};
}

}  // namespace art
