// A machine's list of sounds, one line each: a shared sound by its name, or a recipe of its own.
#include <algorithm>

#include "assetc/build.h"
#include "assetc/catalogue.h"
#include "assetc/records.h"
#include "assetc/scenes.h"

namespace art {

namespace {

const std::string kShared = "common/sound/";

// The sounds that have a file already; equal recipes get the same one.
class SoundFiles {
 public:
  SoundFiles() {
    std::vector<std::string> faults;  // told where that record is made
    readRecord(kShared + "sounds.art", readFile(sourceOf(kShared + "sounds.art")), known_, faults);
  }

  std::string fileOf(const Job& sound, const std::string& folder) {
    const rapidjson::Value& v = *sound.recipe;
    const auto same = std::ranges::find_if(
        known_, [&](const Job& j) { return v.IsString() ? j.name == kShared + v.GetString() : *j.recipe == v; });
    if (same != known_.end()) return same->name + ".ogg";
    if (v.IsString()) throw Fault(sound.name + ": no such shared sound: " + v.GetString());
    const std::string kind = kindOf(v);
    if (kind != "sound" && kind != "music") throw Fault(sound.name + " is no \"sound\" or \"music\"");
    Recipe r(v, folder);
    made.merge(kinds().at(kind).files(r, folder + sound.name));
    r.checkAllRead();
    known_.push_back({folder + sound.name, "", sound.recipe});
    return folder + sound.name + ".ogg";
  }

  Files made;

 private:
  std::vector<Job> known_;
};

Files makeSoundList(Recipe& r, const std::string& name) {
  const CatalogueEntry* machine = catalogueEntry(name.substr(0, name.find('/')));
  const auto* lines = r.get("sounds");
  if (!machine || !lines->IsObject()) throw Fault("\"sounds\" is an object of ids, in a machine's folder");
  const std::string folder = machine->path + "/sound/";
  SoundFiles files;
  Members list;
  for (const auto& line : lines->GetObject()) {
    std::istringstream ids(line.name.GetString());
    for (std::string id; ids >> id;)
      for (const Job& sound : expandName(id, line.value)) list.add(sound.name, quote(files.fileOf(sound, folder)));
  }
  files.made[folder + machine->path + ".plist"] =
      join("{\"name\":", quote(machine->title), ",\"path\":", quote(machine->path), ",\"sound\":", list.object(), "}");
  return files.made;
}

}  // namespace

void addSoundLists(Kinds& k) {
  k["sounds"] = {.files = makeSoundList};
}

}  // namespace art
