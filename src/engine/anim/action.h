#pragma once

// Movements bound to a node: intervals, sequences, easings, frame animations.
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/nodes/node.h"

namespace engine {

class SpriteFrame;
class Animation;

class Action : public Ref {
 public:
  virtual ActionPtr clone() const = 0;
  Node* target() const { return target_; }  // null while it runs on no node

 protected:
  friend class ActionRunner;
  friend class Chain;  // actions that hold others
  // Its turn has come on this node; start values are read in the first step.
  virtual void begin(Node* n) {
    target_ = n;
    ++turn_;
  }
  // One pass: takes what it needs of `time` (seconds) and leaves the rest. True when it has ended.
  virtual bool step(double& time) = 0;
  // Cut off by stopActions, between begin and end.
  virtual void halt() {}
  // It has ended, was cut off or lost its node: nothing of that node may be touched any more.
  virtual void drop() {
    target_ = nullptr;
    ++turn_;
  }
  // Seconds of the whole action as far as known before it runs; easings bend it.
  virtual double length() const { return 0; }
  // As a step of another action. A timeline only starts at its turn and then goes on by itself.
  virtual ActionPtr asStep() { return this; }

  Node* target_ = nullptr;
  // Grows whenever the action begins, is cut or ends. A step that finds another number after a callback was stopped
  // or started anew in it and keeps its hands off.
  unsigned turn_ = 0;
};

// Base of the project's own actions.
class Interval : public Action {
 public:
  float seconds() const { return seconds_; }

 protected:
  bool init(float seconds);                               // false: negative or not a number
  void setSeconds(float seconds) { seconds_ = seconds; }  // in start(): a length known only when its turn comes
  virtual void start() {}                                 // read start values from target()
  virtual void update(float t) = 0;                       // 0 < t <= 1, exactly 1 on the last step
  // Once: after the last update, or when stopActions cuts it, which may be before start().
  virtual void stop() {}
  void begin(Node* n) override;
  bool step(double& time) override;
  void halt() override;
  double length() const override { return seconds_; }

 private:
  friend class Eased;
  float seconds_ = 0;
  double elapsed_ = 0;
  bool started_ = false, open_ = false;  // open: begun, and stop() not yet called
};

enum class Curve {
  In,
  Out,
  InOut,
  SineIn,
  SineInOut,
  QuadIn,
  CubicOut,
  QuartOut,
  ExpoOut,
  CircOut,
  BackOut,
  BackInOut,
  ElasticOut,
  BounceIn,
  BounceOut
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

// Every running action, by node. The node leads here:
//   run, stopActions, runningActions  ->  run, stopAll, count
//   enter (before its hooks), resume  ->  setPaused(this, false)
//   exit, pause                       ->  setPaused(this, true)
//   cleanup and the destructor        ->  forget (the destructor too: work may have been given off stage)
class ActionRunner {
 public:
  void run(Node* n, const ActionPtr& a);  // waits while the node is off stage or paused
  void stopAll(Node* n);                  // calls halt
  void forget(Node* n);                   // ends without halt
  void setPaused(Node* n, bool on);
  int count(const Node* n) const;
  void step(float dt);  // the fifth step of the frame
  void clear();

 private:
  struct Slot {
    ActionPtr action;
    unsigned pass = 0;  // the pass in or after which it was started
  };
  struct Row {
    Node* node = nullptr;  // null: forgotten
    std::vector<Slot> slots;
    bool paused = false;
    unsigned woken = 0;  // the pass in or after which the node came on stage
    int busy = 0;        // somebody walks over the slots: they are emptied, not erased
  };
  Row* rowOf(const Node* n) const;
  void stepRow(Row& row, float dt);
  static void tidy(Row& row);

  std::unordered_map<const Node*, Row*> index_;
  std::vector<std::unique_ptr<Row>> rows_;  // in order of the first start; removed only after a pass
  unsigned pass_ = 0;
  bool stepping_ = false;
};
ActionRunner& actionRunner();

}  // namespace engine
