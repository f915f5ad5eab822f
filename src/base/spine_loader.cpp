#include "base/spine_loader.h"

#include <algorithm>

using engine::RefPtr;

bool SpineLoader::loadTexture(const std::string& key, const std::vector<std::string>& files) {
  if (key.empty() || files.empty()) return false;
  for (const std::string& file : files) {
    const RefPtr<engine::Texture> texture = engine::textures().load(file);
    if (!texture) return false;
    auto& held = groups_[key].textures;
    if (std::find(held.begin(), held.end(), texture) == held.end()) held.push_back(texture);
  }
  return true;
}

bool SpineLoader::loadSkeletonData(const std::string& key, const SpineSkeleton& entry, float) {
  if (!entry.atlas || !entry.atlas->cached) return true;  // read from its files each time
  if (!entry.atlas->textures.empty() && !loadTexture(key, entry.atlas->textures)) return false;
  return loadSkeletonData(key, entry.skeleton, entry.atlas->atlas);
}

bool SpineLoader::loadSkeletonData(const std::string& key, const std::string& skeleton, const std::string& atlas,
                                   float) {
  if (key.empty() || skeleton.empty() || atlas.empty()) return false;
  if (skeletons_.contains(skeleton)) return true;
  const RefPtr<engine::SkeletonData> data = engine::SkeletonData::load(skeleton, atlas);
  if (!data) return false;
  skeletons_[skeleton] = data;
  groups_[key].skeletons.insert(skeleton);
  return true;
}

engine::Skeleton* SpineLoader::createWithCache(const std::string&, const SpineSkeleton& entry, float scale) {
  if (!entry.atlas) return nullptr;
  const auto cached = skeletons_.find(entry.skeleton);
  if (entry.atlas->cached && cached != skeletons_.end()) return engine::Skeleton::create(cached->second.get());
  return createWithFile(entry.skeleton, entry.atlas->atlas, scale);
}

engine::Skeleton* SpineLoader::createWithFile(const std::string& skeleton, const std::string& atlas, float scale) {
  const RefPtr<engine::SkeletonData> data = engine::SkeletonData::load(skeleton, atlas);
  engine::Skeleton* node = data ? engine::Skeleton::create(data.get()) : nullptr;
  if (node) node->setScale(scale);
  return node;
}

void SpineLoader::unloadSkeletonData(const std::string& key) {
  const auto group = groups_.find(key);
  if (group == groups_.end()) return;
  for (const std::string& skeleton : group->second.skeletons) skeletons_.erase(skeleton);
  groups_.erase(group);
}
