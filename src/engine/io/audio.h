#pragma once

// Sounds by id. A missing device or file never stops the game.
#include <memory>
#include <string_view>

namespace engine {

class Audio {
 public:
  Audio();
  ~Audio();
  int play(std::string_view file, bool loop = false, float volume = 1);  // id from 0 on, or -1
  void stop(int id);
  void pause(int id);
  void resume(int id);
  bool playing(int id) const;       // a paused sound is not
  void setVolume(int id, float v);  // 0..1
  float volume(int id) const;
  void dropCache();

  // For the loop: headless uses no device, and sounds end by game time.
  void setHeadless(bool on);
  void step(float dt);  // first step of the frame: ended sounds
  void stopAll();

 private:
  struct State;
  std::unique_ptr<State> state_;
};
Audio& audio();

}  // namespace engine
