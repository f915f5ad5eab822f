#pragma once

// Brings every finger to those who want it: front to back, then on to whoever took it.
#include <map>
#include <memory>
#include <vector>

#include "engine/nodes/node.h"

namespace engine {

struct RawTouch;

class TouchDispatcher {
 public:
  void began(int finger, Vec2 p);  // design points
  void moved(int finger, Vec2 p);
  void ended(int finger, Vec2 p);
  void cancelled(int finger);
  void cancelAll();

 private:
  enum class Phase { Moved, Ended, Cancelled };
  struct Holder {  // keeps nobody alive
    Weak<Node> node;
    std::weak_ptr<RawTouch> listener{};
    bool raw = false;  // false: the node's own touch functions
  };
  struct Finger {
    TouchInfo info;
    std::vector<Holder> holders;
    bool scrolling = false;  // a view has made the movement its own
  };
  struct Candidate {
    RefPtr<Node> node;
    bool hit = false;  // visible and under the finger
  };

  static void collect(Node* n, const Affine& parent, Vec2 p, bool reachable, std::vector<Candidate>& found);
  static bool offer(const Candidate& c, Finger& f);  // true: nobody further back sees the finger
  static bool hears(const Holder& h);
  static void tell(const Holder& h, Phase phase, const TouchInfo& info);
  static void letScroll(Finger& f);
  void finish(int finger, Phase phase);

  std::map<int, Finger> fingers_;
};

}  // namespace engine
