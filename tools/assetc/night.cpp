// The game's own sky over hills where quills grow, for lobby and loading; and a machine's scene as a picture.
#include <cmath>
#include <random>

#include "assetc/parts.h"
#include "assetc/theme.h"

namespace art {

namespace {

// Works in pixels from the top left corner, where makeNight puts the origin. aurora and moon take
// no throws, so switching the moon on leaves stars and quills as they were.
struct Night {
  Canvas& c;
  double w, h;
  std::mt19937 dice;
  double any(double from, double to) { return std::uniform_real_distribution<>(from, to)(dice); }

  void aurora() {
    struct Ribbon {
      Color color;
      double y, amp, length, phase, alpha, n;
    };
    const Ribbon ribbons[] = {{mint, 250, 46, 190, .3, .50, 1.5},
                              {"#7BE7FF", 180, 34, 150, 2.2, .34, 1.9},
                              {pink, 330, 38, 130, 4.1, .30, 1.2}};
    c.layer({.soften = 9}, [&] {
      for (const Ribbon& r : ribbons)
        for (double i = 0; i < w + 66; i += 14) {
          // r.n waves span the whole width; the ripple of 14, the length and the strength swing at
          // periods of their own, so they do not rise and fall in step.
          const double y = r.y + r.amp * std::sin(i / w * 2 * M_PI * r.n + r.phase) + 14 * std::sin(i / 70 + r.phase);
          const double l = r.length * (.7 + .3 * std::sin(i / 31 + r.phase)),
                       a = r.alpha * (.55 + .45 * std::sin(i / 97 + r.phase * 2));
          // Bars 15 wide stand 14 apart: the overlap of 1 leaves no gaps, and the layer softens
          // all ribbons together.
          c.rr(i - 20, y - l, 15, l, 4, lin({fade(r.color, 0), {fade(r.color, .35 * a), .6}, fade(r.color, a)}));
        }
    });
  }

  void moon() {
    const double x = w * .78, y = h * .227;
    c.c(x, y, 150, rad({fade("#FFF6D0", .75), fade("#FFF6D0", .2), fade("#FFF6D0", 0)}));
    c.c(x, y, 66, lin({white, "#FFF0C0", "#FFD98A"}), {.shadow = sh(0, 40, .8, "#FFF0C0")});
    const double spots[3][3] = {{-18, -12, 9}, {18, 16, 13}, {6, -30, 6}};
    for (const auto& s : spots) c.c(x + s[0], y + s[1], s[2], fade("#F3C877", .45));
  }

