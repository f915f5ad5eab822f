#pragma once

// The cells of a reel: one symbol on its tinted tile, standing, winning, rolling.
#include "assetc/shapes.h"
#include "assetc/theme.h"

namespace art {

enum class Face { Top, Plain, Letter, Wild, Bonus, Bare };  // Bare: no tile under the picture
Face faceNamed(const std::string& name);                    // throws Fault

struct Tile {
  std::string shape = "rect";  // "none": the picture stands on the reel itself
  double r = 20, gap = 8;
  double scale = 1;  // of the picture on it
  Finish finish{};
  Color inset = fade(white, .75), rim = white;  // the line inside its edge; the edge around its picture
  Family label = coral;
};
Tile defaultTile(const Theme& t, Face face);
Tile readTile(Recipe r, Face face, Tile start);

struct Symbol {
  std::string name{}, picture{};  // an emoji, "coin", "gem", a letter or any short text
  int64_t id = 0;                 // 0: not of the model
  bool wild = false, scatter = false;
  Face face = Face::Plain;
  std::string label{};  // "WILD", "BONUS", "2X" along the lower edge
  double scale = 1;
  int tall = 1, frames = 8;
  std::string frameName = "_##";  // what follows the name: "#" is the frame's number from 1, "##" two digits from 00
  Tile tile{};
  const rapidjson::Value *drawn = nullptr, *ownTile = nullptr;  // in the record: a recipe for the picture, its "tile"
  std::string where{};

  std::string frame(int number) const;
};

// Whoever plays a part: an emoji, "coin", "gem", or letters as on the reels.
void actor(Canvas& c, const std::string& who, double x, double y, double width, double turn, const Rim& rim);
// `phase`: the moment of its winning hop from 0 to 1, or -1 standing; `roll`: drawn with a smear.
Piece symbolPiece(Size cell, const Theme& t, const Symbol& s, double phase = -1, bool roll = false);

}  // namespace art
