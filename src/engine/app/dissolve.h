#pragma once

namespace engine {

// What is on stage now fades over what takes its place in this frame. Scenes do so by themselves. It costs no time:
// touches reach what has come.
void dissolve(float seconds = 0.4f);

}  // namespace engine
