#include "assetc/color.h"

#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <map>
#include <mutex>

namespace art {

Color mix(Color a, Color b, double t) {
  return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}
Color lit(Color c, double t) {
  return mix(c, {1, 1, 1, c.a}, t);
}
Color drk(Color c, double t) {
  return mix(c, fade(ink9, c.a), t);
}

Color deep(Color c, double t) {
  const auto part = [t](double v) { return std::pow(v, 1 + 1.2 * t) * (1 - .85 * t); };
  return {part(c.r), part(c.g), part(c.b), c.a};
}

Family familyOf(Color face) {
  return {lit(face, .45), face, deep(face, .22), deep(face, .58)};
}

std::string hexOf(Color c) {
  const auto byte = [](double v) { return static_cast<unsigned char>(std::lround(v * 255)); };
  char text[16];
  std::snprintf(text, sizeof text, "#%02X%02X%02X%02X", byte(c.r), byte(c.g), byte(c.b), byte(c.a));
  return std::string(text, c.a < 1 ? 9 : 7);
}

static const std::map<std::string_view, Family>& families() {
  static const std::map<std::string_view, Family> all = {
      {"green", green},
      {"coral", coral},
      {"gold", gold},
      {"blue", blue},
      {"mint", {"#B6F7DF", "#3FD3AC", "#139C84", "#07594F"}},
      {"pink", {"#FFB3D1", "#FF6FA8", "#D93E86", "#861B56"}},
      {"ink", {"#5268C9", "#2F45A8", "#1E2C7C", "#0E1747"}},
      {"plum", {"#CDA8FF", "#9A63E0", "#6A35B0", "#3B1670"}},
      {"dim", {"#C9CBDC", "#9BA0BC", "#757B9C", "#474C6C"}},
      {"paper", {"#FFFFFF", "#FFF9EA", "#FBEBCB", "#C9AE7C"}},
      {"wood", {"#E0A468", "#B0713A", "#7C4722", "#4A2710"}},
      {"bronze", {"#F4B184", "#CE7A48", "#94492A", "#542412"}},
      {"silver", {"#FFFFFF", "#C6D2E8", "#8C9CC0", "#46547C"}},
      {"dark", {"#2C3F9F", "#131C55", "#0B1238", "#070C2A"}},
  };
  return all;
}

static const Family* namedFamily(std::string_view name) {
  const auto it = families().find(name);
  return it == families().end() ? nullptr : &it->second;
}

std::string noFamily(std::string_view name) {
  std::string text = "no such colour family: \"" + std::string(name) + "\"; there are ";
  for (const auto& [known, colors] : families()) text += std::string(known) + ", ";
  return text + "and any colour, such as \"#3FD3AC\"";
}

const Family* findFamily(std::string_view name) {
  if (const Family* f = namedFamily(name)) return f;
  Color face;
  if (!findColor(name, face)) return nullptr;
  static std::mutex mutex;
  static std::map<std::string, Family> made;
  const std::lock_guard lock(mutex);
  return &made.try_emplace(std::string(name), familyOf(face)).first->second;
}

bool findColor(std::string_view name, Color& c) {
  if (const size_t sign = name.find_last_of("+-/"); sign != name.npos) {
    unsigned percent = 0;
    const auto read = std::from_chars(name.data() + sign + 1, name.data() + name.size(), percent);
    if (read.ec != std::errc() || read.ptr != name.data() + name.size() || percent > 100) return false;
    if (!findColor(name.substr(0, sign), c)) return false;
    c = (name[sign] == '+' ? lit : name[sign] == '-' ? deep : fade)(c, percent / 100.);
    return true;
  }
  static const std::map<std::string_view, Color> all = {
      {"white", white}, {"black", "#000000"}, {"ink9", ink9},      {"ink8", ink8},     {"ink7", ink7},
      {"ink6", ink6},   {"paper", paper},     {"paper2", paper2},  {"paper3", paper3}, {"edge", edge},
      {"mint", mint},   {"lemon", lemon},     {"text", "#4A4F86"}, {"quiet", quiet},   {"none", {0, 0, 0, 0}}};
  if (!name.empty() && name[0] == '#') {
    if (name.size() == 4) return findColor(std::string{'#', name[1], name[1], name[2], name[2], name[3], name[3]}, c);
    if (name.size() != 7 && name.size() != 9) return false;
    for (char d : name.substr(1))
      if (!std::isxdigit(static_cast<unsigned char>(d))) return false;
    c = Color(std::string(name).c_str());
    return true;
  }
  if (const auto it = all.find(name); it != all.end()) return c = it->second, true;
  const Family* f = namedFamily(name);
  if (f) c = f->b;
  return f != nullptr;
}

}  // namespace art
