// What things are made of. A material is only light and shade, so it suits any colour beneath it.
#include <cmath>
#include <random>

#include "assetc/shapes.h"

namespace art {

namespace {

Color dark(double alpha) {
  return {.08, .03, .08, alpha};
}
Color light(double alpha) {
  return fade(white, alpha);
}

// Paints textures around the origin; patterns may run past the plate's edges. `dice` starts from
// the same seed in each Plate, so the same sizes give the same pattern, and an added throw changes
// whatever is drawn after it.
struct Plate {  // from (-w, -h) to (w, h)
  Canvas& c;
  double w, h;
  Color second;
  std::mt19937 dice{5};

  double any(double from, double to) { return std::uniform_real_distribution<>(from, to)(dice); }
  Color shade(double most) {
    const double v = any(-most, most);
    return v < 0 ? dark(-v) : light(v);
  }
  // The middles of cells, from the bottom row up; every other row is moved by `shift` of a cell.
  void cells(double cw, double ch, double shift, const std::function<void(double, double)>& draw) {
    // Counted from the middle outwards; the 2 spare cells make up for the rounding down and the
    // shift. With w = 150 and cw = 64, i runs from -4 to 4. For a negative odd j, j & 1 is 1 as
    // well, where j % 2 would be -1 and move the row the other way.
    const int columns = static_cast<int>(w / cw) + 2, rows = static_cast<int>(h / ch) + 2;
    for (int j = rows; j >= -rows; --j)
      for (int i = -columns; i <= columns; ++i) draw((i + (j & 1) * shift) * cw, j * ch);
  }
  void block(const Path& p, double joint, double mottle) {
    // A flat tint first, so that neighbours differ, then the same light and shade on each with the
    // joint as its outline.
    c.path(p, shade(mottle));
    c.path(p, lin({light(.26), {light(0), .22}, {dark(0), .7}, dark(.18)}), {.stroke = dark(joint), .width = 2.6});
  }

