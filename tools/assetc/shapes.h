#pragma once

// Outlines by name, and the finish that makes a thing of one: colour, material, bevel, shadow and lights.
#include "assetc/kinds.h"

namespace art {

Path outline(const std::string& name, Size s, double r);  // around (0,0); throws Fault

struct Material {
  std::string name = "none";
  double grain = 1, turn = 0;       // size and direction of its pattern
  Color second = fade(white, .85);  // of stripes, checks and dots
};
bool isMaterial(const std::string& name);
void drawMaterial(Canvas& c, const Bounds& area, const Material& m);  // light and shade over what is painted there

struct Finish {
  Paint fill{};
  Look look{};  // line, opacity, blur
  Material material{};
  double bevel = 0;  // below 0: a hollow
  double shadow = 0, gloss = 0, neon = 0;
  double bulbs = 0, bulbSize = 14;  // the first is their distance
  Color light = gold.b;             // of neon and bulbs
  bool holes = false;               // what the outline goes round twice is left out

  double margin() const;  // how far it reaches beyond the outline
  void draw(Canvas& c, const Path& p) const;
  void drawBulbs(Canvas& c, const Path& p) const;
};
Finish readFinish(Recipe& r, Finish start);

}  // namespace art
