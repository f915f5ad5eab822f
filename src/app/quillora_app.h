#pragma once

// The game as the engine sees it: start, to the background and back.
#include <cstdint>

#include "engine/app/app.h"

class QuilloraApp : public engine::App {
 public:
  ~QuilloraApp() override;
  bool launch() override;
  void background() override;
  void foreground() override;

  // The design whose shape is nearer to the frame's; a 3:2 frame gets the wide one.
  static bool prefersTall(engine::Size frame);
  static bool takeDesign();  // for the stage; true: the tall one

 private:
  int64_t left_ = 0;  // milliseconds; 0: the game is in front
};
