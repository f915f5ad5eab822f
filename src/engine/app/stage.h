#pragma once

// The stack of scenes. Switches are requests that come true at the end of the frame.
#include <vector>

#include "engine/nodes/node.h"

namespace engine {

class Scene : public Node {
 public:
  static Scene* create();
  bool init() override;
};

class Stage {
 public:
  bool run(Scene* s);  // the first scene
  bool push(Scene* s);
  bool replace(Scene* s);
  void pop();
  void popToRoot();
  Scene* running() const;
  void end();              // quits after this frame
  void setDesign(Size s);  // uniform scale, letterbox
  Size design() const;
  Size frame() const;  // window in pixels

 private:
  friend class Loop;
  friend class TouchDispatcher;
  std::vector<RefPtr<Scene>>& plan();  // begins with the present stack
  bool accepts(Scene* s);              // refused: none, or one that is already on the stack
  void drop(size_t keep);
  void switchNow();  // the seventh step of the frame
  void draw(Renderer& r);
  void clear();

  std::vector<RefPtr<Scene>> stack_, planned_;  // planned: the stack after this frame's requests
  std::vector<RefPtr<Scene>> left_;             // scenes that the requests took off the stack
  bool switching_ = false, ended_ = false;
  RefPtr<Scene> running_;
  Size design_{1334, 750}, frame_{1334, 750};
};
Stage& stage();

}  // namespace engine
