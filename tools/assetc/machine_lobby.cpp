// What the lobby shows of a machine: its tile, its icon and the picture while it loads.
#include <algorithm>

#include "assetc/machine.h"
#include "assetc/parts.h"

namespace art {

namespace {

// Drawn in layers: the landscape, a dark foot for the title, the two side figures, the hero over
// them, then the edge and the title.
void tile(Canvas& c, double w, double h, const Theme& t, bool lettered) {  // without its paper frame
  c.clip(box(0, 0, w, h, 24), [&] {
    landscape(c, w, h, t, 1, t.kind + 2);
    c.rr(0, h * .60, w, h * .42, 0, lin({fade(t.ink, 0), fade(t.ink, .80)}));
    // x and y are shares of the tile's width and height: .5 of 248 is 124.
    struct Actor {
      double x, y, px, turn;
    };
    // One row for each stage, matching heroes below: with the hero in the middle the others stand
    // on both sides, with the hero on the left they stand on the right, and the other way round.
    static const Actor sides[3][2] = {{{.19, .51, 78, -10}, {.82, .54, 78, 9}},
                                      {{.80, .30, 72, 10}, {.76, .58, 82, -6}},
                                      {{.19, .30, 72, -10}, {.25, .58, 82, 6}}};
    static const Actor heroes[3] = {{.5, .395, 134, 0}, {.37, .395, 134, -5}, {.62, .395, 134, 4}};
    // Keeps a stage outside 0 to 2 from reading past the tables.
    const int stage = std::clamp(t.stage, 0, 2);
    const auto play = [&](const std::string& who, const Actor& a, const Rim& rim) {
      actor(c, who, w * a.x, h * a.y, a.px, a.turn, rim);
    };
    for (int i = 0; i < 2; ++i) play(t.side[i], sides[stage][i], {2.6, paper, sh(4, 7, .42)});
    play(t.hero, heroes[stage], {3.2, paper, sh(6, 10, .45)});
    c.rr(1, 1, w - 2, h - 2, 23, {}, {.stroke = fade(ink9, .22), .width = 2});
    if (lettered) title(c, w / 2, h - 27, t.title, t.title.size() < 13 ? 28 : 25, t.accent, t.ink);
  });
}

// The coordinates are fixed for a canvas of 1334 by 830, with 667 as the middle.
void loadingScene(Canvas& c, const Theme& t,
                  bool curtains) {  // the cast hangs over the stage, the hero stands in the light
  landscape(c, 1334, kTall, t, 1.6, 9, true);
  c.path(Path().m(667, -60).l(380, 690).q(667, 760, 954, 690).z(), lin({fade(white, .55), fade(t.glow, .08)}),
         {.soften = 10});
  const auto play = [&](const std::string& who, double x, double y, double px, double turn) {
    actor(c, who, x, y, px, turn, {3.2, paper, sh(8, 14, .45)});
  };
  // Six figures hang at 312 to 1022, evenly around 667, by turns lower and higher; any beyond the
  // sixth are left out.
  for (size_t i = 0; i < std::min<size_t>(t.set.size(), 6); ++i) {
    const double x = 312 + i * 142, y = i % 2 ? 170 : 238;
    c.line(Path().m(x, -10).l(x, y - 40), fade(paper, .5), 1.6);
    play(t.set[i], x, y, 88, i % 2 ? 7 : -7);
  }
  c.path(disc(667, 500, 260, 30), fade(ink9, .25), {.soften = 6});
  play(t.side[0], 510, 440, 112, -10), play(t.side[1], 824, 444, 112, 9), play(t.hero, 667, 424, 136, 0);
  const Family& cloth = *findFamily(t.drape);
  // Each curtain starts 8 outside its edge and reaches from -10 to 840, so no gap shows. The title
  // comes after them and stays in front.
  if (curtains) curtain(c, -8, -10, 240, 850, false, cloth), curtain(c, 1342, -10, 240, 850, true, cloth);
  title(c, 667, 590, t.title, 62, t.accent, t.ink);
}

}  // namespace

std::string lobbyTile(const Theme& t) {
  Canvas c(248, 218);
  tile(c, 248, 218, t, true);
  return png(c);
}

std::string lobbyIcon(const Theme& t) {
  Canvas c(96, 96, 48, 48);
  c.c(0, 1, 44, paper, {.shadow = sh(2, 4, .4)});
  // The origin is the middle of the icon. At .42 the tile measures about 104 by 92 and so covers
  // the whole disc of radius 40; the paper disc of 44 shows around it as a ring.
  c.clip(disc(0, 1, 40), [&] { c.at(-52, -42, 0, .42, .42, [&] { tile(c, 248, 218, t, false); }); });
  return png(c);
}

std::string loadingPicture(const Theme& t, bool curtains) {
  Canvas c(kWide, kTall);
  loadingScene(c, t, curtains);
  return png(c);
}

}  // namespace art
