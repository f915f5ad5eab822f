#include "base/paths.h"

#include "engine/io/files.h"

std::string getWritablePath(const std::string& sub) {
  std::string path = engine::files().writable();
  if (path.empty()) return path;
  if (path.back() != '/') path += '/';
  path += sub;
  if (path.back() != '/') path += '/';
  return path;
}

bool createResourcePath(const std::string& sub) {
  const std::string path = sub.empty() ? "" : getWritablePath(sub);
  return !path.empty() && (engine::files().isFolder(path) || engine::files().makeFolder(path));
}

bool setResourcePath(const std::string& sub) {
  if (!createResourcePath(sub)) return false;
  engine::files().addSearchPath(getWritablePath(sub), true);
  return true;
}

std::string getFullPath(const std::string& base, const std::string& relative) {
  if (base.empty()) return relative;
  return base + (base.ends_with('/') ? "" : "/") + relative.substr(relative.starts_with('/') ? 1 : 0);
}

bool isExistResource(const std::string& base, const std::string& relative) {
  return relative.empty() || engine::files().exists(getFullPath(base, relative));
}
