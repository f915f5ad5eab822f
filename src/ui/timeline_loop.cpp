#include "ui/timeline_loop.h"

#include "engine/scenefile/scenefile.h"

void loopTimeline(engine::Node* node, std::string_view sceneFile) {
  engine::Timeline* movement = engine::Timeline::create(sceneFile);
  if (!movement) return;
  node->run(movement);
  movement->play(true);
}
