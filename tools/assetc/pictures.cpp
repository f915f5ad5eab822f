// Recipes of single pictures: treasures, stickers, stars and lights.
#include <algorithm>
#include <cmath>

#include "assetc/build.h"
#include "assetc/kinds.h"
#include "assetc/parts.h"
#include "assetc/records.h"
#include "assetc/symbols.h"

namespace art {

namespace {

// A negative phase marks a still picture, which rests at 0; any other phase passes through
// unchanged.
double moment(const Recipe& r) {
  return r.phase < 0 ? 0 : r.phase;
}

// Reads every setting before it returns, and the drawing captures them by value, so it does not
// depend on the recipe later. "turned" counts half turns and the phase is added to it: 0 shows the
// face, .5 the edge, 1 the far side. As both sides look alike, a phase from 0 to 1 closes into a
// loop.
Piece makeCoin(Recipe& r) {
  const double d = r.number("coin", 60), turned = r.number("turned", 0) + moment(r), tilt = r.number("tilt", 0);
  const bool shadow = r.flag("shadow");
  return {{d, d}, {8, 8}, [=](Canvas& c) {
            // The coin turns about its upright axis; its far side shows the same face.
            const double s = std::cos(turned * M_PI), narrow = std::max(.1, std::abs(s));
            // The squeeze stops at a tenth of the width, so the coin stays visible edge on and the
            // division by narrow below stays finite.
            c.at(0, 0, tilt, narrow, 1, [&] {
              if (narrow < .9) {  // the rim seen from the side
                // The root is the sine of the turn, so the rim moves out as the face narrows.
                // Dividing by narrow undoes the squeeze of the surrounding c.at: with d 60 and
                // turned .25 the offset is 4.2 inside it and about 3 on the canvas. The sign
                // changes sides once the coin has passed its edge.
                const double off = (s > 0 ? 1 : -1) * d * .07 * std::sqrt(1 - s * s) / narrow;
                c.path(disc(off, 0, d / 2), lin({gold.c, gold.d}));
              }
              coin(c, 0, 0, d / 2, 0, 1, shadow ? sh(5, 9, .45) : Shadow{});
            });
          }};
}

Piece makeGem(Recipe& r) {
  const double d = r.number("gem", 60);
  const Family f = r.has("family") ? r.family("family") : gemPink;
  return {{d, d}, {8, 8}, [=](Canvas& c) { gem(c, 0, d * .02, d / 2, f, sh(2, 5, .4)); }};
}

Piece makeStack(Recipe& r) {
  const std::vector<double> heights = r.numbers("stack");
  const double radius = r.number("r", 30);
  // Must come before the next two lines: an empty list has no largest element, and its size less
  // one would wrap around.
  if (heights.empty()) throw Fault("\"stack\" needs the heights of its piles");
  const double most = *std::max_element(heights.begin(), heights.end());
  // Piles stand 1.6 radii apart and so overlap a little. Three piles of radius 30 are 60 * 2.6 =
  // 156 wide, with their middles at -48, 0 and 48; a tallest pile of 5 makes the picture 69 high.
  const Size s{radius * 2 * (1 + (heights.size() - 1) * .8), radius * (.8 + .3 * most)};
  return {s, {10, 10}, [=](Canvas& c) {
            for (size_t i = 0; i < heights.size(); ++i)
              stack(c, -s.w / 2 + radius + i * radius * 1.6, s.h / 2 - radius * .4, radius,
                    static_cast<int>(heights[i]));
          }};
}

// The shop's heaps, from four coins on.
void pack(Canvas& c, int tier) {
  // The ground line of the heap. As y grows downward, a pile with a smaller y stands further back.
  // From tier 2 on the back piles are drawn first, so that the front ones cover their feet; keep
  // that order when adding piles.
  const double b = 48;
  const auto small = sh(2, 5, .4);
  c.path(disc(0, b + 6, 60 + tier * 8, 12), fade(ink9, .28));
  // The smallest heap: three coins piled up and one leaning beside them.
  if (tier == 1) stack(c, -12, b, 30, 3), coin(c, 34, b - 14, 21, 24, .9, small);
  if (tier == 2) stack(c, 24, b - 8, 29, 5), stack(c, -26, b, 30, 3);
  if (tier == 3) stack(c, 0, b - 12, 29, 7), stack(c, -46, b - 2, 29, 4), stack(c, 44, b, 30, 5);
  if (tier == 4) {
    stack(c, -24, b - 14, 28, 8), stack(c, 28, b - 14, 28, 7), stack(c, -66, b - 2, 28, 4);
    stack(c, 64, b - 2, 28, 5), stack(c, 0, b + 2, 30, 3);
  }
  if (tier == 5) {
    stack(c, -52, b - 16, 28, 6), stack(c, 52, b - 16, 28, 7), stack(c, 0, b - 16, 28, 8);
    stack(c, -82, b - 2, 27, 4), stack(c, 82, b - 2, 27, 3), stack(c, -28, b + 2, 28, 4), stack(c, 30, b + 2, 28, 3);
  }
  // Every tier from 6 on gets this same heap; only the ground shadow goes on growing. Each pass of
  // a loop sets a mirrored pair, the back row before the front row.
  if (tier >= 6) {
    for (const double side : {-1, 1}) stack(c, side * 80, b - 18, 27, 7), stack(c, side * 28, b - 18, 28, 8);
    for (const double side : {-1, 1}) stack(c, side * 90, b, 26, 4), stack(c, side * 47, b, 27, 5);
    stack(c, 0, b + 4, 28, 4);
  }
}

Piece makePack(Recipe& r) {
  const auto* v = r.get("pack");
  // The tier may come as text or as a number. Text without leading digits becomes 0 here and is
  // then refused by the check below.
  const int tier = v && v->IsString() ? std::atoi(v->GetString()) : r.whole("pack", 1);
  const bool gems = r.flag("gems");
  if (tier < 1) throw Fault("\"pack\" counts from 1");
  return {{240, 130}, {0, 0}, [=](Canvas& c) {
            if (!gems) return pack(c, tier);
            c.path(disc(0, 54, 50 + tier * 9, 12), fade(ink9, .28));
            const double r0 = 22 + tier * 1.5;
            // Tier 1 shows one gem, tier 3 five, and tier 5 reaches the limit of nine. Counting
            // down draws the upper rows first, so the lower ones overlap them.
            for (int i = std::min(9, tier * 2 - 1) - 1; i >= 0; --i) {
              const int row = i / 3, at = i % 3;
              // Integer division puts the three places of a row in the middle, left and right: at
              // 0, 1, 2 gives 0, -1, 1. Odd rows shift by .8 of a radius to sit in the gaps. At
              // tier 2 the radius is 25, so the side gems stand 42.5 from the middle.
              gem(c, ((at + 1) / 2) * (at % 2 ? -1 : 1) * r0 * 1.7 + (row % 2 ? r0 * .8 : 0), 34 - row * r0 * 1.05, r0,
                  gemPink, sh(2, 5, .4));
            }
          }};
}

Piece makeVault(Recipe& r) {
  const std::string name = r.text("vault");
  const double w = r.number("px", 88);
  const bool glow = r.flag("glow"), open = r.flag("open"), empty = name == "empty";
  // "empty" is not looked up as a family. Gold merely fills the variable then, since the dashed
  // outline of an empty place does not use it.
  const Family f = empty ? gold : r.family("vault");
  return {{w, w}, {glow ? 60. : 10., glow ? 60. : 10.}, [=](Canvas& c) {
            const double h = w * .92;
            if (!empty) return vault(c, -w / 2, -w / 2, w, f, glow, open);
            c.rr(-w / 2, -h / 2, w, h, w * .2, fade(ink9, .35));
            c.rr(-w / 2 + 2, -h / 2 + 2, w - 4, h - 4, w * .18, {},
                 {.stroke = fade("#8EA0E6", .8), .width = 3, .dash = {7, 7}});
          }};
}

Piece makeQuill(Recipe& r) {
  // Width, height and drawing scale all follow px, so one number resizes the whole quill; the
  // default of 240 makes the picture 84 wide.
  const Family f = r.family("quill", "coral");
  const double px = r.number("px", 240), turn = r.number("turn", 0);
  const bool nib = r.flag("nib", true);
  return {
      {px * .35, px}, {12, 12}, [=](Canvas& c) { quill(c, 0, px / 2, px / 242, turn, f, paper, nib, sh(5, 10, .45)); }};
}

// What the daily wheel pays, in short.
std::vector<std::string> dailyWheel() {
  const rapidjson::Document prizes = parseJson(readFile(sourceOf(kPrizesFile)));
  std::vector<std::string> labels;
  for (const auto& pay : prizes["wheel"].GetArray()) {
    // Whole thousands only, so 2,500 becomes 2 and reads "2K". From a thousand thousands on the
    // division is by a double and keeps the fraction: 1,500,000 gives 1500, then 1.5 before the
    // "M".
    const int thousands = pay.GetInt() / 1000;
    labels.push_back(thousands < 1000 ? join(thousands, "K") : join(thousands / 1000., "M"));
  }
  return labels;
}

Piece makeWheel(Recipe& r) {
  // Any string here, whatever it says, asks for the daily prizes; otherwise the labels are listed
  // in the recipe itself.
  const auto labels = r.get("wheel")->IsString() ? dailyWheel() : r.texts("wheel");
  auto families = r.texts("families");
  if (families.empty()) families = {"coral", "gold", "mint", "blue", "pink"};
  // The wheel is handed names rather than colours, so unknown ones are refused here, before
  // anything is drawn.
  for (const auto& f : families)
    if (!findFamily(f)) throw Fault(noFamily(f) + " (\"families\")");
  // Has to stand before the next line, which divides by the number of labels.
  if (labels.empty()) throw Fault("\"wheel\" needs its labels");
  // A full phase moves the wheel on by one wedge: 45 degrees with eight labels.
  const double d = r.number("d", 236), turn = r.phase < 0 ? 0 : r.phase * 360 / labels.size();
  const bool rim = r.flag("rim", true), hub = r.flag("hub", true);
  return {{d, d}, {26, 26}, [=](Canvas& c) { wheel(c, 0, 0, d / 2, labels, families, turn, rim, hub); }};
}

Piece makePointer(Recipe& r) {
  r.flag("pointer");
  const Family f = r.family("family", "coral");
  const double k = r.number("px", 40) / 40;
  return {{30 * k, 40 * k}, {8, 8}, [=](Canvas& c) {
            // Centres the shape on its body. With k 1 the tip lies at 20 and the shoulders at -14;
            // the curve between them is pulled towards -26 but only reaches -20, so the whole is
            // 40 high.
            const double y = -6 * k;
            c.path(Path().m(0, y + 26 * k).l(-15 * k, y - 8 * k).q(0, y - 20 * k, 15 * k, y - 8 * k).z(),
                   lin({f.a, f.b, f.c}), {.stroke = paper, .width = 3, .shadow = sh(2, 5, .5)});
          }};
}

Piece makeStar(Recipe& r) {  // the five-pointed one of levels and prizes
  // A fifth of a turn brings a five-pointed star back onto itself, so the loop closes without a
  // jump. While it moves, "turn" is ignored.
  const double d = r.number("star", 62), turn = r.phase < 0 ? r.number("turn", 0) : r.phase * 72;
  const Family f = r.family("family", "gold");
  const std::string text = r.text("text");
  const double px = r.number("px", d * .39);
  return {{d, d}, {8, 8}, [=](Canvas& c) {
            c.at(0, 0, turn, 1, 1, [&] {
              c.path(star5(0, d * .03, d / 2), lin({f.a, f.b, f.c}),
                     {.stroke = paper, .width = d * .05, .shadow = sh(2, 5, .5)});
            });
            // Written outside the turned part, so the text stays upright while the star spins
            // behind it.
            c.text(0, d * .04, text, px, white, {.stroke = f.d, .width = px * .2});
          }};
}

Piece makeHeart(Recipe& r) {
  const double d = r.number("heart", 60);
  const Family f = r.family("family", "coral");
  return {
      {d, d}, {8, 8}, [=](Canvas& c) {
        c.path(heart(0, 0, d / 2), lin({f.a, f.b, f.c}), {.stroke = paper, .width = d * .06, .shadow = sh(2, 5, .45)});
        c.path(disc(-d * .22, -d * .2, d * .1, d * .07), fade(white, .6));
      }};
}

Piece makeSpark(Recipe& r) {  // the four-pointed twinkle
  // Grows from nothing to full size at phase .5 and back to nothing. The 45 degrees of turn below
  // need no matching ends, because the twinkle has no size at either end.
  const double d = r.number("spark", 40), wide = r.phase < 0 ? 1 : std::sin(r.phase * M_PI);
  const Color color = r.color("color", white);
  const bool glow = r.flag("glow");
  return {{d, d}, {2, 2}, [=](Canvas& c) {
            if (glow) c.c(0, 0, d / 2, rad({fade(color, .7 * wide), fade(color, 0)}));
            c.twinkle(0, 0, d / 2 * wide, color, 1, r.phase < 0 ? 0 : r.phase * 45);
          }};
}

Piece makeGlow(Recipe& r) {
  const Color color = r.color("glow", lemon);
  const Size s = r.size("size", {128, 128});
  // Swings around .6: full at phase .25, down to .2 at .75, and back at .6 where the loop closes.
  // A still glow has full strength.
  const double core = r.number("core", .5), breath = r.phase < 0 ? 1 : .6 + .4 * std::sin(r.phase * 2 * M_PI);
  return {s, {0, 0}, [=](Canvas& c) {
            c.path(disc(0, 0, s.w / 2, s.h / 2),
                   rad({{fade(lit(color, .6), breath), 0}, {fade(color, core * breath), .45}, {fade(color, 0), 1}}));
          }};
}

Piece makeRays(Recipe& r) {
  const Color color = r.color("rays", gold.b);
  const Size s = r.size("size", {600, 600});
  const int n = r.whole("n", 20);
  // One gap between rays for each loop, in radians, so every ray ends where its neighbour began.
  // With 20 rays that is 18 degrees.
  const double turn = r.phase < 0 ? .06 : r.phase * 2 * M_PI / n;
  return {s, {0, 0}, [=](Canvas& c) {
            const double q = std::max(s.w, s.h) / 2;
            raysOf(c, 0, 0, q, n,
                   rad({{fade(lit(color, .5), .75), 0}, {fade(color, .42), .45}, {fade(color, 0), 1}}, 0, 0, q, true),
                   1, .42, turn);
          }};
}

Piece makeLight(Recipe& r) {  // a line written in light
  const Path p(r.text("light"));
  const Size s = r.size("size", {700, 80});
  const Color color = r.color("color", mint);
  const double width = r.number("width", 7);
  // Three strokes on top of each other, wide and soft to narrow and white: 17.5, 7 and about 3 for
  // the default width. The order matters, as each would hide a narrower one beneath it.
  return {s, {width * 4, width * 4}, [=](Canvas& c) {
            c.line(p, fade(color, .8), width * 2.5, {.soften = width * 1.3});
            c.line(p, lit(color, .62), width);
            c.line(p, white, width * .43);
          }};
}

Piece makeSticker(Recipe& r) {
  const std::string emoji = r.text("sticker");
  const double px = r.number("px", 120), rim = r.number("rim", px * .025), turn = r.number("turn", 0);
  const Color color = r.color("rim_color", paper);
  const bool shadow = r.flag("shadow", true);
  // A full sine wave, so the sticker rocks 4 degrees to either side of its own turn and ends where
  // it started.
  const double swing = r.phase < 0 ? 0 : std::sin(r.phase * 2 * M_PI);
  if (emoji.empty()) throw Fault("\"sticker\" needs an emoji");
  return {{px, px}, {12, 12}, [=](Canvas& c) {
            const Shadow s = shadow ? sh(px * .045, px * .075, .45) : Shadow{};
            actor(c, emoji, 0, 0, px, turn + swing * 4, {rim, color, s});
          }};
}

}  // namespace

// Each key is also one that its maker reads for itself, as makeCoin takes its diameter from
// "coin", so renaming one here means renaming it there too.
void addPictures(Kinds& k) {
  k["coin"] = {.piece = makeCoin};
  k["gem"] = {.piece = makeGem};
  k["stack"] = {.piece = makeStack};
  k["pack"] = {.piece = makePack};
  k["vault"] = {.piece = makeVault};
  k["quill"] = {.piece = makeQuill};
  k["wheel"] = {.piece = makeWheel};
  k["pointer"] = {.piece = makePointer};
  k["star"] = {.piece = makeStar};
  k["heart"] = {.piece = makeHeart};
  k["spark"] = {.piece = makeSpark};
  k["glow"] = {.piece = makeGlow};
  k["light"] = {.piece = makeLight};
  k["rays"] = {.piece = makeRays};
  k["sticker"] = {.piece = makeSticker};
}

}  // namespace art
