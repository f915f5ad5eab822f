#pragma once

// Scene files: trees of nodes and their timelines, written by hand as JSON.
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/anim/action.h"
#include "engine/nodes/node.h"

namespace engine {

struct SceneData;     // the resolved tree
struct TimelineData;  // its tracks

class SceneFile : public Ref {  // parsed once, cached by path
 public:
  static SceneFile* load(std::string_view file);  // null: missing, unreadable, other version
  Node* instance() const;                         // a new tree at each call

 private:
  friend class Timeline;
  std::shared_ptr<const SceneData> data_;
  int64_t modified_ = 0;  // a file that was replaced is read again
};
Node* loadScene(std::string_view file);     // both in one; null on failure
void dropSceneFile(std::string_view file);  // forgets the parsed file

// Moves the nodes below the one it runs on. `run` binds it, `play…` sets it going, in either order. It stays bound
// after its end and may play again; stopActions lets go of it where it stands. The first frame shows at once, time and
// callbacks begin with the next pass.
class Timeline : public Action {
 public:
  static Timeline* create(std::string_view file);  // null: no such file. A new one at each call
  void play(bool loop);                            // frame 0 to the end
  void playFrames(int from, int to, bool loop);
  void playRange(std::string_view name, bool loop);  // unknown name: nothing
  void pauseAt(int frame);
  void onLast(std::function<void()> f);  // null clears it
  void onFrame(std::function<void(std::string_view event)> f);
  void setSpeed(float factor);
  int frames() const;
  int rangeStart(std::string_view name) const;  // -1: unknown
  ActionPtr clone() const override;

 protected:
  Timeline();
  ~Timeline() override;
  void begin(Node* n) override;
  bool step(double& time) override;
  ActionPtr asStep() override;

 private:
  struct State;
  void set(int from, int to, bool playing, bool loop);
  void findNodes();
  void show();
  void nextRound();
  void tellEvents(double from, double to);
  std::unique_ptr<State> state_;
};

}  // namespace engine
