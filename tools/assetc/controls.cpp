// What can be touched or counted: buttons, wells, plates, pills, badges, bars, boxes.
#include <cmath>

#include "assetc/kinds.h"
#include "assetc/parts.h"

namespace art {

namespace {
Paint threefold(const Family& f, double middle = .42) {
  return lin({f.a, {f.b, middle}, f.c});
}
Paint gloss(double from = .62, double to = .12) {
  return lin({fade(white, from), fade(white, to)});
}
}  // namespace

void button(Canvas& c, double mx, double my, const ButtonLook& b) {
  const double w = b.w, h = b.h, x = mx - w / 2, y = my - h / 2;
  const Family f = b.off ? *findFamily("dim") : b.family;
  const double r = b.round ? h / 2 : b.r >= 0 ? b.r : std::min(h * .36, 26.);
  const double lip = b.lip >= 0 ? b.lip : std::max(4., std::round(h * .09)), rim = h > 44 ? 3 : 2.5;
  const double face = h - lip, down = b.pressed ? lip - 1 : 0;
  if (b.ready) c.rr(x - rim, y - rim, w + 2 * rim, h + 2 * rim, r + rim, gold.b, {.shadow = sh(0, 26, 1, gold.b)});
  c.rr(x - rim, y - rim, w + 2 * rim, h + 2 * rim, r + rim, paper, {.shadow = sh(4, 8, .38)});
  c.rr(x, y, w, h, r, f.d);
  c.rr(x, y + down, w, face, r, threefold(f));
  c.rr(x + r * .45, y + 3 + down, w - r * .9, face * .36, std::min(r * .7, face * .18), gloss(),
       {.opacity = b.pressed ? .4 : 1});
  const double cy = y + face / 2 + down;
  const Color outline = b.isGold && !b.off ? Color("#7A3300") : f.d, ink = b.off ? Color("#E9EBF5") : white;
  const double px = b.px > 0 ? b.px : h * .46;
  double cx = mx;
  if (!b.icon.empty()) {
    const double size = b.iconPx > 0 ? b.iconPx : h * (b.text.empty() ? .56 : .5);
    const double gap = size * .3, label = b.text.empty() ? 0 : Canvas::textWidth(b.text, px, {.font = b.font}) + gap;
    icon(c, b.icon, mx - label / 2, cy, size, ink);
    cx = mx + (size + gap) / 2;
  }
  if (b.text.empty()) return;
  c.text(cx, cy + 1 - (b.sub.empty() ? 0 : h * .12), b.text, px, ink,
         {.font = b.font, .stroke = outline, .width = std::max(3., px * .17)});
  if (!b.sub.empty())
    c.text(cx, cy + h * .24, b.sub, px * .52, b.isGold || b.off ? ink : lemon, {.stroke = outline, .width = 3});
}

void well(Canvas& c, double x, double y, double w, double h) {
  c.rr(x - w / 2, y - h / 2, w, h, h / 2, lin({hollow, "#141D59"}), {.stroke = fade("#7F95EE", .55), .width = 2});
}

void pill(Canvas& c, double x, double y, double w, double h, const Family& f, const std::string& text, double px) {
  c.rr(x - w / 2, y - h / 2, w, h, h / 2, paper, {.shadow = sh(3, 7, .45)});
  c.rr(x - w / 2 + 3, y - h / 2 + 3, w - 6, h - 6, h / 2 - 3, threefold(f, .5));
  if (px <= 0) px = h * .5;
  c.text(x, y + .5, text, px, white, {.stroke = f.d, .width = px * .2});
}

void badge(Canvas& c, double x, double y, double d, const Family& f, const std::string& text, int points, double turn) {
  const double k = d / 76;
  c.at(x, y, turn, k, k, [&] {
    c.path(burst(0, 0, 38, points), paper, {.stroke = paper, .width = 4, .shadow = sh(3, 6, .45)});
    c.path(burst(0, 0, 34, points), threefold(f, .5), {.stroke = f.b, .width = 2});
    const double px = text.size() < 4 ? 25 : text.size() < 5 ? 21 : 17;
    c.text(0, 0, text, px, white, {.stroke = f.d, .width = px * .2});
  });
}

namespace {

ButtonLook buttonOf(Recipe& r) {
  ButtonLook b{.family = r.family("button")};
  const Size s = r.size("size", {200, 66});
  b.w = s.w, b.h = s.h, b.r = r.number("r", -1), b.lip = r.number("lip", -1);
  b.text = r.text("text"), b.sub = r.text("sub"), b.icon = r.text("icon");
  b.px = r.number("px", 0), b.iconPx = r.number("icon_px", 0), b.round = r.flag("round");
  b.isGold = r.text("button") == "gold";
  r.flag("ready");
  b.pressed = r.state == "on", b.off = r.state == "off", b.ready = r.state == "ready";
  return b;
}

Piece makeButton(Recipe& r) {
  const ButtonLook b = buttonOf(r);
  const double pad = b.ready ? 34 : 12;
  return {{b.w, b.h}, {pad, pad}, [b](Canvas& c) { button(c, 0, 0, b); }};
}

Piece makeWell(Recipe& r) {
  r.flag("well");
  const Size s = r.size("size", {200, 44});
  return {s, {4, 4}, [s](Canvas& c) { well(c, 0, 0, s.w, s.h); }};
}

Piece makePlate(Recipe& r) {
  const Size s = r.size("size", {386, 80});
  const Paint fill = r.paint("plate", lin({hollow, "#1A2468"}));
  const double rim = r.number("rim", 5), radius = r.number("r", std::min(s.h * .35, 44.));
  const Paint rimColor = r.paint("rim_color", paper);
  const bool bulbs = r.flag("bulbs"), shine = r.flag("gloss", bulbs), deep = r.flag("deep", bulbs);
  return {s, {bulbs ? 34. : 16., bulbs ? 34. : 16.}, [=](Canvas& c) {
            const double x = -s.w / 2, y = -s.h / 2;
            if (deep) c.rr(x, y + 10, s.w, s.h, radius + rim, gold.d, {.shadow = sh(12, 26, .55)});
            c.rr(x, y, s.w, s.h, radius, rimColor, {.shadow = deep ? Shadow{} : sh(4, 10, .4)});
            c.rr(x + rim, y + rim, s.w - 2 * rim, s.h - 2 * rim, radius - rim, fill);
            if (shine) c.rr(x + rim + 16, y + rim + 6, s.w - 2 * rim - 32, s.h * .2, s.h * .1, gloss(.2, .02));
            if (!bulbs) return;
            const int n = std::max(3, static_cast<int>(s.w / 44));
            for (int i = 0; i < n; ++i)
              for (const double by : {y + rim / 2, -y - rim / 2})
                c.c(x + 50 + i * (s.w - 100) / (n - 1), by, 3.6, white, {.shadow = sh(0, 6, 1, white)});
          }};
}

Piece makePill(Recipe& r) {
  const Family f = r.family("pill");
  const std::string text = r.text("text");
  const double px = r.number("px", 0);
  const Size s = r.size("size", {160, 33});
  const bool dark = r.text("pill") == "dark";
  const Color ink = r.color("color", dark ? gold.a : white);
  return {s, {10, 10}, [=](Canvas& c) {
            if (!dark) return pill(c, 0, 0, s.w, s.h, f, text, px);
            c.rr(-s.w / 2 + 1, -s.h / 2 + 1, s.w - 2, s.h - 2, s.h / 2, ink9, {.stroke = paper, .width = 2});
            c.text(0, 0, text, px > 0 ? px : s.h * .7, ink);
          }};
}

Piece makeBadge(Recipe& r) {
  const Family f = r.family("badge");
  const std::string text = r.text("text", "NEW");
  const double d = r.number("d", 76), turn = r.number("turn", 10);
  const int points = r.whole("points", 12);
  return {{d, d}, {10, 10}, [=](Canvas& c) { badge(c, 0, 0, d, f, text, points, turn); }};
}

Piece makeBar(Recipe& r) {  // the hollow; its light is a "fill"
  r.flag("bar");
  const Size s = r.size("size", {560, 40});
  const double rim = r.number("rim", 7);
  return {s, {rim + 12, rim + 12}, [=](Canvas& c) {
            const double x = -s.w / 2, y = -s.h / 2;
            const double over = s.h / 2 + rim;
            if (rim > 0) {
              c.rr(x - rim, y - rim + 5, s.w + 2 * rim, s.h + 2 * rim, over, edge, {.shadow = sh(6, 14, .45)});
              c.rr(x - rim, y - rim, s.w + 2 * rim, s.h + 2 * rim, over, paper);
            }
            c.rr(x, y, s.w, s.h, s.h / 2, lin({hollow, ink8}));
          }};
}

Piece makeFill(Recipe& r) {
  const std::string name = r.text("fill", "mint");
  const Size s = r.size("size", {552, 32});
  const bool stripes = r.flag("stripes", s.h >= 24);
  Paint p = lin({"#D6FFF0", mint, "#12907F"});
  if (name != "mint") {
    const Family f = r.family("fill");
    p = lin({lit(f.a, .4), f.b, f.c});
  }
  return {s, {0, 0}, [=](Canvas& c) {
            const double x = -s.w / 2, y = -s.h / 2;
            c.clip(box(x, y, s.w, s.h, s.h / 2), [&] {
              c.rr(x, y, s.w, s.h, 0, p);
              for (int i = 0; stripes && i * 34 < s.w + 40; ++i)
                c.path(
                    Path().m(x + i * 34 - 14, -y).l(x + i * 34 + 4, y).l(x + i * 34 + 17, y).l(x + i * 34 - 1, -y).z(),
                    fade(white, .2));
              c.rr(x + 10, y + s.h * .1, s.w - 20, s.h * .25, s.h * .13, gloss(.85, .2));
            });
          }};
}

Piece makeBox(Recipe& r) {
  r.flag("box");
  const Size s = r.size("size", {48, 48});
  const bool radio = r.flag("radio");
  return {s, {6, 6}, [=](Canvas& c) {
            const double x = -s.w / 2, y = -s.h / 2, round = radio ? s.h / 2 : s.h * .28;
            c.rr(x, y + 2, s.w, s.h, round, edge, {.shadow = sh(2, 5, .35)});
            c.rr(x, y, s.w, s.h, round, paper);
            c.rr(x + 5, y + 5, s.w - 10, s.h - 10, round - 5, lin({hollow, "#23307F"}));
          }};
}

Piece makeTick(Recipe& r) {
  r.flag("tick");
  const Size s = r.size("size", {48, 48});
  const bool radio = r.flag("radio");
  return {s, {6, 6}, [=](Canvas& c) {
            const double k = s.w;
            if (radio)
              return c.c(0, 0, k * .25, threefold(green), {.stroke = paper, .width = 2, .shadow = sh(1, 4, .4)});
            const Path mark = Path().m(-k * .28, k * .02).l(-k * .06, k * .25).l(k * .34, -k * .26);
            c.line(mark, paper, k * .25, {.shadow = sh(2, 4, .4)});
            c.line(mark, green.b, k * .15);
          }};
}

Piece makeTab(Recipe& r) {  // grows out of an edge of the screen or of a board
  const Family f = r.family("tab");
  const Size s = r.size("size", {56, 178});
  const std::string side = r.text("side", "left"), text = r.text("text");
  const double px = r.number("px", 20);
  return {s, {12, 12}, [=](Canvas& c) {
            const double x = -s.w / 2, y = -s.h / 2, round = std::min({22., s.w * .4, s.h * .4});
            const double l = side == "left" ? round : 0, t = side == "top" ? round : 0,
                         right = side == "right" ? round : 0;
            c.clip(box(x - (side == "left" ? 0 : 12), y - (side == "top" ? 0 : 12), s.w + (side == "top" ? 24 : 12),
                       s.h + (side == "top" ? 12 : 24)),
                   [&] {
                     c.rr(x - l, y - t, s.w + l + right, s.h + t, round, paper, {.shadow = sh(4, 12, .5)});
                     c.rr(x - l - (l > 0 ? 5 : -5), y - t + 5, s.w + l + right - (l + right > 0 ? 0 : 10), s.h + t - 10,
                          round - 5, threefold(f, .5));
                   });
            c.at(0, 0, side == "top" ? 0 : -90, 1, 1,
                 [&] { c.text(0, 0, text, px, white, {.stroke = f.d, .width = px * .2}); });
          }};
}

Piece makeBubble(Recipe& r) {
  const Family f = r.family("bubble");
  const Size s = r.size("size", {188, 58});
  const std::string text = r.text("text"), tip = r.text("tip");
  const double px = r.number("px", s.h * .62), round = r.number("r", std::min(s.h / 2, 29.));
  const bool light = r.text("bubble") == "paper";
  return {s, {20, 20}, [=](Canvas& c) {
            const double x = -s.w / 2, y = -s.h / 2;
            c.layer({.shadow = sh(6, 14, .55)}, [&] {
              c.rr(x, y, s.w, s.h, round, paper);
              const Path beak = Path().m(-13, 0).q(0, 4, 0, 16).q(0, 4, 13, 0).z();
              if (tip == "down") c.at(0, -y - 2, 0, 1, 1, [&] { c.path(beak, paper); });
              if (tip == "up") c.at(0, y + 2, 180, 1, 1, [&] { c.path(beak, paper); });
              if (tip == "left") c.at(x + 2, 0, 90, 1, 1, [&] { c.path(beak, paper); });
              if (tip == "right") c.at(-x - 2, 0, -90, 1, 1, [&] { c.path(beak, paper); });
            });
            c.rr(x + 5, y + 5, s.w - 10, s.h - 10, round - 5, threefold(f, .5));
            if (light)
              c.text(0, 1, text, px, ink7);
            else
              c.text(0, 1, text, px, lin({white, gold.a, gold.b}), {.stroke = f.d, .width = px * .16});
          }};
}

}  // namespace

void addControls(Kinds& k) {
  k["button"] = {.piece = makeButton, .states = true};
  k["well"] = {.piece = makeWell};
  k["plate"] = {.piece = makePlate};
  k["pill"] = {.piece = makePill};
  k["badge"] = {.piece = makeBadge};
  k["bar"] = {.piece = makeBar};
  k["fill"] = {.piece = makeFill};
  k["box"] = {.piece = makeBox};
  k["tick"] = {.piece = makeTick};
  k["tab"] = {.piece = makeTab};
  k["bubble"] = {.piece = makeBubble};
}

}  // namespace art
