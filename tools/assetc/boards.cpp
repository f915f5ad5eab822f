// What other things stand on: popup boards, cards, panels, the bars of the screen, curtains.
#include <cmath>
#include <random>

#include "assetc/kinds.h"
#include "assetc/parts.h"

namespace art {

// Centred on (cx, cy). The tails and their folds come first, so that the band covers their inner
// ends. They reach .62 h past each end and .24 h below: for 372 by 72 that is about 45 and 17.
// makeRibbon's margins use the same two factors and must change with them.
void ribbon(Canvas& c, double cx, double cy, double w, double h, const Family& f, const std::string& text, double px) {
  const double x = cx - w / 2, y = cy - h / 2;
  // The sign mirrors one tail to both sides. The point at .30 h, between two at .62 h, cuts the
  // notch.
  for (const int s : {-1, 1}) {
    const double e = cx + s * w / 2;
    c.path(Path()
               .m(e - s * h * .55, y + h * .24)
               .l(e + s * h * .62, y + h * .24)
               .l(e + s * h * .30, y + h * .74)
               .l(e + s * h * .62, y + h * 1.24)
               .l(e - s * h * .55, y + h * 1.24)
               .z(),
           f.c, {.shadow = sh(3, 6, .3)});
    // The dark triangle between the band's lower edge and the tail reads as the cloth folding
    // behind.
    c.path(Path().m(e - s * h * .55, y + h).l(e, y + h).l(e - s * h * .55, y + h * 1.24).z(), f.d);
  }
  c.rr(x, y, w, h, 7, lin({f.a, {f.b, .4}, f.c}), {.shadow = sh(4, 8, .35)});
  c.line(Path().m(x + 8, y + 4).l(x + w - 8, y + 4), fade(white, .6), 2);
  c.text(cx, cy, text, px, white, {.font = "joy", .stroke = f.d, .width = px * .2});
}

// (x, y) is the top corner at the side where the curtain hangs. When flipped it grows to the left
// of x, so the caller gives the right edge.
void curtain(Canvas& c, double x, double y, double w, double h, bool flip,
             const Family& f) {  // tied at 62 % of its height
  c.layer({.shadow = sh(4, 12, .45)}, [&] {
    c.at(x, y, 0, flip ? -1 : 1, 1, [&] {
      // Full width at the top, .26 w where it is tied and .46 w at the hem.
      c.path(Path()
                 .m(0, 0)
                 .l(w, 0)
                 .c(w * .98, h * .30, w * .62, h * .52, w * .26, h * .62)
                 .c(w * .46, h * .74, w * .50, h * .88, w * .46, h)
                 .l(0, h)
                 .z(),
             lin({f.d, f.b, f.c, f.b, f.c, f.a, f.b}, 0, 0, 1, 0));
      const Color fold = fade(f.d, .34);
      // Each t is a fold's place along the top. At the tie the folds are squeezed together: .18
      // lands at .086 w and .74 at .198 w, all within the .26 w of the cloth there.
      for (const double t : {.18, .36, .55, .74}) {
        const double knot = w * (.05 + t * .20);
        c.path(Path()
                   .m(w * t, 0)
                   .c(w * t, h * .30, w * (t * .5 + .06), h * .5, knot, h * .62)
                   .c(w * (t * .3 + .03), h * .5, w * (t + .06), h * .30, w * (t + .09), 0)
                   .z(),
               fold);
        // The lower half starts and ends at the same knot, so the two halves of a fold meet
        // without a gap.
        c.path(Path()
                   .m(knot, h * .62)
                   .c(w * (t * .36 + .08), h * .78, w * (t * .42 + .08), h * .9, w * (t * .42 + .06), h)
                   .l(w * (t * .42 + .11), h)
                   .c(w * (t * .46 + .12), h * .86, w * (t * .36 + .12), h * .74, knot, h * .62)
                   .z(),
               fold);
      }
      // Drawn last, to cover the points where the folds meet. It sticks out a little on both sides
      // of the cloth, from -2 to .30 w.
      c.path(Path()
                 .m(-2, h * .585)
                 .q(w * .16, h * .63, w * .30, h * .60)
                 .l(w * .30, h * .645)
                 .q(w * .16, h * .68, -2, h * .635)
                 .z(),
             lin({gold.a, gold.b, gold.c}), {.stroke = gold.d, .width = 1});
    });
  });
}

// Every scallop is straight down to .55 h and then half an ellipse .45 h deep, so the lowest point
// lies exactly at h. With n at 0 nothing is drawn.
void valance(Canvas& c, double x, double y, double w, double h, int n, const Family& f) {
  const double q = w / n;
  c.layer({.shadow = sh(4, 10, .4)}, [&] {
    for (int i = 0; i < n; ++i) {
      const double l = x + q * i, r = l + q, b = y + h * .55;
      c.path(Path().m(l, y).l(r, y).l(r, b).a(q / 2, h * .45, false, true, l, b).z(), lin({f.c, i % 2 ? f.b : f.a}));
      // The trim runs from left to right and the filled edge from right to left, so the sweep flag
      // is turned round to give the same arc.
      c.line(Path().m(l, b).a(q / 2, h * .45, false, false, r, b), gold.b, 3);
    }
  });
}

// All measures inside are for a radius of 58 and are scaled by r / 58.
void closeSeal(Canvas& c, double x, double y, double r, const Family& f, const std::string& sign) {
  const double k = r / 58;
  c.at(x, y, 0, k, k, [&] {
    c.path(burst(0, 0, 58, 14, .90), f.d, {.stroke = f.d, .width = 4, .shadow = sh(6, 14, .45)});
    // The face lies 4 higher and is a little smaller, which leaves the dark shape below it as a
    // rim.
    c.path(burst(0, -4, 56, 14, .90), lin({f.a, f.b, f.c}), {.stroke = f.b, .width = 3});
    c.c(0, -4, 39, lin({f.c, f.b}), {.stroke = fade(white, .45), .width = 2.5});
    // One byte is drawn as a letter, anything longer is the name of an icon, and an empty sign
    // leaves the seal plain. A letter that takes more than one byte in UTF-8 would therefore be
    // looked up as an icon.
    if (sign.size() == 1)
      c.text(0, -4, sign, 58, white, {.font = "joy", .stroke = f.d, .width = 6});
    else if (!sign.empty())
      icon(c, sign, 0, -4, 44);
  });
}

namespace {

// As in the other makers here that draw from a recipe, the values are read at once and the drawing
// function keeps copies, so it doesn't refer to the recipe when it runs later.
Piece makeStage(Recipe& r) {
  const Size s = r.size("stage", {846, 664});
  const Family f = r.family("family", "gold"), cloth = r.family("cloth", "coral");
  const bool frill = r.flag("valance", true);
  const std::string text = r.text("title");
  // The title is drawn by the ribbon alone: a width of 0 hides both, and without a title the width
  // is 0 unless the recipe gives one.
  const double px = r.number("px", 41), ribbonWidth = r.number("ribbon", text.empty() ? 0 : 372);
  const Paint inner = r.paint("inner", lin({"#2E43AE", ink7, "#131B58"}));
  // The ribbon's centre lies 6 below the board's top edge and half its height is 36, so it stands
  // out by 30. The larger upper margin makes room for that.
  return {s, {ribbonWidth > 0 ? 44. : 40., ribbonWidth > 0 ? 70. : 40.}, [=](Canvas& c) {
            // Low boards get smaller corners: 664 high keeps 46, but 100 high gives 30.
            const double w = s.w, h = s.h, x = -w / 2, y = -h / 2, round = std::min(46., h * .3);
            c.rr(x, y + 8, w, h, round, f.d, {.shadow = sh(16, 40, .65)});
            c.rr(x, y, w, h, round, lin({white, f.a, f.b, f.c}));
            const Path inside = box(x + 9, y + 9, w - 18, h - 18, round - 8);
            c.path(inside, inner);
            // Rays, glow, stars and frill all run past the inner field and are cut at its rounded
            // edge. The ribbon has to stay outside this clip, as it overlaps the frame.
            c.clip(inside, [&] {
              raysOf(c, 0, y + 70, w + h, 16, blue.a, .10);
              c.c(0, y + 90, std::min(330., w * .4), rad({fade(mint, .42), fade(mint, 0)}));
              // A fixed seed, so the stars don't move from one run to the next.
              std::mt19937 dice(3);
              std::uniform_real_distribution<> u(0, 1);
              // One star for about 21600 square units: 846 by 664 gives 26.007, and so 27 stars,
              // since the loop still runs for i = 26.
              for (int i = 0; i < w * h / 21600; ++i)
                c.twinkle(x + 20 + u(dice) * (w - 40), y + 20 + u(dice) * (h - 40), 3 + 4 * u(dice), white,
                          .25 + .45 * u(dice));
              if (frill)
                valance(c, x + 9, y + 5, w - 18, 46, std::max(4, static_cast<int>(std::round((w - 18) / 59))), cloth);
            });
            if (ribbonWidth > 0) ribbon(c, 0, y + 6, ribbonWidth, 72, f, text, px);
          }};
}

Piece makeLetter(Recipe& r) {
  const Size s = r.size("letter", {386, 376});
  const std::string seal = r.text("seal"), text = r.text("title");
  const Family f = r.family("family", "coral");
  const double px = r.number("px", 30);
  // A seal reaches about 64 above the sheet, hence the margin of 70; it also hangs over the top of
  // the sheet, so the heading moves down from 52 to 96.
  return {s, {40, seal.empty() ? 40. : 70.}, [=](Canvas& c) {
            const double w = s.w, h = s.h, x = -w / 2, y = -h / 2;
            c.rr(x, y + 9, w, h, 40, edge, {.shadow = sh(16, 40, .65)});
            c.rr(x, y, w, h, 40, lin({white, paper, paper2}));
            // The cap belongs to the cairo context and outlasts this line. It is set back below,
            // or later strokes would get round ends as well.
            cairo_set_line_cap(c.cairo(), CAIRO_LINE_CAP_ROUND);
            c.rr(x + 12, y + 12, w - 24, h - 24, 30, {}, {.stroke = paper3, .width = 2.5, .dash = {9, 8}});
            cairo_set_line_cap(c.cairo(), CAIRO_LINE_CAP_BUTT);
            if (!seal.empty()) closeSeal(c, 0, y - 4, 58, f, seal);
            c.text(0, y + (seal.empty() ? 52 : 96), text, px, ink7, {.font = "joy"});
          }};
}

Piece makeSeal(Recipe& r) {
  const std::string sign = r.text("seal");
  const double d = r.number("d", 116);
  const Family f = r.family("family", "coral");
  return {{d, d}, {14, 14}, [=](Canvas& c) { closeSeal(c, 0, 0, d / 2, f, sign); }};
}

Piece makeCard(Recipe& r) {
  const Family f = r.family("card");
  // Gold gets a frame that starts from white; other families start from a lighter shade of their
  // own.
  const bool golden = r.text("card") == "gold";
  const Size s = r.size("size", {252, 250});
  const Paint window = r.paint("window", {});
  const double height = r.number("window_h", 128), round = r.number("r", 28);
  // Rays are on by default when there is a window, and without a window they are never drawn.
  const bool rays = r.flag("rays", window.kind != Paint::None);
  const Paint inner = r.paint("inner", lin({paper, paper2}));
  return {s, {20, 20}, [=](Canvas& c) {
            const double w = s.w, h = s.h, x = -w / 2, y = -h / 2;
            // This lower copy ends 3 below the nominal height and shows as the card's thickness;
            // the margin of 20 takes it up with the shadow.
            c.rr(x, y + 6, w, h - 3, round, f.d, {.shadow = sh(7, 14, .45)});
            c.rr(x, y, w, h - 3, round, golden ? lin({white, f.a, f.b}) : lin({lit(f.a, .5), f.b, f.c}));
            c.rr(x + 6, y + 6, w - 12, h - 15, round - 5, inner);
            if (window.kind == Paint::None) return;
            // The window is a plain rectangle, and the clip gives it its round corners. It also
            // holds back the glow and the rays, which spread wider.
            c.clip(box(x + 6, y + 6, w - 12, height, round - 6), [&] {
              c.rr(x + 6, y + 6, w - 12, height, 0, window);
              if (!rays) return;
              // The light sits a little below the window's middle: with a height of 128 it is 70.4
              // down from the window's top.
              c.c(0, y + 6 + height * .55, 110, rad({fade(white, .9), fade(white, 0)}));
              raysOf(c, 0, y + 10 + height * .55, w, 12, white, .20);
            });
          }};
}

Piece makePanel(Recipe& r) {
  const Paint fill = r.paint("panel", ink9);
  const Size s = r.size("size", {200, 100});
  const double round = r.number("r", 20), rim = r.number("rim", 0);
  // A rim brings a shadow by default and a bare panel doesn't. Either of them needs the wider
  // margin of 16.
  const bool shadow = r.flag("shadow", rim > 0), inset = r.flag("inset");
  const Color rimColor = r.color("rim_color", paper);
  Look look;
  r.line(look);
  return {s, {rim > 0 || shadow ? 16. : 8., rim > 0 || shadow ? 16. : 8.}, [=](Canvas& c) {
            const double w = s.w, h = s.h, x = -w / 2, y = -h / 2;
            if (rim > 0) {
              c.rr(x, y + 5, w, h, round, mix(rimColor, edge, .8), {.shadow = sh(6, 12, .45)});
              c.rr(x, y, w, h, round, rimColor);
            }
            // A copy, because what the function has captured can't be changed, and the shadow is
            // added for this drawing only. With a rim, the rim's lower shape casts the shadow
            // instead.
            Look own = look;
            if (shadow && rim <= 0) own.shadow = sh(5, 10, .4);
            // The radius shrinks with the size, so the rim keeps its width round the corners: a
            // radius of 20 with a rim of 5 leaves 15.
            c.rr(x + rim, y + rim, w - 2 * rim, h - 2 * rim, round - rim, fill, own);
            if (inset)
              c.rr(x + rim + 3, y + rim + 3, w - 2 * rim - 6, h - 2 * rim - 6, round - rim - 3, {},
                   {.stroke = fade(white, .35), .width = 2});
          }};
}

Piece makeTopBar(Recipe& r) {
  const Size s = r.size("topbar", {1334, 84});
  return {s, {0, 20}, [=](Canvas& c) {
            const double w = s.w, x = -w / 2, y = -s.h / 2;
            // The lower edge is a quadratic curve, which comes only half as far as its control
            // point: 70 at the sides and a bow of 22 reach 81 in the middle, within the height of
            // 84.
            const auto sheet = [&](double low, double bow) {
              return Path().m(x, y).l(x + w, y).l(x + w, y + low).q(0, y + low + bow, x, y + low).z();
            };
            // Three sheets, each 4 shorter than the one below it, leave two even lines along the
            // lower edge. There is no side margin, as the bar runs across the full width.
            c.path(sheet(70, 22), edge, {.shadow = sh(6, 16, .5)});
            c.path(sheet(66, 22), paper);
            c.path(sheet(62, 22), lin({"#2C3F9F", ink7, "#17216A"}));
            c.path(sheet(26, 14), lin({fade(white, .14), fade(white, .03)}));
          }};
}

Piece makeConsole(Recipe& r) {
  const Size s = r.size("console", {1334, 102});
  return {s, {0, 20}, [=](Canvas& c) {
            const double w = s.w, x = -w / 2, y = -s.h / 2, b = s.h / 2;
            // Here the upper edge is bowed. The control point lies 30 higher, so the middle rises
            // by 15: a top of 16 comes to 1 below the piece's upper edge.
            const auto sheet = [&](double top) {
              return Path().m(x, b).l(x, y + top).q(0, y + top - 30, -x, y + top).l(-x, b).z();
            };
            // The shadow's offset is negative, so it falls upwards, onto what lies above the
            // console.
            c.path(sheet(16), white, {.shadow = {-5, 16, .45}});
            c.path(sheet(21), lin({"#2C3F9F", ink7, "#101A58"}));
            // A gloss between two parallel curves 21 apart. The upper one is the edge of the sheet
            // before it, so a change of that 21 has to be made here too.
            c.path(Path().m(x, y + 42).l(x, y + 21).q(0, y - 9, -x, y + 21).l(-x, y + 42).q(0, y + 12, x, y + 42).z(),
                   fade(white, .12));
          }};
}

Piece makeShelf(Recipe& r) {
  const Size s = r.size("shelf", {552, 96});
  return {s, {20, 20}, [=](Canvas& c) {
            const double w = s.w, h = s.h, x = -w / 2, y = -h / 2;
            // The copy 6 lower gives the shelf its thickness. The dark field on top is set in by
            // 6, and its corners are smaller to match.
            c.rr(x, y + 6, w, h, 26, edge, {.shadow = sh(8, 16, .45)});
            c.rr(x, y, w, h, 26, lin({white, paper, paper2}));
            c.rr(x + 6, y + 6, w - 12, h - 12, 21, lin({ink8, ink7}));
          }};
}

Piece makeCurtain(Recipe& r) {
  const Family f = r.family("curtain", "coral");
  const Size s = r.size("size", {150, 620});
  // Any text other than "right" hangs the curtain on the left.
  const bool flip = r.text("side", "left") == "right";
  // The hanging side is the outer one, so a flipped curtain starts from the right edge.
  return {s, {14, 14}, [=](Canvas& c) { curtain(c, flip ? s.w / 2 : -s.w / 2, -s.h / 2, s.w, s.h, flip, f); }};
}

Piece makeValance(Recipe& r) {
  const Family f = r.family("valance", "coral");
  const Size s = r.size("size", {828, 46});
  // The recipe may set the number itself. Otherwise it follows the width and is at least three:
  // 828 gives 14, while 100 would give 2 and gets 3.
  const int n = r.whole("n", std::max(3, static_cast<int>(std::round(s.w / 59))));
  return {s, {0, 14}, [=](Canvas& c) { valance(c, -s.w / 2, -s.h / 2, s.w, s.h, n, f); }};
}

Piece makeRibbon(Recipe& r) {
  const Family f = r.family("ribbon", "gold");
  const Size s = r.size("size", {372, 72});
  const std::string text = r.text("text");
  // A height of 72 gives letters of about 41, the size that the stage uses for its title.
  const double px = r.number("px", s.h * .57);
  return {s, {std::ceil(s.h * .62) + 10, std::ceil(s.h * .24) + 10}, [=](Canvas& c) {
            ribbon(c, 0, 0, s.w, s.h, f, text, px);
          }};
}

// Draws nothing: it only has a size, and no margin.
Piece makeGroup(Recipe& r) {
  return {r.size("group", {100, 100}), {0, 0}, [](Canvas&) {}};
}

}  // namespace

// Enters the makers under the names that recipes use. A kind already there under the same name is
// replaced. Some makers read their size from the entry named like the kind, others from "size", so
// renaming a kind here means looking into its maker as well.
void addBoards(Kinds& k) {
  k["stage"] = {.piece = makeStage};
  k["letter"] = {.piece = makeLetter};
  k["seal"] = {.piece = makeSeal};
  k["card"] = {.piece = makeCard};
  k["panel"] = {.piece = makePanel};
  k["topbar"] = {.piece = makeTopBar};
  k["console"] = {.piece = makeConsole};
  k["shelf"] = {.piece = makeShelf};
  k["curtain"] = {.piece = makeCurtain};
  k["valance"] = {.piece = makeValance};
  k["ribbon"] = {.piece = makeRibbon};
  k["group"] = {.piece = makeGroup};
}

}  // namespace art
