#pragma once

// A popup's title effect. The node belongs into a scene-file tree, its holder, whose child "spine" takes the skeleton:
// "start" once, then "loop".
#include <string>

#include "base/spine_wrapper.h"
#include "engine/anim/action.h"

class SpineEffectLayer : public engine::Node {
 public:
  virtual Node* createParent(const std::string& file);  // loads the holder
  Node* getParent() const { return holder_.get(); }  // the holder; the caller puts it on stage, and this node into it
  virtual engine::ActionPtr createSpine(const std::string& skeleton, const std::string& atlas);  // shows its target
  virtual bool clearSpineEffectNode();  // stops and hides all in the holder; false without one

 protected:
  void setHolder(Node* holder) { holder_ = holder; }
  // The skeleton in the holder's "spine"; null for an empty name.
  SpineWrapper* playSpine(const std::string& skeleton, const std::string& atlas, const std::string& start = "start",
                          const std::string& loop = "loop");

 private:
  engine::Weak<Node> holder_;  // not owned: it will own this node
};
