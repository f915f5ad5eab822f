#pragma once

// Plain values that every layer shares. Origin at the lower left, y upward; angles in degrees, clockwise.
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

struct Vec2 {
  float x = 0, y = 0;
  friend bool operator==(const Vec2&, const Vec2&) = default;
  friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend Vec2 operator*(Vec2 a, float f) { return {a.x * f, a.y * f}; }
};

struct Size {
  float w = 0, h = 0;
  friend bool operator==(const Size&, const Size&) = default;
};

struct Rect {
  float x = 0, y = 0, w = 0, h = 0;
  bool contains(Vec2 p) const { return p.x >= x && p.x <= x + w && p.y >= y && p.y <= y + h; }
  friend bool operator==(const Rect&, const Rect&) = default;
};

struct Color {
  uint8_t r = 255, g = 255, b = 255, a = 255;
  friend bool operator==(const Color&, const Color&) = default;
};

inline uint8_t byte(float v) {  // of a colour, as animations reckon it
  return static_cast<uint8_t>(std::lround(std::clamp(v, 0.0f, 255.0f)));
}

}  // namespace engine
