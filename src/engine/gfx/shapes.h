#pragma once

// Convex shapes in pixels and how they are cut, for clips that no rectangle can express.
#include <SDL_render.h>

#include <vector>

namespace engine {

using Shape = std::vector<SDL_Vertex>;    // convex, in either direction
using Outline = std::vector<SDL_FPoint>;  // convex, clockwise on a screen whose y points downward

struct Bounds {
  float left = 0, top = 0, right = 0, bottom = 0;
};
Bounds boundsOf(const SDL_Vertex* v, size_t n);

void turnClockwise(Outline& o);
bool inside(const Outline& o, const SDL_Vertex* v, size_t n);
// What is left of the shape inside the outline, the rectangle. `spare` saves memory work between calls.
void cut(Shape& s, Shape& spare, const Outline& o);
void cut(Shape& s, Shape& spare, const Bounds& box);

}  // namespace engine
