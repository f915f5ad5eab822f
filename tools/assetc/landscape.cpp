// The machines' paper scenes: sky, light, and silhouettes in three layers by motif.
#include <cmath>
#include <random>

#include "assetc/parts.h"
#include "assetc/theme.h"

namespace art {

namespace {

using Wave = double (*)(double);
// Has a sharp corner at 1 and a round turn at -1. As y grows downwards on the canvas, wave draws
// this as round humps with sharp notches between them, one hump for each 2π.
double crest(double v) {
  return 1 - 2 * std::abs(std::sin(v / 2));
}
// The same shape at twice the pace, so n waves across the picture show as 2n humps.
double bump(double v) {
  return 1 - 2 * std::abs(std::sin(v));
}

// One landscape being painted. landscape() fills the fields by position, so their order here must
// match the list there. The sizes come as fractions of w and h, while k scales small details such
// as stars, rings and grass.
struct Scene {
  Canvas& c;
  double w, h, k;
  const Theme& t;
  std::mt19937 dice;
  Color far, mid, near;

  // Each call draws from the one generator, so a call added or removed shifts the random values of
  // whatever is painted after it.
  double any(double from, double to) { return std::uniform_real_distribution<>(from, to)(dice); }

  // A filled shape whose upper edge is the curve, with n waves across the width. It starts at -20,
  // runs past the right edge and closes 40 below the bottom, so that the outline drawn by layer()
  // stays out of sight on those sides. Curves with corners need a smaller step than 12, or the
  // samples miss the corners and blunt them.
  Path wave(double base, double amp, double n, double phase = 0, Wave f = std::sin, double step = 12) const {
    Path p;
    for (double x = -20; x <= w + 20 + step; x += step) {
      const double y = base + amp * f(x / w * n * 2 * M_PI + phase);
      x <= -20 ? p.m(x, y) : p.l(x, y);
    }
    return p.l(w + 40, h + 40).l(-40, h + 40).z();
  }
  void layer(const Path& p, Color col, const Color* rim = nullptr) const {
    // Without a rim colour of its own, a layer is edged in a lighter shade of itself.
    c.path(p, lin({lit(col, .10), drk(col, .16)}),
           {.stroke = fade(rim ? *rim : lit(col, .30), .75), .width = 1.6, .shadow = {-3, 14, .34}});
  }

  // Paints from back to front: the sky's gradient, beams for three of the motifs, the glow, the
  // disc and the stars. It covers the whole canvas, so it has to come before the motif.
  void sky() {
    c.rr(0, 0, w, h, 0, lin({t.sky[0], t.sky[1], t.sky[2]}));
    const double gx = t.sunX * w, gy = t.sunY * h, side = std::min(w, h);
    if (t.motif == "rays" || t.motif == "bunting" || t.motif == "crystals")
      raysOf(c, gx, gy, std::max(w, h) * 1.3, 18, t.glow, .20);
    c.c(gx, gy, side * .78, rad({fade(t.glow, .85), fade(t.glow, .28), fade(t.glow, 0)}));
    if (t.hasDisc) c.c(gx, gy, side * .27, lin({lit(t.disc, .35), t.disc}), {.shadow = sh(0, 30, .75, t.disc)});
    // The number grows with the area: 600 × 300 gives 20 + 4 stars. They keep to the upper 55 % of
    // the height, mostly clear of the land.
    for (int i = 0; i < static_cast<int>(w * h / 9000) + 4; ++i)
      c.twinkle(any(0, w), any(0, h * .55), any(2, 5.5) * k, white, any(.35, .9));
  }

