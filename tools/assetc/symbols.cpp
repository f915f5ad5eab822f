#include "assetc/symbols.h"

#include <cmath>

#include "assetc/parts.h"

namespace art {

namespace {

struct Tint {
  Color top, low;
};
Tint tintOf(Face face, const Theme& t) {
  const Color sky = t.sky[1];
  switch (face) {
    case Face::Top:
      return {lit(t.accent, .80), lit(t.accent, .42)};
    case Face::Letter:
      return {lit(sky, .80), lit(sky, .45)};
    case Face::Wild:
      return {"#8E78FF", "#3B2A9C"};
    case Face::Bonus:
      return {lit(pink, .72), lit(pink, .18)};
    default:
      return {lit(sky, .93), lit(sky, .60)};
  }
}

void tile(Canvas& c, double x, double y, double w, double h, double r, const Theme& t, Face face) {
  const Tint tint = tintOf(face, t);
  c.rr(x, y + 3, w, h - 1, r, mix(tint.low, t.ink, .45));
  c.rr(x, y, w, h - 3, r, lin({tint.top, tint.low}));
  c.rr(x + 2, y + 2, w - 4, h - 7, r - 2, {}, {.stroke = fade(white, .75), .width = 2.5});
  if (face != Face::Top && face != Face::Wild && face != Face::Bonus) return;
  const double k = face == Face::Wild ? .62 : 1;
  c.c(x + w / 2, y + h / 2 - 2, h * .46, rad({fade(white, .95 * k), fade(white, .35 * k), fade(white, 0)}));
}

bool isLetter(const std::string& s) {
  return !s.empty() && static_cast<unsigned char>(s[0]) < 128 && s != "coin" && s != "gem";
}

void letter(Canvas& c, double x, double y, double h, const std::string& text) {
  static const std::map<std::string, const char*> families = {{"A", "coral"}, {"K", "blue"},  {"Q", "pink"},
                                                              {"J", "green"}, {"10", "gold"}, {"9", "plum"},
                                                              {"7", "coral"}, {"BAR", "ink"}};
  const auto it = families.find(text);
  const Family& f = *findFamily(it == families.end() ? "gold" : it->second);
  const double px = h * (text.size() < 3 ? .62 : text.size() < 4 ? .44 : .34);
  c.text(x, y + 4, text, px, f.d, {.font = "joy", .stroke = f.d, .width = px * .145});
  c.text(x, y, text, px, lin({f.a, f.b, f.c}), {.font = "joy", .stroke = paper, .width = px * .09});
}

void plaque(Canvas& c, double x, double bottom, double h, const std::string& text, const Family& f) {
  const double bh = h * .235, bw = std::max(h * .5, Canvas::textWidth(text, bh * .86) + bh * .6),
               y = bottom - bh - h * .065;
  c.rr(x - bw / 2 - 2, y - 2, bw + 4, bh + 4, bh * .42, paper, {.shadow = sh(2, 5, .4)});
  c.rr(x - bw / 2, y, bw, bh, bh * .36, lin({f.a, f.b, f.c}));
  c.text(x, y + bh / 2, text, bh * .86, white, {.stroke = f.d, .width = bh * .14});
}

}  // namespace

void actor(Canvas& c, const std::string& who, double x, double y, double width, double turn, const Rim& rim) {
  if (who == "coin") return coin(c, x, y, width * .42, turn, 1, rim.shadow);
  if (who == "gem") return gem(c, x, y, width * .45, gemPink, rim.shadow);
  if (isLetter(who)) return c.at(x, y, turn, 1, 1, [&] { letter(c, 0, 0, width * 1.25, who); });
  c.emoji(x, y, who, std::min(width, 136.), turn, rim);
}

void cell(Canvas& c, double w, double h, const Theme& t, const Symbol& s, double win, bool roll) {
  // The tile leaves half the gap on each side, so that the pictures of a reel join.
  const double tw = w - 8, th = h - 6, x = -tw / 2, y = -th / 2, r = std::min(20., th * .14);
  const bool labelled = !s.label.empty();
  const double side = std::min(th, tw * 1.1), cy = -2 - (labelled ? th * .07 : 0);
  if (s.face != Face::Bare) {
    if (win > 0) {
      c.rr(x - 4, y - 3, tw + 8, th + 6, r + 3, gold.b, {.opacity = std::min(1., win * 3)});
      c.rr(x - 1, y, tw + 2, th, r + 1, white, {.opacity = std::min(1., win * 3)});
      tile(c, x + 3, y + 3, tw - 6, th - 6, r - 2, t, s.face);
      c.c(0, cy, th * .52, rad({fade(white, .55 * win), fade(white, 0)}));
    } else {
      tile(c, x, y, tw, th, r, t, s.face);
    }
  }
  if (s.picture.empty()) return;
  const Rim rim{side * .016, white, {side * .035, side * .06, .40, t.ink}};
  const double width = side * .80 * s.scale * (1 + (labelled ? .07 : .13) * win);
  if (roll) {
    c.clip(box(x + 2, y + 2, tw - 4, th - 7, r - 2),
           [&] { c.layer({.smear = th * .13}, [&] { actor(c, s.picture, 0, cy, width * 1.1, 0, rim); }); });
  } else {
    actor(c, s.picture, 0, cy - (labelled ? 3 : 10) * win * th / 144, width, win > 0 ? std::sin(win * 9) * 4 : 0, rim);
  }
  if (labelled && !roll) plaque(c, 0, y + th, th, s.label, s.face == Face::Bonus ? blue : coral);
  if (win > .4) c.twinkle(x + 14, y + 12, 13 * win), c.twinkle(-x - 12, -y - 18, 10 * win);
}

}  // namespace art
