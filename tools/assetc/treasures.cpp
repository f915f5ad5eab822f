// Coins, gems, vaults, quills, the wheel: the drawn things of the game.
#include <algorithm>
#include <cmath>

#include "assetc/parts.h"

namespace art {

const Family gemPink{"#FFC4E0", "#FF7DB6", "#E63C8F", "#A31C66"};

// The coin is drawn around the origin and placed by the transform, whose squash flattens only its
// height, so a tilted coin keeps its full width.
void coin(Canvas& c, double x, double y, double r, double turn, double squash, const Shadow& shadow) {
  c.layer({.shadow = shadow}, disc(x, y, r * 1.12), 2, [&] {
    c.at(x, y, turn, 1, squash, [&] {
      // The dark disc lies 7% of r lower than the face, so a crescent of it shows below as the
      // coin's thickness: 7 units at r = 100.
      c.c(0, r * .07, r, gold.d);
      c.c(0, 0, r, lin({gold.a, gold.b, gold.c}));
      c.c(0, 0, r * .79, lin({gold.c, gold.b}));
      c.c(0, r * .03, r * .74, lin({gold.b, "#FFD75E"}));
      c.text(0, r * .05, "Q", r * 1.22, "#FFF3B8", {.font = "joy"});
      c.text(0, 0, "Q", r * 1.22, "#D97A08", {.font = "joy"});
      // The gleam follows a circle concentric with the coin, as .62 on both axes is about .88 from
      // the centre. Below an r of about 14 its width stays at 1.
      c.line(Path().m(-r * .62, -r * .62).a(r * .88, r * .88, false, true, r * .1, -r * .87), white,
             std::max(1., r * .07), {.opacity = .85});
    });
  });
}

void gem(Canvas& c, double x, double y, double r, const Family& f, const Shadow& shadow) {
  const double k = r / 50;
  c.layer({.shadow = shadow}, disc(x, y, r * 1.1), 2, [&] {
    c.at(x, y, 0, k, k, [&] {
      // The shape is written for a half width of 50, so r = 25 draws it at half size, stroke
      // included. The facets share its corners and cover the inner half of the stroke; a corner
      // moved here must move in the facets that meet there.
      c.path(Path("M-30 -36L30 -36L50 -8L0 46L-50 -8Z"), f.b, {.stroke = f.d, .width = 5});
      c.path(Path("M-30 -36L-50 -8L-22 -8Z"), f.a);
      c.path(Path("M-30 -36L0 -36L-22 -8Z"), f.b);
      c.path(Path("M0 -36L-22 -8L22 -8Z"), lit(f.a, .55));
      c.path(Path("M0 -36L30 -36L22 -8Z"), f.b);
      c.path(Path("M30 -36L50 -8L22 -8Z"), f.c);
      c.path(Path("M-50 -8L-22 -8L0 46Z"), f.b);
      c.path(Path("M-22 -8L22 -8L0 46Z"), lit(f.b, .18));
      c.path(Path("M22 -8L50 -8L0 46Z"), f.d);
    });
  });
}

// Coins go from the bottom up, each covering part of the one below. With r = 10 a coin is 3 thick,
// so four of them put the top face 12 above y.
void stack(Canvas& c, double x, double y, double r, int n) {
  const double q = .40, thick = r * .30;
  double cx = x, cy = y;
  for (int i = 0; i < n; ++i) {
    // The sway depends on i alone and stays within 5% of r, so a stack comes out the same in every
    // drawing.
    cx = x + std::sin(i * 1.9) * r * .05, cy = y - i * thick;
    c.path(Path().m(cx - r, cy - thick).l(cx - r, cy).a(r, r * q, false, false, cx + r, cy).l(cx + r, cy - thick).z(),
           lin({gold.c, gold.b, "#FFE27A", gold.b, "#D97A08"}, 0, 0, 1, 0), {.stroke = fade(gold.d, .7), .width = 1.2});
    c.path(disc(cx, cy - thick, r, r * q), lin({gold.a, gold.b}), {.stroke = fade(gold.d, .55), .width = 1});
  }
  // After the loop cx and cy still belong to the last coin, so only the top one gets the inset and
  // the star, which q flattens into the plane of the face.
  c.path(disc(cx, cy - thick, r * .78, r * q * .78), lin({gold.c, gold.b}));
  c.at(cx, cy - thick, 0, 1, q, [&] { c.path(star5(0, 0, r * .52), "#D97A08"); });
}

namespace {

void vaultBody(Canvas& c, double x, double y, double w, double h, const Family& f) {
  // The feet come first because the body hides their upper part; they reach 6% of h below it.
  for (const double q : {.14, .70}) c.rr(x + w * q, y + h * .92, w * .16, h * .14, 4, f.d);
  c.rr(x, y + 4, w, h, w * .2, f.d, {.shadow = sh(4, 8, .5)});
  c.rr(x, y, w, h, w * .2, lin({f.a, f.b, f.c}));
  c.rr(x + w * .11, y + h * .12, w * .78, h * .76, w * .13, fade(f.d, .55));
}

void vaultDoor(Canvas& c, double x, double y, double w, double h, const Family& f) {
  c.rr(x + w * .13, y + h * .15, w * .74, h * .72, w * .12, lin({f.b, f.a, f.b}));
  for (const double px : {.2, .8})
    for (const double py : {.22, .8}) c.c(x + w * px, y + h * py, w * .035, fade(f.d, .7));
  const double cx = x + w * .5, cy = y + h * .51, q = w * .25;
  // Three bars through the centre make six spokes 60 degrees apart; the .5 is in radians and tilts
  // them by about 29 degrees.
  for (int i = 0; i < 3; ++i) {
    const double a = M_PI * i / 3 + .5;
    c.line(Path().m(cx - q * std::cos(a), cy - q * std::sin(a)).l(cx + q * std::cos(a), cy + q * std::sin(a)), f.d,
           w * .06);
  }
  c.c(cx, cy, w * .17, f.d);
  c.c(cx, cy, w * .14, lin({f.a, f.b, f.c}));
  c.path(star5(cx, cy, w * .085), f.d);
}

}  // namespace

void vault(Canvas& c, double x, double y, double w, const Family& f, bool glow, bool open) {
  const double h = w * .92;
  if (glow) c.c(x + w / 2, y + h / 2, w * .86, rad({fade(lemon, .95), fade(gold.b, .5), fade(gold.b, 0)}));
  vaultBody(c, x, y, w, h, f);
  if (!open) return vaultDoor(c, x, y, w, h, f);
  // The opening has the same rectangle as the panel in vaultDoor, so the two have to change
  // together.
  c.rr(x + w * .13, y + h * .15, w * .74, h * .72, w * .12, rad({lemon, gold.c, f.d}));
  for (const double q : {.3, .7}) stack(c, x + w * q, y + h * .74, w * .13, 7);
  stack(c, x + w * .5, y + h * .82, w * .13, 4);
  // The negative scale mirrors the door and narrows it: with w = 100 its slab runs from x + 12 to
  // about x - 16.
  c.at(x + w * .12, y, 0, -.34, 1, [&] {  // it has swung out to the left
    c.rr(0, h * .08, w * .82, h * .84, w * .13, f.d, {.shadow = sh(4, 8, .5)});
    vaultDoor(c, -w * .09, 0, w, h, f);
  });
}

void quill(Canvas& c, double x, double y, double k, double turn, const Family& f, Color shaft, bool nib,
           const Shadow& shadow) {
  static const Path left("M2-38C-15-54-29-78-33-104L-17-110L-36-124C-39-164-24-204 10-240L4-38Z");
  static const Path right(
      "M2-38C15-48 27-64 31-86L17-88L34-102C37-120 37-138 35-152L20-151L36-168C34-194 27-218 10-240Z");
  // The point (x, y) is the tip, about which the feather turns. Its far end lies some 240 units
  // away, so a radius of 250 holds it at any turn.
  c.layer({.shadow = shadow}, disc(x, y, 250 * k), 2, [&] {
    c.at(x, y, turn, k, k, [&] {
      c.path(left, lin({f.a, f.b}, 1, 0, 0, 1));
      c.path(right, lin({f.b, f.c}, 0, 0, 1, 1));
      for (int i = 0; i < 9; ++i) {
        // The sine makes the side strokes longest near the middle: about 30 units wide at i = 4,
        // but 13 at i = 0.
        const double y0 = -56 - i * 18, q = std::sin((i + 1.6) / 11 * M_PI);
        c.line(Path().m(2, y0).q(-12 * q, y0 - 10, -30 * q, y0 - 26), fade(f.c, .38), 1.9);
        c.line(Path().m(3, y0).q(14 * q, y0 - 10, 30 * q, y0 - 26), fade(f.a, .50), 1.9);
      }
      c.line(Path("M0 -16Q2 -130 6 -228"), shaft, 4.2);
      // This leaves only the inner drawing, so the layer is still finished; the shaft then ends 16
      // units short of the tip.
      if (!nib) return;
      c.path(Path("M0 0L-6.5 -20L-3.5 -34L3.5 -34L6.5 -20Z"), lin({gold.a, gold.b, gold.c}, 0, 0, 1, 0));
      c.line(Path("M0 -4L0 -20"), gold.d, 1.4);
    });
  });
}

void wheel(Canvas& c, double x, double y, double r, const std::vector<std::string>& labels,
           const std::vector<std::string>& families, double turn, bool rim, bool hub) {
  const int n = static_cast<int>(labels.size());
  // Half a sector is taken off so that the first label's middle points straight up at turn 0:
  // eight labels start at -112.5 degrees, and the first sector is centred on -90.
  const double start = turn * M_PI / 180 - M_PI / 2 - M_PI / n;
  if (rim) {
    c.c(x, y + 5 * r / 118, r, gold.d, {.shadow = sh(6, 16, .5)});
    c.c(x, y, r, lin({gold.a, gold.b, gold.c}), {.stroke = paper, .width = 3});
  }
  const double in = rim ? r * .87 : r;
  c.c(x, y, in + (rim ? 2 : 0), gold.d);
  // Up to 12 labels keep the full size; 24 get half of it.
  const double px = r * .155 * std::min(1., 12. / n);
  for (int i = 0; i < n; ++i) {
    // Families repeat in order and need at least one name. With two families and seven labels, the
    // last sector has the same colours as the first beside it.
    const std::string& name = families[i % families.size()];
    const Family& f = *findFamily(name);
    const double a0 = start + 2 * M_PI * i / n, a1 = start + 2 * M_PI * (i + 1) / n;
    c.path(Path()
               .m(x, y)
               .l(x + in * std::cos(a0), y + in * std::sin(a0))
               .a(in, in, n == 1, true, x + in * std::cos(a1), y + in * std::sin(a1))
               .z(),
           rad({{f.a, .25}, {f.b, .75}, {f.c, 1}}, x, y, in, true), {.stroke = paper, .width = 2});
    // This is the mean of both edges in degrees, so the x axis runs along the sector's middle and
    // the label reads outwards.
    c.at(x, y, (a0 + a1) * 90 / M_PI, 1, 1, [&] {
      if (hasIcon(labels[i]))
        icon(c, labels[i], r * .66, 0, r * .22);
      else
        c.text(r * .66, 0, labels[i], px, white,
               {.stroke = name == "gold" ? Color("#8A3C00") : f.d, .width = px * .23});
    });
  }
  for (int i = 0; rim && i < 20; ++i) {
    const double a = start + 2 * M_PI * i / 20;
    c.c(x + r * .935 * std::cos(a), y + r * .935 * std::sin(a), r * .03, i % 2 ? white : Color("#FFE27A"),
        {.stroke = gold.c, .width = 1});
  }
  if (hub) coin(c, x, y, r * .24, 0, 1, sh(2, 6, .5));
}

// Each ray fills a share of its slot: 12 rays with a share of .5 are 15 degrees wide with gaps as
// wide. Here turn is in radians, while wheel takes degrees.
void raysOf(Canvas& c, double x, double y, double r, int n, const Paint& color, double opacity, double share,
            double turn) {
  for (int i = 0; i < n; ++i) {
    const double a0 = 2 * M_PI * i / n + turn, a1 = a0 + 2 * M_PI / n * share;
    c.path(
        Path().m(x, y).l(x + r * std::cos(a0), y + r * std::sin(a0)).l(x + r * std::cos(a1), y + r * std::sin(a1)).z(),
        color, {.opacity = opacity});
  }
}

}  // namespace art
