// Keys between frames, and the table of ready-made effects.
#include "engine/anim/tracks.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>
#include <span>

#include "engine/anim/action.h"

namespace engine {

namespace {

constexpr std::pair<std::string_view, Tracked> kTracked[] = {
    {"x", Tracked::X},       {"y", Tracked::Y},         {"scale", Tracked::Scale},
    {"rot", Tracked::Rot},   {"alpha", Tracked::Alpha}, {"tint", Tracked::Tint},
    {"show", Tracked::Show}, {"pic", Tracked::Pic},     {"width", Tracked::Width},
};

constexpr std::string_view kCurves[] = {"In",      "Out",       "InOut",      "SineIn",   "SineInOut",
                                        "QuadIn",  "CubicOut",  "QuartOut",   "ExpoOut",  "CircOut",
                                        "BackOut", "BackInOut", "ElasticOut", "BounceIn", "BounceOut"};

constexpr int kStraight = -1;
constexpr int kOut = static_cast<int>(Curve::Out), kSwing = static_cast<int>(Curve::SineInOut);
constexpr int kFall = static_cast<int>(Curve::BounceOut);

struct Point {  // of an effect: when, in parts of a round, and how much
  float when = 0, value = 0;
  int curve = kStraight;
};

struct Effect {
  std::string_view name;
  Tracked what{};
  int round = 0;  // frames; as many whole rounds as fit the range. 0: one round, whatever it lasts
  std::array<Point, 6> points{};
  size_t count = 0;
};

constexpr Effect kEffects[] = {
    {"pop", Tracked::Scale, 0, {{{0, 0.1f}, {0.65f, 1.2f, kOut}, {1, 1, kSwing}}}, 3},
    {"pop", Tracked::Alpha, 0, {{{0, 0}, {0.5f, 255}}}, 2},
    {"pulse", Tracked::Scale, 54, {{{0, 1}, {0.5f, 1.05f, kSwing}, {1, 1, kSwing}}}, 3},
    {"blink", Tracked::Alpha, 30, {{{0, 255}, {0.5f, 60, kSwing}, {1, 255, kSwing}}}, 3},
    {"spin", Tracked::Rot, 0, {{{0, 0}, {1, 360}}}, 2},
    {"shake", Tracked::X, 20, {{{0, 0}, {0.2f, 9}, {0.4f, -8}, {0.6f, 6}, {0.8f, -4}, {1, 0}}}, 6},
    {"float", Tracked::Y, 120, {{{0, 0}, {0.5f, 10, kSwing}, {1, 0, kSwing}}}, 3},
    {"drop", Tracked::Y, 0, {{{0, 300}, {1, 0, kFall}}}, 2},
    {"glow", Tracked::Alpha, 40, {{{0, 130}, {0.5f, 255, kSwing}, {1, 130, kSwing}}}, 3},
    {"turn", Tracked::Rot, 120, {{{0, 0}, {1, 18}}}, 2},  // from one of twenty rays to the next
    {"swing", Tracked::Rot, 60, {{{0, 0}, {0.25f, 7, kOut}, {0.75f, -7, kSwing}, {1, 0, kSwing}}}, 4},
    {"hop", Tracked::Y, 36, {{{0, 0}, {0.4f, 18, kOut}, {1, 0, kFall}}}, 3},
    {"land", Tracked::Scale, 0, {{{0, 2.2f}, {0.55f, 0.92f}, {1, 1, kOut}}}, 3},
    {"land", Tracked::Alpha, 0, {{{0, 0}, {0.35f, 255}}}, 2},
    {"flash", Tracked::Alpha, 0, {{{0, 0}, {0.2f, 255}, {1, 0, kSwing}}}, 3},
    {"burst", Tracked::Scale, 0, {{{0, 0.6f}, {1, 1.8f, kOut}}}, 2},
    {"burst", Tracked::Alpha, 0, {{{0, 255}, {0.4f, 255}, {1, 0}}}, 3},
    {"rise", Tracked::Y, 0, {{{0, 0}, {1, 90, kOut}}}, 2},
    {"rise", Tracked::Alpha, 0, {{{0, 0}, {0.15f, 255}, {0.7f, 255}, {1, 0}}}, 4},
    {"open", Tracked::Y, 0, {{{0, 0}, {0.2f, -5}, {1, 46, kOut}}}, 3},  // a lid
    {"open", Tracked::Rot, 0, {{{0, 0}, {0.2f, 3}, {1, -24, kOut}}}, 3},
    {"fadein", Tracked::Alpha, 0, {{{0, 0}, {1, 255}}}, 2},
    {"fadeout", Tracked::Alpha, 0, {{{0, 255}, {1, 0}}}, 2},
};

Channel& channel(Track& t, Tracked what) {
  for (Channel& c : t.channels) {
    if (c.what == what) return c;
  }
  t.channels.push_back({what, {}});
  return t.channels.back();
}

void sortKeys(Track& t) {
  for (Channel& c : t.channels) {
    std::stable_sort(c.keys.begin(), c.keys.end(), [](const auto& a, const auto& b) { return a.frame < b.frame; });
  }
}

void addEffect(Track& t, const Effect& e, float from, float to) {
  Channel& c = channel(t, e.what);
  if (!c.keys.empty()) c.keys.push_back({from, c.keys.back().v});  // rests until its turn
  const float length = to - from;
  const float rounds = e.round ? std::max(1.0f, std::round(length / static_cast<float>(e.round))) : 1;
  for (float r = 0; r < rounds; ++r) {
    for (const Point& p : std::span(e.points).first(e.count)) {
      c.keys.push_back({from + length * (r + p.when) / rounds, {p.value}, p.curve});
    }
  }
}

std::string_view trimmed(std::string_view s) {
  while (!s.empty() && s.front() == ' ') s.remove_prefix(1);
  while (!s.empty() && s.back() == ' ') s.remove_suffix(1);
  return s;
}

bool frameRange(std::string_view text, float& from, float& to) {  // "20-80"
  int a = 0, b = 0;
  const char* end = text.data() + text.size();
  const auto first = std::from_chars(text.data(), end, a);
  if (first.ec != std::errc() || first.ptr == end || *first.ptr != '-') return false;
  const auto second = std::from_chars(first.ptr + 1, end, b);
  from = static_cast<float>(a);
  to = static_cast<float>(b);
  return second.ec == std::errc() && second.ptr == end && b >= a;
}

bool keyValue(Tracked what, const rapidjson::Value& v, TrackKey& key) {
  if (what == Tracked::Show) {
    key.v[0] = v.IsTrue();
    return v.IsBool();
  }
  if (what == Tracked::Tint) {
    Color c;
    if (!v.IsString() || !parseColor(v.GetString(), c)) return false;
    key.v = {float(c.r), float(c.g), float(c.b)};
    return true;
  }
  if (!v.IsNumber()) return false;
  key.v[0] = v.GetFloat();
  return true;
}

bool keyCurve(const rapidjson::Value& k, TrackKey& key) {
  if (k.Size() == 2) return true;
  if (k.Size() != 3 || !k[2].IsString()) return false;
  const auto found = std::find(std::begin(kCurves), std::end(kCurves), std::string_view(k[2].GetString()));
  key.curve = static_cast<int>(found - std::begin(kCurves));
  return found != std::end(kCurves);
}

}  // namespace

std::array<float, 3> Channel::at(float frame) const {
  if (frame < keys.front().frame) return keys.front().v;
  const auto next =
      std::upper_bound(keys.begin(), keys.end(), frame, [](float f, const TrackKey& k) { return f < k.frame; });
  const TrackKey& a = *(next - 1);
  if (next == keys.end() || what == Tracked::Show || what == Tracked::Pic) return a.v;
  float t = (frame - a.frame) / (next->frame - a.frame);
  if (next->curve != kStraight) t = bend(static_cast<Curve>(next->curve), t);
  return {std::lerp(a.v[0], next->v[0], t), std::lerp(a.v[1], next->v[1], t), std::lerp(a.v[2], next->v[2], t)};
}

void addEffects(Track& t, std::string_view effects, int frames, const Fault& fault) {
  while (!effects.empty()) {
    const size_t comma = std::min(effects.find(','), effects.size());
    const std::string_view one = trimmed(effects.substr(0, comma));
    effects.remove_prefix(std::min(comma + 1, effects.size()));
    const size_t space = std::min(one.find(' '), one.size());
    float from = 0, to = static_cast<float>(frames);
    const std::string_view name = one.substr(0, space), range = trimmed(one.substr(space));
    bool known = false;
    if (range.empty() || frameRange(range, from, to)) {
      for (const Effect& e : kEffects) {
        if (e.name != name) continue;
        addEffect(t, e, from, to);
        known = true;
      }
    }
    if (!known) fault("no such effect: \"" + std::string(one) + "\"");
  }
  sortKeys(t);
}

void addKeys(Track& t, const rapidjson::Value& keys, std::vector<std::string>& pictures,
             const std::function<std::string(std::string_view)>& picture, const Fault& fault) {
  for (const auto& m : keys.GetObject()) {
    const std::string name = m.name.GetString();
    const auto tracked =
        std::find_if(std::begin(kTracked), std::end(kTracked), [&](const auto& row) { return row.first == name; });
    if (tracked == std::end(kTracked) || !m.value.IsArray()) {
      fault("no keys that a track can have: \"" + name + "\"");
      continue;
    }
    for (const auto& k : m.value.GetArray()) {
      TrackKey key;
      bool good = k.IsArray() && k.Size() >= 2 && k[0].IsNumber() && keyCurve(k, key);
      if (good && tracked->second == Tracked::Pic) {
        good = k[1].IsString();
        key.v[0] = static_cast<float>(pictures.size());
        if (good) pictures.push_back(picture(k[1].GetString()));
      } else {
        good = good && keyValue(tracked->second, k[1], key);
      }
      if (good) key.frame = k[0].GetFloat();
      if (good) channel(t, tracked->second).keys.push_back(key);
      if (!good) fault("a key of \"" + name + "\" is not [frame, value, curve]");
    }
  }
  sortKeys(t);
}

Pose poseAt(const Track& t, float frame) {
  Pose p;
  for (const Channel& c : t.channels) {
    const float v = c.at(frame)[0];
    if (c.what == Tracked::X) p.move.x = v;
    if (c.what == Tracked::Y) p.move.y = v;
    if (c.what == Tracked::Scale) p.scale = v;
    if (c.what == Tracked::Rot) p.rot = v;
    if (c.what == Tracked::Alpha) p.alpha = v / 255;
  }
  return p;
}

bool parseColor(std::string_view text, Color& c) {
  if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
  text.remove_prefix(1);
  uint32_t v = 0;
  const auto end = std::from_chars(text.data(), text.data() + text.size(), v, 16);
  if (end.ec != std::errc() || end.ptr != text.data() + text.size()) return false;
  if (text.size() == 6) v = v << 8 | 0xff;
  c = {uint8_t(v >> 24), uint8_t(v >> 16), uint8_t(v >> 8), uint8_t(v)};
  return true;
}

}  // namespace engine
