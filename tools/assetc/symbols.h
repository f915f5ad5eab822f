#pragma once

// The cells of a reel: one symbol on its tinted tile, standing, winning, rolling.
#include "assetc/image.h"
#include "assetc/theme.h"

namespace art {

enum class Face { Top, Plain, Letter, Wild, Bonus, Bare };  // Bare: no tile under the picture

struct Symbol {
  std::string name, picture;  // an emoji, "coin", "gem", a letter or any short text
  Face face = Face::Plain;
  std::string label{};  // "WILD", "BONUS", "2X" along the lower edge
  double scale = 1;
};

// Whoever plays a part: an emoji, "coin", "gem", or letters as on the reels.
void actor(Canvas& c, const std::string& who, double x, double y, double width, double turn, const Rim& rim);
// `win` from 0 to 1: how far it hops and glows; `roll`: drawn with a smear.
void cell(Canvas& c, double w, double h, const Theme& t, const Symbol& s, double win = 0, bool roll = false);

}  // namespace art