  void forest() {
    struct Row {
      Color color;
      double base, height;
      int n;
    };
    // From back to front: the rows stand lower and have fewer trees, hence wider slots. The first
    // is tinted towards the sky to look farther away.
    const Row rows[] = {{mix(far, t.sky[1], .35), .64, .50, 8}, {far, .72, .46, 6}, {mid, .84, .40, 5}};
    for (int lv = 0; lv < 3; ++lv) {
      const Row& r = rows[lv];
      layer(wave(r.base * h, h * .03, 1.3, lv * 2), r.color);
      // The trees of a row are drawn as one group, so they share a shadow instead of darkening
      // each other.
      c.layer({.shadow = {-1, 8, .28}}, [&] {
        for (int i = 0; i < r.n; ++i) {
          // Each tree stays near the middle of its slot, with up to .22 of a slot of chance either
          // way. The .3 per row keeps trees from standing right behind each other.
          const double cx = (i + .5 + any(-.22, .22) + lv * .3) * w / r.n, th = r.height * h * any(.75, 1.12);
          const double tw = std::min(w / r.n * .5, th * .30), y1 = r.base * h + h * .05;
          // Three tiers from the bottom up, with half widths of 1, .77 and .54 of tw. A tier is
          // .46 of th high but the next starts .30 higher, so they overlap and the top ends at
          // 1.06 of th.
          for (int q = 0; q < 3; ++q) {
            const double yb = y1 - th * .30 * q, yt = yb - th * .46, ww = tw * (1 - .23 * q);
            c.path(Path()
                       .m(cx, yt)
                       .q(cx + ww * .22, yb - th * .14, cx + ww, yb)
                       .q(cx, yb + th * .06, cx - ww, yb)
                       .q(cx - ww * .22, yb - th * .14, cx, yt)
                       .z(),
                   lin({lit(r.color, .22), r.color}));
          }
        }
      });
    }
    layer(wave(h * .90, h * .03, 1.6, 1), near);
  }

  void hills() {
    layer(wave(h * .60, h * .07, 1.1, .6), far);
    layer(wave(h * .74, h * .06, 1.3, 2.6), mid);
    layer(wave(h * .89, h * .04, 1.1, 4.4), near);
  }

  void waves() {
    const Color colors[] = {far, mid, near};
    const double bases[] = {.60, .74, .88};
    // Nearer rows have longer waves: 3.5, 3 and 2.5 across the width. The step of 4 keeps the
    // corners of crest sharp.
    for (int i = 0; i < 3; ++i) layer(wave(h * bases[i], h * .045, 3.5 - i * .5, i * 1.7, crest, 4), colors[i], &white);
  }

  void dunes() {
    // y0 is the foot, high the rise and peak the place of the top, as fractions of the canvas: the
    // far dune tops out at .68 w and .54 h. The left slope arrives level at the top and the right
    // one drops at once, which makes the ridge.
    const auto dune = [&](Color col, double y0, double peak, double high) {
      const double x = peak * w;
      layer(Path()
                .m(-30, y0 * h)
                .c(x - w * .3, y0 * h, x - w * .12, (y0 - high) * h, x, (y0 - high) * h)
                .c(x + w * .10, (y0 - high * .5) * h, x + w * .3, (y0 - .01) * h, w + 30, (y0 - .03) * h)
                .l(w + 30, h + 40)
                .l(-30, h + 40)
                .z(),
            col);
    };
    dune(far, .70, .68, .16), dune(mid, .82, .28, .16), dune(near, .95, .74, .14);
  }

