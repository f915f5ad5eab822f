// Cutting goes edge by edge: the corners on the inner side stay, new ones appear where a side crosses the edge.
#include "engine/gfx/shapes.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

struct Edge {  // inside is where a x + b y + c >= 0
  float a, b, c;
  float operator()(SDL_FPoint p) const { return a * p.x + b * p.y + c; }
};

Edge edgeBetween(SDL_FPoint from, SDL_FPoint to) {
  const float a = from.y - to.y, b = to.x - from.x;
  return {a, b, -(a * from.x + b * from.y)};
}

SDL_Vertex between(const SDL_Vertex& p, const SDL_Vertex& q, float t) {
  const auto mix = [t](float x, float y) { return x + (y - x) * t; };
  const auto channel = [&](Uint8 x, Uint8 y) { return static_cast<Uint8>(std::lround(mix(x, y))); };
  return {{mix(p.position.x, q.position.x), mix(p.position.y, q.position.y)},
          {channel(p.color.r, q.color.r), channel(p.color.g, q.color.g), channel(p.color.b, q.color.b),
           channel(p.color.a, q.color.a)},
          {mix(p.tex_coord.x, q.tex_coord.x), mix(p.tex_coord.y, q.tex_coord.y)}};
}

void cut(Shape& s, Shape& spare, const Edge& edge) {
  if (std::all_of(s.begin(), s.end(), [&](const SDL_Vertex& v) { return edge(v.position) >= 0; })) return;
  spare.clear();
  for (size_t i = 0; i < s.size(); ++i) {
    const SDL_Vertex &from = s[i], &to = s[(i + 1) % s.size()];
    const float a = edge(from.position), b = edge(to.position);
    if (a >= 0) spare.push_back(from);
    if ((a > 0 && b < 0) || (a < 0 && b > 0)) spare.push_back(between(from, to, a / (a - b)));
  }
  s.swap(spare);
}

}  // namespace

Bounds boundsOf(const SDL_Vertex* v, size_t n) {
  Bounds b{v->position.x, v->position.y, v->position.x, v->position.y};
  for (size_t i = 1; i < n; ++i) {
    const SDL_FPoint p = v[i].position;
    b = {std::min(b.left, p.x), std::min(b.top, p.y), std::max(b.right, p.x), std::max(b.bottom, p.y)};
  }
  return b;
}

void turnClockwise(Outline& o) {
  float area = 0;
  for (size_t i = 0; i < o.size(); ++i) {
    const SDL_FPoint p = o[i], q = o[(i + 1) % o.size()];
    area += p.x * q.y - q.x * p.y;
  }
  if (area < 0) std::reverse(o.begin(), o.end());
}

bool inside(const Outline& o, const SDL_Vertex* v, size_t n) {
  for (size_t i = 0; i < o.size(); ++i) {
    const Edge edge = edgeBetween(o[i], o[(i + 1) % o.size()]);
    for (size_t k = 0; k < n; ++k) {
      if (edge(v[k].position) < 0) return false;
    }
  }
  return true;
}

void cut(Shape& s, Shape& spare, const Outline& o) {
  for (size_t i = 0; i < o.size() && !s.empty(); ++i) cut(s, spare, edgeBetween(o[i], o[(i + 1) % o.size()]));
}

void cut(Shape& s, Shape& spare, const Bounds& box) {
  const Edge edges[] = {{1, 0, -box.left}, {-1, 0, box.right}, {0, 1, -box.top}, {0, -1, box.bottom}};
  for (const Edge& edge : edges) cut(s, spare, edge);
}

}  // namespace engine
