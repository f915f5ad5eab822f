// Made-up players, who are all animals, and playing cards.
#include <cmath>

#include "assetc/kinds.h"
#include "assetc/parts.h"

namespace art {

namespace {

Piece makePhoto(Recipe& r) {
  static const char* const faces[] = {"🦊", "🐼", "🦄", "🐸", "🐯", "🐰", "🐨", "🦁", "🐧", "🐙", "🦉", "🐶"};
  static const char* const families[] = {"blue", "green", "pink", "gold", "mint", "plum", "coral"};
  const int n = std::max(1, r.whole("photo", 1)) - 1;
  const double d = r.number("d", 96);
  const bool square = r.flag("square"), rim = r.flag("rim", true);
  return {{d, d}, {4, 4}, [=](Canvas& c) {
            const Family& f = *findFamily(families[n % 7]);
            const double in = rim ? d * .05 : 0, round = square ? d * .2 : d / 2;
            if (rim) c.rr(-d / 2, -d / 2, d, d, round, paper, {.shadow = sh(1, 4, .35)});
            c.clip(box(-d / 2 + in, -d / 2 + in, d - 2 * in, d - 2 * in, round - in), [&] {
              c.rr(-d / 2, -d / 2, d, d, 0, lin({f.a, f.b, f.c}));
              c.c(0, -d * .1, d * .5, rad({fade(white, .5), fade(white, 0)}));
              c.emoji(0, d * .06, faces[n % 12], d * .8, 0, {d * .012, paper, sh(2, 5, .3)});
            });
          }};
}

void suit(Canvas& c, char name, double x, double y, double r, const Paint& ink) {
  if (name == 'H') return c.path(heart(x, y, r), ink);
  if (name == 'D')
    return c.path(Path()
                      .m(x, y - r)
                      .q(x + r * .3, y - r * .4, x + r * .78, y)
                      .q(x + r * .3, y + r * .4, x, y + r)
                      .q(x - r * .3, y + r * .4, x - r * .78, y)
                      .q(x - r * .3, y - r * .4, x, y - r)
                      .z(),
                  ink);
  const Path foot = Path()
                        .m(x, y)
                        .q(x + r * .04, y + r * .7, x + r * .42, y + r * .95)
                        .l(x - r * .42, y + r * .95)
                        .q(x - r * .04, y + r * .7, x, y)
                        .z();
  if (name == 'S') {
    c.at(x, y - r * .1, 180, 1, 1, [&] { c.path(heart(0, 0, r * .88), ink); });
  } else {
    c.c(x, y - r * .45, r * .42, ink), c.c(x - r * .48, y + r * .16, r * .42, ink),
        c.c(x + r * .48, y + r * .16, r * .42, ink);
    c.c(x, y, r * .25, ink);
  }
  c.path(foot, ink);
}

Piece makePlaying(Recipe& r) {
  const std::string card = r.text("playing");
  const Size s = r.size("size", {120, 168});
  if (card != "back" && card != "joker" &&
      (card.size() < 2 || std::string("SHDC").find(card.back()) == std::string::npos))
    throw Fault("\"playing\" is a rank and S, H, D or C, such as \"10H\", or back or joker");
  return {s, {8, 8}, [=](Canvas& c) {
            const double w = s.w, h = s.h, x = -w / 2, y = -h / 2, k = w / 120;
            c.rr(x, y + 3 * k, w, h - 2 * k, 12 * k, edge, {.shadow = sh(3, 6, .4)});
            c.rr(x, y, w, h - 3 * k, 12 * k, lin({white, paper}));
            const double in = 6 * k;
            if (card == "back") {
              c.clip(box(x + in, y + in, w - 2 * in, h - 3 * k - 2 * in, 8 * k), [&] {
                c.rr(x, y, w, h, 0, lin({"#3E8BF0", ink6, ink7}));
                raysOf(c, 0, 0, h, 20, "#8FD6FF", .16);
                for (int i = -3; i <= 3; ++i)
                  for (int j = -4; j <= 4; ++j)
                    c.twinkle((i + (j % 2 ? .5 : 0)) * 22 * k, j * 19 * k, 5 * k, white, .35);
              });
              c.c(0, -1, 27 * k, paper), c.c(0, -1, 24 * k, lin({coral.a, coral.b, coral.c}));
              return quill(c, -7 * k, 18 * k, .155 * k, 22, gold);
            }
            if (card == "joker") {
              c.emoji(0, -6 * k, "🦊", 84 * k, 0, {2 * k, white, sh(2, 5, .3)});
              return c.text(0, h * .36, "JOKER", 22 * k, "#9A63E0");
            }
            const char name = card.back();
            const std::string rank = card.substr(0, card.size() - 1);
            const bool red = name == 'H' || name == 'D';
            const Paint ink = red ? lin({coral.b, coral.c}) : lin({ink6, ink9});
            c.text(x + (rank.size() > 1 ? 37 : 32) * k, y + 33 * k, rank, (rank.size() > 1 ? 56 : 60) * k, ink,
                   {.spacing = rank.size() > 1 ? -2 * k : 0});
            suit(c, name, x + 92 * k, y + 32 * k, 19 * k, ink);
            const bool face = rank == "J" || rank == "Q" || rank == "K";
            if (!face) return suit(c, name, 0, 27 * k, 41 * k, ink);
            const char* const actor = rank == "J" ? "🦊" : rank == "Q" ? "🦢" : "🦁";
            c.emoji(0, 31 * k, actor, 86 * k, 0, {2 * k, white, sh(3, 6, .3)});
            if (rank == "K") c.emoji(0, -12 * k, "👑", 36 * k, 0, {1.5 * k, white, sh(1, 3, .3)});
          }};
}

}  // namespace

void addPeople(Kinds& k) {
  k["photo"] = {.piece = makePhoto};
  k["playing"] = {.piece = makePlaying};
}

}  // namespace art