  void peaks() {
    for (int i = 0; i < 2; ++i) {
      const Color col = i ? mid : far;
      const double base = i ? .92 : .78, high = i ? .36 : .50;
      const int n = i ? 4 : 3;
      c.layer({.shadow = {-2, 12, .34}}, [&] {
        // One more peak than slots, so that the row reaches both edges; the nearer row is shifted
        // by half a slot to fill the gaps.
        for (int j = 0; j <= n; ++j) {
          const double x0 = (j + (i ? .5 : 0) + any(-.12, .12)) * w / n, ph = high * h * any(.72, 1.05);
          // b is half the width of the foot, at least .62 * 1.15 = .71 of a slot. Two neighbours
          // moved apart by chance are 1.24 slots from each other at most, so their feet still
          // overlap.
          const double b = std::max(w / n * .62, ph * .55) * 1.15, y0 = base * h - ph, yb = base * h + h * .1,
                       H = yb - y0, u = .24;
          c.path(Path().m(x0 - b, yb).l(x0, y0).l(x0 + b, yb).z(), lin({lit(col, .14), col}),
                 {.stroke = col, .width = 3});
          c.path(Path().m(x0, y0).l(x0 + b, yb).l(x0 + b * .1, yb).l(x0 - b * .08, y0 + ph * .5).z(),
                 fade(drk(col, .25), .45));
          // The cap's outer corners lie a share u down both straight flanks, so they meet the
          // outline exactly. The points between them make the ragged lower edge.
          c.path(Path()
                     .m(x0, y0 - 1)
                     .l(x0 + b * u, y0 + H * u)
                     .l(x0 + b * .09, y0 + H * .16)
                     .l(x0 - b * .01, y0 + H * .28)
                     .l(x0 - b * .11, y0 + H * .17)
                     .l(x0 - b * u, y0 + H * u)
                     .z(),
                 t.cap);
        }
      });
    }
    layer(wave(h * .91, h * .03, 1.2, 1), near);
  }

  void mesa() {
    for (int i = 0; i < 2; ++i) {
      const double b = i ? .84 : .72, high = i ? .20 : .26;
      const int n = i ? 2 : 3;
      Path p = Path().m(-40, h + 40).l(-40, b * h);
      for (int j = 0; j < n; ++j) {
        // In slots, a table starts at .12 or .42 and is .52 wide, so it ends by .94. That keeps
        // the points running from left to right, as one outline holds the whole row.
        const double x = (j + .12 + i * .3) * w / n, bw = w / n * .52, top = high * h * any(.7, 1.1);
        p.l(x, b * h).l(x + bw * .14, b * h - top).l(x + bw * .86, b * h - top * 1.02).l(x + bw, b * h);
      }
      layer(p.l(w + 40, b * h).l(w + 40, h + 40).z(), i ? mid : far);
    }
    layer(wave(h * .93, h * .025, 1.3, 1), near);
  }

  void scales() {
    const Color colors[] = {far, mix(far, mid, .5), mid, mix(mid, near, .5), near};
    // Aims at discs spaced .24 of the height apart, but at least four: 800 × 400 gives 8, each 100
    // from the next with a radius of 56, so neighbours overlap by 12.
    const int n = std::max(4, static_cast<int>(std::round(w / (h * .24))));
    const double r = w / n * .56;
    for (int i = 0; i < 5; ++i) {
      const Color ring = fade(lit(colors[i], .38), .7);
      c.layer({.shadow = {-2, 8, .26}}, [&] {
        // Starts one disc early and ends one late, so both edges stay covered although odd rows
        // are shifted by half a disc.
        for (int j = -1; j <= n; ++j) {
          const double cx = (j + .5 + (i % 2) * .5) * w / n, cy = (.56 + i * .10) * h + r * .3;
          c.c(cx, cy, r, lin({lit(colors[i], .12), colors[i]}));
          for (const double q : {.74, .46}) c.c(cx, cy, r * q, {}, {.stroke = ring, .width = 1.6 * k});
        }
      });
    }
  }