  struct Row {
    double base, amp, n, phase;
    Color color;
    double size;
    int count;
  };
  // `rows` must hold three, from the farthest to the nearest, as each is painted over the one
  // before. Within a row the hill comes after its quills and covers the 20 pixels by which they
  // are set below the ridge.
  void meadow(const Row* rows, bool gap) {
    for (int row = 0; row < 3; ++row) {
      const Row& r = rows[row];
      // The bases are meant for a height of 750: at h = 900 a base of 560 becomes 710, so the
      // hills keep their distance from the bottom edge.
      const double base = h - 750 + r.base;
      const auto y = [&](double x) { return base + r.amp * std::sin(x / w * r.n * 2 * M_PI + r.phase); };
      c.layer({.shadow = {-1, 8, .25}}, [&] {
        for (int i = 0; i < r.count; ++i) {
          // One quill to each of `count` equal slots, at most .3 of a slot off its middle, so none
          // changes places with its neighbour. All three throws come before the gap is tested, so
          // a gap does not alter the quills that remain.
          const double x = (i + .5 + any(-.3, .3)) * w / r.count, k = r.size * any(.75, 1.1), turn = any(-7, 9);
          // Only the nearest row has the gap, from about 329 to 1010 at a width of 1334.
          if (gap && row == 2 && x > w * .247 && x < w * .757) continue;
          quill(c, x, y(x) + 20, k, turn, {lit(r.color, .30), lit(r.color, .10), r.color, r.color}, lit(r.color, .45),
                false);
        }
      });
      Path p = Path().m(-20, y(-20));
      for (double x = -8; x <= w + 32; x += 12) p.l(x, y(x));
      // Sides and bottom run outside the picture, so that only the ridge shows its outline.
      p.l(w + 40, h + 40).l(-40, h + 40).z();
      c.path(p, lin({lit(r.color, .10), drk(r.color, .16)}),
             {.stroke = fade(lit(r.color, .30), .75), .width = 1.6, .shadow = {-3, 14, .34}});
    }
  }
};

Piece makeNight(Recipe& r) {
  const Size s = r.size("night", {1334, 750});
  const std::string hills = r.text("hills", "low");
  const bool moon = r.flag("moon");
  const int seed = r.whole("seed", 5);
  // The values are read beforehand and copied into the lambda, which needs no Recipe when it
  // draws. The generator is seeded inside it, so each drawing gives the same picture.
  return {s, {0, 0}, [=](Canvas& c) {
            c.at(-s.w / 2, -s.h / 2, 0, 1, 1, [&] {
              Night n{c, s.w, s.h, std::mt19937(seed)};
              c.rr(0, 0, s.w, s.h, 0, lin({"#111A5C", "#1D4FA6", "#2FA5B8", "#C9F2CE"}));
              n.aurora();
              for (int i = 0; i < 80; ++i)
                c.twinkle(n.any(0, s.w), n.any(70, 420), n.any(2, 6.5), white, n.any(.3, .95));
              if (moon) n.moon();
              static const Night::Row low[] = {{560, 26, 1.2, .4, "#3FA4BE", .40, 16},
                                               {634, 16, 1.5, 2.2, "#2373AC", .50, 15},
                                               {716, 10, 1.2, 4.0, "#173A8C", .56, 13}};
              static const Night::Row high[] = {{505, 30, 1.2, .4, "#3FA4BE", .42, 17},
                                                {585, 24, 1.5, 2.2, "#2373AC", .56, 12},
                                                {668, 16, 1.2, 4.0, "#173A8C", .78, 9}};
              // Any other word for `hills` gives none.
              if (hills == "low") n.meadow(low, false);
              if (hills == "high") n.meadow(high, true);
            });
          }};
}

Piece makeCloud(Recipe& r) {
  const Color col = r.color("cloud", "#5D92D6");
  // The path is laid out for a width of 220 and scaled: px = 440 gives k = 2 and a piece of 440 by
  // 168.
  const double w = r.number("px", 180), k = w / 220;
  return {{w, 84 * k}, {14, 14}, [=](Canvas& c) {
            c.at(0, 11 * k, 0, k, k, [&] {
              c.path(Path("M-110 30A34 34 0 0 1 -88 -28A46 46 0 0 1 -8 -52A40 40 0 0 1 62 -24A32 32 0 0 1 108 30Z"),
                     lin({lit(col, .45), col}), {.stroke = lit(col, .6), .width = 3, .shadow = sh(6, 14, .35)});
            });
          }};
}

Piece makeLand(Recipe& r) {
  const auto* v = r.get("land");
  if (!v || !v->IsObject()) throw Fault("\"land\" needs a machine's record");
  // The theme is read from the members of `land`, not from those around it.
  Recipe inner(*v, r.where());
  const Theme t = readTheme(inner);
  const Size s = r.size("size", {1334, 750});
  const double k = r.number("detail", s.w > 700 ? 1.6 : 1);
  const int seed = r.whole("seed", 5);
  const bool near = r.flag("near", true);
  return {s, {0, 0}, [=](Canvas& c) {
            c.at(-s.w / 2, -s.h / 2, 0, 1, 1,
                 [&] { c.clip(box(0, 0, s.w, s.h), [&] { landscape(c, s.w, s.h, t, k, seed, near); }); });
          }};
}

}  // namespace

void addLandscapes(Kinds& k) {
  // Each key is also the member that its function reads from the recipe.
  k["night"] = {.piece = makeNight};
  k["cloud"] = {.piece = makeCloud};
  k["land"] = {.piece = makeLand};
}

}  // namespace art