  void none() {}
  void wood() {
    for (double y = -h; y < h; y += any(3, 9)) {
      Path p;
      p.m(-w, y);
      for (double x = -w; x < w; x += 120) p.q(x + 60, y + any(-4, 4), x + 120, y + any(-1.5, 1.5));
      c.line(p, any(0, 1) < .7 ? dark(any(.05, .17)) : light(.12), any(.8, 2.4));
    }
  }
  void planks() {
    wood();
    cells(300, 42, .5, [&](double x, double y) {
      block(box(x - 150, y - 21, 300, 42), .42, .09);
      for (const double side : {-139, 139}) c.c(x + side, y, 2.2, dark(.45));
    });
  }
  void logs() {
    wood();
    // A cell of 4 * w makes one unbroken log across the plate, from -2w to 2w; the other columns
    // fall outside it.
    cells(4 * w, 46, 0, [&](double x, double y) {
      c.rr(x - 2 * w, y - 23, 4 * w, 46, 0,
           lin({dark(.3), {light(.25), .25}, {light(0), .5}, {dark(.2), .85}, dark(.6)}));
    });
  }
  void brick() {
    cells(64, 28, .5, [&](double x, double y) { block(box(x - 32, y - 14, 64, 28, 3), .36, .13); });
  }
  void stone() {
    for (double y = -h, tall = 0; y < h; y += tall) {
      tall = any(38, 58);
      // Each row starts up to 60 left of the edge, so its upright joints are not tied to those of
      // the row above. `wide` is thrown in the body before the loop's step adds it.
      for (double x = -w - any(0, 60), wide = 0; x < w; x += wide) {
        wide = any(56, 120);
        block(box(x, y, wide, tall, any(7, 15)), .38, .13);
        for (int i = 0; i < 6; ++i) c.c(x + any(0, wide), y + any(0, tall), any(.8, 2.6), shade(.2));
      }
    }
  }
  void ice() {
    cells(116, 62, .5, [&](double x, double y) {
      const Path p = box(x - 56, y - 29, 112, 58, 11);
      c.rr(x - 58, y - 31, 116, 62, 10, {}, {.stroke = fade("#2A6FC0", .45), .width = 4});
      c.path(p, lin({light(any(.3, .65)), light(.05), fade("#3E9BF0", any(.1, .3))}),
             {.stroke = light(.7), .width = 1.5});
      c.line(Path().m(x - 46, y - 8).q(x - 46, y - 20, x - 32, y - 20).l(x - any(0, 24), y - 20), light(.85), 3.5);
    });
  }
  void marble() {
    // A vein drifts 11 to the right on average for 26 down, about .85 h over the height of 2h, so
    // the first ones start h left of the plate to fill its lower left corner.
    for (double x = -w - h; x < w + h; x += any(24, 80)) {
      Path p;
      p.m(x, -h);
      for (double y = -h, at = x; y < h; y += 26) p.l(at += any(-12, 34), y + 26);
      c.line(p, dark(.04), any(6, 14)), c.line(p, dark(any(.06, .18)), any(.6, 1.6));
    }
  }
  void metal() {
    c.rr(-w, -h, 2 * w, 2 * h, 0,
         lin({light(.1), {light(.6), .16}, {light(0), .38}, {dark(.3), .56}, {light(.4), .8}, dark(.25)}));
    for (double y = -h; y < h; y += any(1.5, 4)) c.rr(-w, y, 2 * w, .8, 0, shade(.08));
  }
  void stripes() {
    cells(80, 4 * h, 0, [&](double x, double y) { c.rr(x - 20, y - 2 * h, 40, 4 * h, 0, second); });
  }
  void cloth() {
    for (double x = -w, wide = 0; x < w; x += wide) {
      wide = std::round(any(26, 54));
      c.rr(x, -h, wide, 2 * h, 0, lin({dark(.3), light(0), light(.2), light(0), dark(.3)}, 0, 0, 1, 0));
    }
  }
  void glass() {
    for (double x = -w - h * .6; x < w + h; x += any(90, 200)) {
      const double wide = any(20, 54);
      for (const auto& [from, to] : {std::pair(x, x + wide), std::pair(x + wide + 9, x + wide + 17)})
        c.path(polygon({{from, h}, {to, h}, {to + h * 1.2, -h}, {from + h * 1.2, -h}}), lin({light(.3), light(.06)}));
    }
  }
  void scales() {
    cells(40, 22, .5, [&](double x, double y) {
      const Path p = Path().m(x - 20, y).a(20, 22, false, false, x + 20, y);
      c.path(p, lin({light(0), light(any(.08, .26))}), {.stroke = dark(.32), .width = 2});
    });
  }
  void honeycomb() {
    cells(48, 42, .5, [&](double x, double y) {
      // Rows are 42 apart though a hexagon is 56 high: its 14 high tip fits between two hexagons
      // of the next row, which is moved by half a cell.
      block(polygon({{x, y - 28}, {x + 24, y - 14}, {x + 24, y + 14}, {x, y + 28}, {x - 24, y + 14}, {x - 24, y - 14}}),
            .3, .1);
    });
  }
  void checks() {
    // A square fills half the width of its cell, and the shift of 32 puts the next row's squares
    // over the gaps, as on a chessboard.
    cells(64, 32, .5, [&](double x, double y) { c.rr(x - 16, y - 16, 32, 32, 0, second); });
  }
  void dots() {
    cells(36, 22, .5, [&](double x, double y) { c.c(x, y, 6, second); });
  }
  void straw() {
    cells(7, 22, .5, [&](double x, double y) {
      c.line(Path().m(x, y + any(-12, 0)).l(x + any(-5, 5), y + any(16, 32)), shade(.3), 1.8);
    });
  }
  void leaves() {
    const Path leaf = outline("leaf", {22, 38}, 0);
    cells(24, 18, .5, [&](double x, double y) {
      c.at(x + any(-7, 7), y + any(-7, 7), any(-70, 70), 1, 1,
           [&] { c.path(leaf, shade(.2), {.stroke = dark(.16), .width = 1.2}); });
    });
  }
};

// isMaterial and drawMaterial both go by this table, so a new texture needs a method and an entry
// here.
const std::map<std::string, void (Plate::*)()> kMaterials = {
    {"none", &Plate::none},       {"wood", &Plate::wood},           {"planks", &Plate::planks},
    {"logs", &Plate::logs},       {"brick", &Plate::brick},         {"stone", &Plate::stone},
    {"ice", &Plate::ice},         {"marble", &Plate::marble},       {"metal", &Plate::metal},
    {"stripes", &Plate::stripes}, {"cloth", &Plate::cloth},         {"glass", &Plate::glass},
    {"scales", &Plate::scales},   {"honeycomb", &Plate::honeycomb}, {"checks", &Plate::checks},
    {"dots", &Plate::dots},       {"straw", &Plate::straw},         {"leaves", &Plate::leaves}};

}  // namespace

bool isMaterial(const std::string& name) {
  return kMaterials.count(name);
}

void drawMaterial(Canvas& c, const Bounds& b, const Material& m) {
  if (b.w <= 0 || b.h <= 0) return;
  // The plate must still cover the bounds when turned, so it takes half the size of the box around
  // them along the turned axes, divided by the grain, as the canvas scales by it. Bounds of 200 by
  // 100 at 90 degrees and grain 2 give w = 25 and h = 50. The grain must not be 0.
  const double across = std::abs(std::cos(m.turn * M_PI / 180)), up = std::abs(std::sin(m.turn * M_PI / 180));
  Plate s{c, (b.w * across + b.h * up) / 2 / m.grain, (b.w * up + b.h * across) / 2 / m.grain, m.second};
  // at() throws std::out_of_range for a name that is not in the table; isMaterial tells
  // beforehand.
  c.at(b.x + b.w / 2, b.y + b.h / 2, m.turn, m.grain, m.grain, [&] { (s.*kMaterials.at(m.name))(); });
}

}  // namespace art