  void arches() {
    for (int i = 0; i < 2; ++i) {
      const Color col = i ? mid : far;
      const double b = i ? .90 : .80, high = i ? .30 : .40;
      const int n = i ? 4 : 5;
      c.layer({.shadow = {-1, 10, .32}}, [&] {
        for (int j = 0; j <= n; ++j) {
          // Tall and short towers alternate, and the second row starts with the other sort, so the
          // two rows do not repeat each other.
          const bool tall = (j + i) % 2;
          const double x = (j + (i ? .5 : 0)) * w / n, q = w / n * (tall ? .34 : .24),
                       y = b * h - high * h * (tall ? 1 : .72);
          // The shaft goes up to the dome, whose curves first swing out beyond it and then close
          // in a tip 1.15 q above y. The foot lies below the canvas.
          c.path(Path()
                     .m(x - q, h + 20)
                     .l(x - q, y + q * .55)
                     .c(x - q * 1.25, y - q * .35, x - q * .2, y - q * .5, x, y - q * 1.15)
                     .c(x + q * .2, y - q * .5, x + q * 1.25, y - q * .35, x + q, y + q * .55)
                     .l(x + q, h + 20)
                     .z(),
                 lin({lit(col, .20), col}));
          c.path(Path()
                     .m(x - q * .32, y + q * 2.3)
                     .l(x - q * .32, y + q * 1.3)
                     .q(x, y + q * .6, x + q * .32, y + q * 1.3)
                     .l(x + q * .32, y + q * 2.3)
                     .z(),
                 fade(t.glow, .8));
        }
      });
    }
    layer(wave(h * .91, h * .03, 1.0, 1), near);
  }

  void crystals() {
    for (int i = 0; i < 2; ++i) {
      const Color col = i ? near : far;
      const int n = i ? 6 : 7;
      for (int j = 0; j < n; ++j) {
        // The tip moves sideways by up to a quarter of the crystal's own height, so lean needs q
        // first. The foot stays where it is.
        const double cx = (j + .5 + any(-.2, .2)) * w / n, q = (i ? .40 : .55) * h * any(.55, 1), ww = w / n * .46,
                     lean = any(-.25, .25) * q;
        const double y = (i ? 1. : .86) * h;
        c.layer({.shadow = {0, 10, .3}}, [&] {
          c.path(Path()
                     .m(cx - ww, y + 30)
                     .l(cx - ww + lean, y - q * .7)
                     .l(cx + lean * 1.3, y - q)
                     .l(cx + ww + lean, y - q * .66)
                     .l(cx + ww, y + 30)
                     .z(),
                 lin({lit(col, .35), col}));
          // The shaded side shares the tip and the right-hand corners with the outline above, so a
          // change to those points has to be made in both.
          c.path(Path()
                     .m(cx - ww * .1, y + 30)
                     .l(cx - ww * .1 + lean, y - q * .62)
                     .l(cx + lean * 1.3, y - q)
                     .l(cx + ww + lean, y - q * .66)
                     .l(cx + ww, y + 30)
                     .z(),
                 fade(drk(col, .22), .55));
        });
      }
    }
  }

  void bunting() {
    const double x0 = -w * .05, x1 = w * 1.05;
    for (int row = 0; row < 2; ++row) {
      const double y0 = h * (row ? .01 : .05), sag = h * (row ? .27 : .15);
      const int n = row ? 10 : 8;
      c.line(Path().m(x0, y0).q(w / 2, y0 + 2 * sag, x1, y0), paper, 2 * k);
      for (int j = 0; j < n; ++j) {
        const auto px = [&](double q) { return x0 + (x1 - x0) * q; };
        // The same curve as the cord: a quadratic with its control point 2 * sag down hangs by 4 *
        // sag * q * (1 - q), which is sag in the middle, and its x runs evenly. Flags placed with
        // px and py therefore hang right on the cord.
        const auto py = [&](double q) { return y0 + 4 * sag * q * (1 - q); };
        // A flag takes from .12 to .88 of its slot, which leaves .24 of a slot between two flags.
        const double a = (j + .12) / n, b = (j + .88) / n;
        c.path(Path()
                   .m(px(a), py(a))
                   .l(px(b), py(b))
                   .l((px(a) + px(b)) / 2, (py(a) + py(b)) / 2 + (px(b) - px(a)) * 1.05)
                   .z(),
               t.party[(j + row) % t.party.size()], {.shadow = sh(2, 4, .25)});
      }
    }
    layer(wave(h * .76, h * .05, 1.0, .6), far);
    layer(wave(h * .89, h * .035, 2.0, 2.6, bump, 4), near);
  }

