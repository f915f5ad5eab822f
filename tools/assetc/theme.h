#pragma once

// A machine's record: its colours, its motif and its actors.
#include <string>
#include <vector>

#include "assetc/kinds.h"

namespace art {

struct Theme {
  int kind = 0, stage = 0;  // stage: where the hero stands, 0 middle, 1 left, 2 right
  std::string title{}, motif = "hills", drape = "coral";
  std::vector<Color> sky{}, land{}, party{};
  Color glow = lemon, accent = gold.b, ink = ink9, cap = lemon, disc = lemon;
  bool hasDisc = false;
  double sunX = .5, sunY = .42;
  std::string hero{}, wild{}, bonus{};
  std::vector<std::string> side{}, set{};
};
Theme readTheme(Recipe& r);
// The paper scene over (0,0)-(w,h). k: size of small things; near: grass along the lower edge.
void landscape(Canvas& c, double w, double h, const Theme& t, double k = 1, int seed = 1, bool near = true);

}  // namespace art
