#pragma once

// Brings every touch to those who want it: front to back, then on to whoever took it.
#include <map>
#include <memory>
#include <vector>

#include "engine/nodes/node.h"

namespace engine {

struct RawTouch;

class TouchDispatcher {
 public:
  void began(int touchId, Vec2 p);  // design points
  void moved(int touchId, Vec2 p);
  void ended(int touchId, Vec2 p);
  void cancelled(int touchId);
  void cancelAll();
  void wheel(Vec2 p, float points);  // scrolls the view that a drag from there would move
  bool closedByLast() const;         // whoever took the last touch has left the stage since

 private:
  enum class Phase { Moved, Ended, Cancelled };
  struct Holder {  // keeps nobody alive
    Weak<Node> node;
    std::weak_ptr<RawTouch> listener{};
    bool raw = false;  // false: the node's own touch functions
  };
  struct ActiveTouch {
    TouchInfo info;
    std::vector<Holder> holders;
    bool scrolling = false;  // a view has made the movement its own
  };
  struct Candidate {
    RefPtr<Node> node;
    bool hit = false;  // visible and under the touch
  };

  static void collect(Node* n, const Affine& parent, Vec2 p, bool reachable, std::vector<Candidate>& found);
  static bool offer(const Candidate& c, ActiveTouch& f);  // true: nobody further back sees the touch
  static bool hears(const Holder& h);
  static void tell(const Holder& h, Phase phase, const TouchInfo& info);
  static void letScroll(ActiveTouch& f);
  void finish(int touchId, Phase phase);

  std::map<int, ActiveTouch> touches_;
  Weak<Node> last_;
  bool taken_ = false;  // the last touch, by last_
};

}  // namespace engine
