#pragma once

// A node that holds skeleton animations and drives them together. An index picks one of them, in the order of adding; a
// negative index means all; one past the end does nothing.
#include <string>
#include <vector>

#include "base/spine_loader.h"

class SpineWrapper : public engine::Node {
 public:
  using Skeletons = std::vector<engine::RefPtr<engine::Skeleton>>;

  static SpineWrapper* create();  // empty
  // Missing files leave it empty; only an empty name gives null.
  static SpineWrapper* create(const std::string& skeleton, const std::string& atlas);
  static SpineWrapper* create(const std::string& key, const SpineSkeleton* entry);
  // The same, put into a parent and started. Without a parent nothing starts.
  static SpineWrapper* create(const std::string& skeleton, const std::string& atlas, bool loop, Node* parent,
                              const std::string& animation);
  static SpineWrapper* create(const std::string& skeleton, const std::string& atlas, Node* parent,
                              const std::string& animation, float interval);  // once every interval; 0: looping
  static SpineWrapper* create(const std::string& skeleton, const std::string& atlas, Node* parent,
                              const std::string& start, const std::string& loop);  // once, then looping

  virtual bool setSkeleton(const std::string& skeleton, const std::string& atlas);
  virtual bool setSkeleton(const std::string& key, const SpineSkeleton& entry);
  virtual void setSkin(const std::string& skin, int index = -1);
  virtual void setAnimation(const std::string& name, bool loop, int index = -1);  // at once
  virtual void addAnimation(const std::string& name, bool loop, int index = -1);  // after the present one
  virtual void clear();

  engine::Skeleton* getNode(int index) const;  // null past the end
  const Skeletons& getNodes() const { return nodes_; }

  // ---- kept for others: the game itself calls none of these ----
  virtual void stopSkeletonAnimation(int index = -1);  // takes the node away

 private:
  bool hold(engine::Skeleton* node);
  Skeletons chosen(int index) const;

  Skeletons nodes_;
};
