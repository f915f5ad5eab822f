/*
 * Keeps a loaded scene file as shared data from which trees are built.
 */
#include "ui/designer_loader_util.h"

namespace DesignerLoaderUtil {

bool loadData(const std::string& file, Data& out) {
  const Data read = engine::SceneFile::load(file);
  // A failed read leaves `out` as it was.
  if (read) out = read;
  return static_cast<bool>(read);
}

engine::Node* createNode(const Data& data) {
  return data ? data->instance() : nullptr;
}

}  // namespace DesignerLoaderUtil
