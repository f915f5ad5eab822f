#pragma once

// Sounds by id. A missing device or file never stops the game.
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Audio {
 public:
  struct Sound {
    int id = 0;
    std::string file{};
    bool loop = false;
    float seconds = 0;  // of one run
  };

  Audio();
  ~Audio();
  int play(std::string_view file, bool loop = false, float volume = 1);  // id from 0 on, or -1
  void stop(int id);
  void pause(int id);
  void resume(int id);
  bool playing(int id) const;       // a paused sound is not
  void setVolume(int id, float v);  // 0..1
  float volume(int id) const;
  std::vector<Sound> heard() const;  // all that play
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
