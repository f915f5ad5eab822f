#pragma once

// The game's colours: single ones, and families of four (light, face, low side, outline).
#include <string>
#include <string_view>
#include <vector>

namespace art {

struct Color {
  double r = 0, g = 0, b = 0, a = 1;
  constexpr Color() = default;
  constexpr Color(double red, double green, double blue, double alpha = 1) : r(red), g(green), b(blue), a(alpha) {}
  constexpr Color(const char* hex) {  // "#rrggbb" or "#rrggbbaa"
    const auto digit = [](char c) { return c <= '9' ? c - '0' : (c | 32) - 'a' + 10; };
    const auto byte = [&](int i) { return (digit(hex[i]) * 16 + digit(hex[i + 1])) / 255.0; };
    r = byte(1), g = byte(3), b = byte(5);
    if (hex[7]) a = byte(7);
  }
};

Color mix(Color a, Color b, double t);
Color lit(Color c, double t);   // towards white
Color drk(Color c, double t);   // towards the night
Color deep(Color c, double t);  // darker and richer, keeping its hue
constexpr Color fade(Color c, double alpha) {
  return {c.r, c.g, c.b, c.a * alpha};
}

inline constexpr Color white{"#FFFFFF"}, ink9{"#0B1238"}, ink8{"#131C55"}, ink7{"#1E2C7C"}, ink6{"#2F45A8"},
    paper{"#FFF9EA"}, paper2{"#FBEBCB"}, paper3{"#E8CE9B"}, edge{"#C9AE7C"}, mint{"#4DE3B8"}, lemon{"#FFF3B0"},
    pink{"#FF6FA8"}, hollow{"#070C2A"}, quiet{"#9FB2F5"};

struct Family {
  Color a, b, c, d;
};
inline constexpr Family green{"#A6F38C", "#34C96B", "#0F9A55", "#06603B"},
    coral{"#FF9E86", "#FF5A5F", "#DB2B5B", "#8A1044"}, gold{"#FFF0A6", "#FFC833", "#F4930F", "#9A4700"},
    blue{"#8FD6FF", "#3E8BF0", "#2A5BCB", "#17317F"};
// A family's name, or any colour, which is then the face of a family made for it. Null: neither.
const Family* findFamily(std::string_view name);
std::string noFamily(std::string_view name);  // the complaint, with what there is
// "#…", a colour's or a family's name; behind it "+30" lightens, "-30" darkens and "/30" leaves 30 % of its opacity.
bool findColor(std::string_view name, Color& c);
Family familyOf(Color face);
std::string hexOf(Color c);

}  // namespace art
