// The bends that movements follow: each maps 0 to 0 and 1 to 1, some swing past the end.
#include <cmath>
#include <numbers>

#include "engine/anim/action.h"

namespace engine {

namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kBack = 1.70158f;  // swings 10 % past the end

float backIn(float t, float s) {
  return t * t * ((s + 1) * t - s);
}

float bounceOut(float t) {
  constexpr float k = 7.5625f, w = 2.75f;
  if (t < 1 / w) return k * t * t;
  if (t < 2 / w) return k * (t - 1.5f / w) * (t - 1.5f / w) + 0.75f;
  if (t < 2.5f / w) return k * (t - 2.25f / w) * (t - 2.25f / w) + 0.9375f;
  return k * (t - 2.625f / w) * (t - 2.625f / w) + 0.984375f;
}

float powerInOut(float t, float rate) {
  return t < 0.5f ? 0.5f * std::pow(2 * t, rate) : 1 - 0.5f * std::pow(2 - 2 * t, rate);
}

float backInOut(float t) {
  constexpr float s = kBack * 1.525f;
  return t < 0.5f ? 0.5f * backIn(2 * t, s) : 1 - 0.5f * backIn(2 - 2 * t, s);
}

float elasticOut(float t, float period) {
  return std::pow(2.0f, -10 * t) * std::sin((t - period / 4) * 2 * kPi / period) + 1;
}

}  // namespace

float bend(Curve c, float t, float rate) {
  if (t <= 0) return 0;
  if (t >= 1) return 1;
  if (!(rate > 0)) rate = c == Curve::ElasticOut ? 0.3f : 2;
  switch (c) {
    case Curve::In:
      return std::pow(t, rate);
    case Curve::Out:
      return std::pow(t, 1 / rate);
    case Curve::InOut:
      return powerInOut(t, rate);
    case Curve::SineIn:
      return 1 - std::cos(t * kPi / 2);
    case Curve::SineInOut:
      return 0.5f * (1 - std::cos(t * kPi));
    case Curve::QuadIn:
      return t * t;
    case Curve::CubicOut:
      return 1 - std::pow(1 - t, 3.0f);
    case Curve::QuartOut:
      return 1 - std::pow(1 - t, 4.0f);
    case Curve::ExpoOut:
      return 1 - std::pow(2.0f, -10 * t);
    case Curve::CircOut:
      return std::sqrt(1 - (1 - t) * (1 - t));
    case Curve::BackOut:
      return 1 - backIn(1 - t, kBack);
    case Curve::BackInOut:
      return backInOut(t);
    case Curve::ElasticOut:
      return elasticOut(t, rate);
    case Curve::BounceIn:
      return 1 - bounceOut(1 - t);
    case Curve::BounceOut:
      return bounceOut(t);
  }
  return t;
}

}  // namespace engine
