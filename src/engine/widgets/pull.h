#pragma once

// How a touch pulls the content of a view along one axis, and how the content glides on. Shared by scroll and page
// views. Places and distances are points in the view's own coordinates.
namespace engine {

constexpr float kFlick = 8;    // points a frame that turn the page however short the way was
constexpr float kTurn = 0.3f;  // seconds that a page takes

class Pull {
 public:
  bool on() const { return on_; }
  bool by(int touchId) const { return on_ && touchId == touchId_; }
  // True when the touch pulls: from its tenth point on, or at once. `place` is where the content stands now.
  bool takes(int touchId, float moved, float place, bool atOnce = false);
  float place(float moved) const { return from_ + moved - slack_; }  // where the touch wants the content
  void shift(float by);                                              // the content was renumbered under the touch
  void frame(float place);                                           // once a frame, to know the speed
  float speed() const { return speed_; }                             // points a frame
  void letGo() { on_ = false; }

 private:
  bool on_ = false;
  int touchId_ = 0;
  float from_ = 0, slack_ = 0, before_ = 0, speed_ = 0;
};

// Content pulled over its end gives way less and less.
float softLimit(float place, float low, float high, float view);

class Glide {
 public:
  void start(float from, float to, float seconds, bool slowDown);
  // Runs out from a speed in points a frame, and comes to rest softly, at the limits at the latest.
  void runOut(float from, float speed, float low, float high);
  void stop() { on_ = false; }
  bool on() const { return on_; }
  float target() const { return to_; }
  float step(float dt);
  void shift(float by);

 private:
  bool on_ = false, slowDown_ = false;
  float from_ = 0, to_ = 0, time_ = 0, length_ = 0;
};

}  // namespace engine
