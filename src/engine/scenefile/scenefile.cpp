// Scene files by path: read once, built as often as wanted.
#include "engine/scenefile/scenefile.h"

#include "engine/core/log.h"
#include "engine/gfx/picture.h"
#include "engine/io/files.h"
#include "engine/nodes/home.h"
#include "engine/scenefile/scene_data.h"

namespace engine {

namespace {

using Cache = std::map<std::string, RefPtr<SceneFile>, std::less<>>;
// Made on first use and not deleted, so no destructor runs at exit while other statics are going
// down.
Cache& cache() {
  static Cache* c = new Cache;
  return *c;
}

void addSheets(const SceneData& scene) {
  for (const std::string& s : scene.sheets) {
    const std::string file = s + ".plist";
    // A sheet known to be missing is tried again once its file exists; until then it costs neither
    // a load nor another log line.
    if (scene.missing.contains(s) && !files().exists(file)) continue;
    if (!frames().addSheet(file) && scene.missing.insert(s).second) {
      logf("scene file %s: no sheet \"%s\"", scene.file.c_str(), s.c_str());
    }
  }
}

std::string pathOf(std::string_view file) {
  return files().find(sceneName(file) + ".json");
}

}  // namespace

SceneFile* SceneFile::load(std::string_view file) {
  const std::string path = pathOf(file);
  // Taken before the file is read: if it changes meanwhile, the older time is stored and the next
  // load reads it again.
  const int64_t modified = files().modified(path);
  const auto known = cache().find(path);
  if (known != cache().end() && known->second->modified_ == modified) {
    addSheets(*known->second->data_);  // whoever cleared up may have removed them
    return known->second.get();
  }
  const auto data = readScene(file);
  if (!data) return nullptr;
  addSheets(*data);
  const auto made = RefPtr<SceneFile>::adopt(new SceneFile);
  made->data_ = data;
  made->modified_ = modified;
  // Replaces an outdated entry. The cache holds the reference, and the returned pointer is
  // borrowed from it.
  return cache().insert_or_assign(path, made).first->second.get();
}

Node* SceneFile::instance() const {
  // Repeated here because a SceneFile may be kept for long after load, and the sheets may have
  // been removed since.
  addSheets(*data_);
  Node* root = buildScene(*data_);
  rememberTree(root, data_);
  return root;
}

Node* loadScene(std::string_view file) {
  const SceneFile* scene = SceneFile::load(file);
  return scene ? scene->instance() : nullptr;
}

void dropSceneFile(std::string_view file) {
  const std::string path = pathOf(file);
  if (!path.empty()) cache().erase(path);
}

}  // namespace engine
