#include "base/spine_wrapper.h"

#include "base/report.h"
#include "engine/io/files.h"

SpineWrapper* SpineWrapper::create() {
  return engine::make<SpineWrapper>();
}

SpineWrapper* SpineWrapper::create(const std::string& skeleton, const std::string& atlas) {
  SpineWrapper* w = skeleton.empty() || atlas.empty() ? nullptr : create();
  if (w) w->setSkeleton(skeleton, atlas);
  return w;
}

SpineWrapper* SpineWrapper::create(const std::string& key, const SpineSkeleton* entry) {
  SpineWrapper* w = key.empty() || !entry ? nullptr : create();
  if (!w) return nullptr;
  w->setSkeleton(key, *entry);
  if (!entry->skin.empty()) w->setSkin(entry->skin);
  return w;
}

SpineWrapper* SpineWrapper::create(const std::string& skeleton, const std::string& atlas, bool loop, Node* parent,
                                   const std::string& animation) {
  SpineWrapper* w = create(skeleton, atlas);
  if (!w || !parent) return w;
  parent->add(w);
  w->setAnimation(animation, loop);
  return w;
}

SpineWrapper* SpineWrapper::create(const std::string& skeleton, const std::string& atlas, Node* parent,
                                   const std::string& animation, float interval) {
  SpineWrapper* w = create(skeleton, atlas, interval <= 0, parent, animation);
  if (w && parent && interval > 0) {
    w->timers().every("spine", interval, [w, animation](float) { w->setAnimation(animation, false); });
  }
  return w;
}

SpineWrapper* SpineWrapper::create(const std::string& skeleton, const std::string& atlas, Node* parent,
                                   const std::string& start, const std::string& loop) {
  SpineWrapper* w = create(skeleton, atlas, false, parent, start);
  if (w && parent) w->addAnimation(loop, true);
  return w;
}

bool SpineWrapper::setSkeleton(const std::string& skeleton, const std::string& atlas) {
  if (skeleton.empty() || atlas.empty()) return false;
  if (!engine::files().exists(skeleton)) {
    reportRuntime(Severity::Error, "SpineWrapper::setSkeleton Not Found Skeleton: %s", skeleton.c_str());
    return false;
  }
  if (!engine::files().exists(atlas)) {
    reportRuntime(Severity::Error, "SpineWrapper::setSkeleton Not Found Atlas: %s", atlas.c_str());
    return false;
  }
  return hold(SpineLoader::getInstance()->createWithFile(skeleton, atlas));
}

bool SpineWrapper::setSkeleton(const std::string& key, const SpineSkeleton& entry) {
  if (hold(SpineLoader::getInstance()->createWithCache(key, entry))) return true;
  clear();
  return false;
}

bool SpineWrapper::hold(engine::Skeleton* node) {
  if (!node) return false;
  node->setPosition({0, 0});
  node->setVisible(false);  // until its first animation
  add(node);
  nodes_.push_back(node);
  return true;
}

SpineWrapper::Skeletons SpineWrapper::chosen(int index) const {
  if (index < 0) return nodes_;
  return getNode(index) ? Skeletons{getNode(index)} : Skeletons();
}

engine::Skeleton* SpineWrapper::getNode(int index) const {
  return index >= 0 && static_cast<size_t>(index) < nodes_.size() ? nodes_[static_cast<size_t>(index)].get() : nullptr;
}

void SpineWrapper::setSkin(const std::string& skin, int index) {
  for (const auto& node : chosen(index)) node->setSkin(skin);
}

void SpineWrapper::setAnimation(const std::string& name, bool loop, int index) {
  for (const auto& node : chosen(index)) {
    node->setVisible(true);
    node->play(name, loop);
  }
}

void SpineWrapper::addAnimation(const std::string& name, bool loop, int index) {
  for (const auto& node : chosen(index)) {
    node->setVisible(true);
    node->queue(name, loop);  // unknown to this skeleton: it stays as it is
  }
}

void SpineWrapper::stopSkeletonAnimation(int index) {
  if (index < 0) return clear();
  if (engine::Skeleton* node = getNode(index)) {
    node->removeFromParent();
    nodes_.erase(nodes_.begin() + index);
  }
}

void SpineWrapper::clear() {
  for (const auto& node : nodes_) node->removeFromParent();
  nodes_.clear();
}