  // Just the land: the beams of this motif are painted by sky().
  void rays() {
    layer(wave(h * .72, h * .08, .8, 3.6), far);
    layer(wave(h * .88, h * .05, .9, 1), near);
  }

  // About one tuft for each 26 of width, two blades in each. The roots go 6 below y, so their cut
  // ends sit lower than the tuft's base.
  void grass() {
    for (int i = 0; i < static_cast<int>(w / 26); ++i) {
      const double x = any(0, w), y = h * any(.93, 1.0), q = any(5, 10) * k;
      c.path(Path()
                 .m(x - q * .5, y + 6)
                 .q(x - q * .3, y - q, x - q * .9, y - q * 1.3)
                 .q(x, y - q, x + q * .1, y + 6)
                 .z()
                 .m(x, y + 6)
                 .q(x + q * .3, y - q, x + q, y - q * 1.5)
                 .q(x + q * .7, y - q * .4, x + q * .6, y + 6)
                 .z(),
             fade(lit(near, .22), .8));
    }
  }
};

const std::map<std::string, void (Scene::*)()>& motifs() {
  static const std::map<std::string, void (Scene::*)()> all = {
      {"forest", &Scene::forest},   {"hills", &Scene::hills},      {"waves", &Scene::waves},
      {"dunes", &Scene::dunes},     {"peaks", &Scene::peaks},      {"mesa", &Scene::mesa},
      {"scales", &Scene::scales},   {"arches", &Scene::arches},    {"rays", &Scene::rays},
      {"bunting", &Scene::bunting}, {"crystals", &Scene::crystals}};
  return all;
}

// A missing key or a value that is no array counts as no colours and so fails the check. Optional
// lists must be asked for with has() first, as "party" is.
std::vector<Color> colors(Recipe& r, const char* key, size_t wanted) {
  std::vector<Color> all;
  const auto* v = r.get(key);
  if (v && v->IsArray())
    for (const auto& one : v->GetArray()) all.push_back(colorOf(one));
  if (all.size() != wanted) throw Fault("\"" + std::string(key) + "\" needs " + std::to_string(wanted) + " colours");
  return all;
}

}  // namespace

void landscape(Canvas& c, double w, double h, const Theme& t, double k, int seed, bool near) {
  Scene s{c, w, h, k, t, std::mt19937(seed), t.land[0], mix(t.land[0], t.land[1], .5), t.land[1]};
  s.sky();
  (s.*motifs().at(t.motif))();
  if (near && (t.motif == "hills" || t.motif == "forest" || t.motif == "peaks")) s.grass();
}

Theme readTheme(Recipe& r) {
  Theme t;
  t.stage = r.whole("stage", 0);
  t.motif = r.text("motif", "hills"), t.drape = r.text("drape", "coral");
  if (!motifs().count(t.motif)) throw Fault("no such motif: " + t.motif);
  if (!findFamily(t.drape)) throw Fault(noFamily(t.drape) + " (\"drape\")");
  t.sky = colors(r, "sky", 3), t.land = colors(r, "land", 2);
  t.party = r.has("party") ? colors(r, "party", 4) : std::vector<Color>{coral.b, gold.b, "#3FC7B0", "#7B6CF0"};
  t.glow = r.color("glow", lemon), t.accent = r.color("accent", gold.b), t.ink = r.color("ink", ink9);
  // cap falls back to the glow, so glow has to be read before it. The disc always has a colour,
  // but is drawn only if the recipe names one.
  t.cap = r.color("cap", t.glow), t.disc = r.color("disc", lemon), t.hasDisc = r.has("disc");
  if (const auto sun = r.size("sun", {.5, .42}); true) t.sunX = sun.w, t.sunY = sun.h;
  t.hero = r.text("hero", "🌟"), t.wild = r.text("wild", "🌟"), t.bonus = r.text("bonus", "🔔");
  t.side = r.texts("side"), t.set = r.texts("set");
  // Leaves exactly two: a missing one becomes the hero, a third is dropped.
  t.side.resize(2, t.hero);
  return t;
}

}  // namespace art
