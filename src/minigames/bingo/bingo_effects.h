#pragma once

// Sounds, movies and timelines that all bingo screens use. Names count from the event's own folders.
#include <functional>
#include <string>

#include "engine/nodes/node.h"

namespace bingo {

int playEffectSound(const std::string& name, bool loop = false);  // its id; -1: sound is off
// Removed after `seconds`; 0: it stays.
void playMovie(engine::Node* on, const std::string& name, float seconds, engine::Vec2 at = {});
// Adds a scene file and plays its timeline once. `ended` comes also when the file is missing, then with null.
engine::Node* playScene(engine::Node* on, const std::string& name, engine::Vec2 at,
                        std::function<void(engine::Node*)> ended);

}  // namespace bingo
