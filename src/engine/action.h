#pragma once

// Movements bound to a node: intervals, sequences, easings, frame animations.
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/node.h"

namespace engine {

class SpriteFrame;
class Animation;

class Action : public Ref {
 public:
  virtual ActionPtr clone() const = 0;
  Node* target() const { return target_; }

 protected:
  friend class ActionRunner;
  friend class Chain;  // actions that hold others
  // Its turn has come on this node; start values are read in the first step.
  virtual void begin(Node* n) { target_ = n; }
  // One pass. Answers the time left over when the action ended in it, or a negative number while it goes on.
  virtual float step(float dt) = 0;
  // Cut off by stopActions; called at most once and only between begin and end.
  virtual void halt() {}

  Node* target_ = nullptr;
};

// Base of the project's own actions.
class Interval : public Action {
 public:
  float seconds() const { return seconds_; }

 protected:
  bool init(float seconds);          // false: negative or not a number
  virtual void start() {}            // read start values from target()
  virtual void update(float t) = 0;  // 0 < t <= 1, exactly 1 on the last step
  virtual void stop() {}             // once: after the last update or when stopActions cuts it
  void begin(Node* n) override;
  float step(float dt) override;
  void halt() override;

 private:
  friend class Eased;
  float seconds_ = 0, elapsed_ = 0;
  bool started_ = false;
};

enum class Curve {
  In, Out, InOut, SineIn, SineInOut, QuadIn, CubicOut, QuartOut, ExpoOut, CircOut,
  BackOut, BackInOut, ElasticOut, BounceIn, BounceOut
};
float bend(Curve c, float t, float rate = 0);  // the curve's value; rate 0: the usual one

namespace act {
ActionPtr delay(float s);
ActionPtr call(std::function<void()> f);
ActionPtr show();
ActionPtr hide();
ActionPtr remove();  // removeFromParent
ActionPtr place(Vec2 p);
ActionPtr moveTo(float s, Vec2 p);
ActionPtr moveBy(float s, Vec2 d);
ActionPtr bezierTo(float s, Vec2 control1, Vec2 control2, Vec2 end);
ActionPtr scaleTo(float s, float f);
ActionPtr scaleTo(float s, float x, float y);
ActionPtr scaleBy(float s, float f);
ActionPtr rotateTo(float s, float deg);  // full turns are made
ActionPtr rotateBy(float s, float deg);
ActionPtr rotateYBy(float s, float deg);
ActionPtr fadeIn(float s);
ActionPtr fadeOut(float s);
ActionPtr fadeTo(float s, int opacity);
ActionPtr tintTo(float s, Color c);
ActionPtr blink(float s, int times);
ActionPtr animate(Animation* a);
ActionPtr animateBack(Animation* a);
ActionPtr ease(Curve c, ActionPtr inner, float rate = 0);  // 0: the usual rate
ActionPtr seq(std::vector<ActionPtr> steps);
ActionPtr together(std::vector<ActionPtr> all);
ActionPtr repeat(ActionPtr a, int times);
ActionPtr forever(ActionPtr a);
}  // namespace act

class Animation : public Ref {
 public:
  static Animation* create(std::vector<RefPtr<SpriteFrame>> frames, float secondsPerFrame, int loops = 1);
  const std::vector<RefPtr<SpriteFrame>>& frames() const { return frames_; }
  float secondsPerFrame() const { return secondsPerFrame_; }
  void setSecondsPerFrame(float s) { secondsPerFrame_ = s; }
  int loops() const { return loops_; }
  void setLoops(int n) { loops_ = n; }

 private:
  std::vector<RefPtr<SpriteFrame>> frames_;
  float secondsPerFrame_ = 0;
  int loops_ = 1;
};

class AnimationCache {
 public:
  void add(std::string name, Animation* a);  // replaces
  Animation* get(std::string_view name) const;
  void remove(std::string_view name);

 private:
  std::map<std::string, RefPtr<Animation>, std::less<>> all_;
};
AnimationCache& animations();

// Every running action, by node. The node's own functions (run, stopActions, pause) lead here.
class ActionRunner {
 public:
  void run(Node* n, const ActionPtr& a);
  void stopAll(Node* n);         // calls halt
  void forget(Node* n);          // clean-up: ends without halt
  void setPaused(Node* n, bool on);
  int count(const Node* n) const;
  void step(float dt);           // the fifth step of the frame
  void clear();

 private:
  struct Row {
    RefPtr<Node> node;  // kept alive while one of its callbacks runs
    std::vector<ActionPtr> actions;
    bool paused = false;
  };
  std::map<Node*, size_t> index_;
  std::vector<Row> rows_;  // in order of the first start
};
ActionRunner& actionRunner();

}  // namespace engine
