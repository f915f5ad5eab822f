// Things of bonus games: a door and a chest that open, and a wheel of prizes.
#include <algorithm>
#include <cmath>

#include "assetc/parts.h"
#include "assetc/placing.h"
#include "assetc/symbols.h"

namespace art {

namespace {

// Half a cosine wave starts and stops gently: phase .25 gives about .15, .5 gives .5 and 1 gives
// 1. A still picture takes "open" as it is.
double openness(Recipe& r) {  // eased, from 0 to 1
  const double still = r.number("open", 0);
  return r.phase < 0 ? still : .5 - .5 * std::cos(r.phase * M_PI);
}

Finish bodyOf(Recipe& r, const char* key, const char* material) {
  const Family f = r.family(key);
  return readFinish(r, {.fill = lin({f.b, f.c}), .material = {material, .7, 0}, .bevel = 3});
}

Finish fitting(const Family& f) {
  return {.fill = lin({f.a, f.b, f.c}), .look = {.stroke = f.d, .width = 1.2}, .bevel = 2};
}

// Two leaves that swing to their hinges; "inside" lies behind them and "leaf" is drawn on the left one and mirrored.
Piece makeDoor(Recipe& r) {
  const Size s = r.size("size", {128, 156});
  const std::string shape = r.text("top", "arch");
  const Family trim = r.family("trim", "gold");
  const Finish leaf = bodyOf(r, "door", "none");
  // The opening is 8 smaller than the frame on each side, so a door 128 wide has leaves that fill
  // 112. An arch takes no corner radius.
  const Path outer = outline(shape, s, shape == "arch" ? 0 : 12),
             inner = outline(shape, {s.w - 16, s.h - 16}, shape == "arch" ? 0 : 6);
  const Drawing inside = placedPieces(r, "inside"), ornament = placedPieces(r, "leaf");
  // The hinge is the left edge of that opening: -56 for a door 128 wide.
  const double open = openness(r), hinge = 8 - s.w / 2;
  return {s, {14, 14}, [=](Canvas& c) {
            Finish frame = fitting(trim);
            frame.shadow = 4, frame.draw(c, outer);
            c.path(inner, rad({white, lemon, trim.b}, .5, .5, .7));
            c.clip(inner, [&] { inside(c); });
            // The left leaf is drawn as it is; -1 moves the hinge to the right side and mirrors
            // everything in it, the ornament too.
            for (const double side : {1, -1})
              c.at(side * hinge, 0, 0, side * (1 - .86 * open), 1 + .08 * open, [&] {
                // Shifts back by the hinge, so the leaf is drawn in the door's own coordinates
                // while the squeeze pulls it towards the hinge. Wide open, .14 of the width is
                // left: 56 becomes about 8.
                c.at(-hinge, 0, 0, 1, 1, [&] {
                  // Keeps the left half only, as the whole opening is drawn for each leaf.
                  c.clip(box(-s.w, -s.h, s.w, 2 * s.h), [&] {
                    leaf.draw(c, inner);
                    c.clip(inner, [&] { c.line(Path().m(0, -s.h).l(0, s.h), fade(hollow, .55), 3); });
                    c.c(-s.w * .12, s.h * .08, s.w * .07, {},
                        {.stroke = trim.b, .width = s.w * .03, .shadow = sh(2, 3, .5)});
                    ornament(c);
                    // Darkens the leaf as it turns away, over the ornament as well.
                    c.path(inner, fade(hollow, .35 * open));
                  });
                });
              });
          }};
}

// The lid tips back and "inside" rises out of the light.
Piece makeChest(Recipe& r) {
  const Size s = r.size("size", {140, 116});
  const Family trim = r.family("trim", "gold");
  const Finish body = bodyOf(r, "chest", "wood"), metal = fitting(trim);
  const Drawing inside = placedPieces(r, "inside");
  // y runs downward from the middle: with a height of 116 the lid takes the upper 51, the seam
  // lies at about -7 and the box fills the 65 below.
  const double open = openness(r), w = s.w / 2, lid = s.h * .44, seam = lid - s.h / 2, low = s.h - lid;
  const auto banded = [=](Canvas& c, const Path& p) {
    body.draw(c, p);
    // The bands are drawn taller than needed and cut to the shape, so the same code fits the
    // curved lid and the box.
    c.clip(p, [&] {
      for (const double x : {-w * .72, w * .50}) metal.draw(c, box(x, -s.h, w * .22, 2 * s.h));
    });
  };
  return {s, {16, s.h * .4}, [=](Canvas& c) {
            const Path top =
                Path().m(-w, 0).c(-w, -lid * 1.1, -w * .7, -lid, 0, -lid).c(w * .7, -lid, w, -lid * 1.1, w, 0).z();
            c.path(disc(0, s.h / 2, w * 1.05, 7), fade(ink9, .4), {.soften = 3});
            // How far the lid lifts off the seam: about 41 for a height of 116 when fully open.
            const double gape = open * lid * .8;
            c.rr(-w + 4, seam - gape - 2, s.w - 8, gape + 6, 4, lin({trim.d, trim.b, lemon}));
            // The origin is the lid's lower edge, so flattening it to .55 leaves that edge in
            // place and it seems to tip back.
            c.at(0, seam - gape, 0, 1, 1 - .45 * open,
                 [&] { banded(c, top), metal.draw(c, box(-w - 2, -8, s.w + 4, 9, 3)); });
            // A closed chest skips this, as the contents would have no size. They grow with the
            // opening and rise from .2 of the height below the seam to .22 above it.
            if (open > 0) {
              c.c(0, seam, w * 1.1, rad({fade(white, open), fade(lemon, .5 * open), fade(lemon, 0)}));
              c.at(0, seam + (.2 - .42 * open) * s.h, 0, open, open, [&] { inside(c); });
            }
            // Drawn after the contents, so the box hides whatever is still below the seam and they
            // seem to come out of it.
            banded(c, box(-w, seam, s.w, low, 7));
            metal.draw(c, box(-w * .18, seam - 4, w * .36, low * .5, 6));
            c.c(0, seam + low * .18, w * .06, trim.d);
          }};
}

// "🐉 GRAND" is a picture at the rim and a word that runs towards the hub, as large as its wedge allows.
void drawPrize(Canvas& c, const std::string& label, double r, double wedge, Color outline) {
  // Without a blank, find() gives a huge number; the minimum turns it into the whole length.
  const size_t blank = std::min(label.find(' '), label.size());
  const std::string first = label.substr(0, blank);
  // In UTF-8 a first byte from 0xE0 on begins a character of three or four bytes, as emoji are,
  // while plain and accented Latin letters stay below. The cast is needed because char may be
  // signed.
  const bool pictured =
      !first.empty() && (static_cast<unsigned char>(first[0]) >= 0xE0 || first == "coin" || first == "gem");
  const std::string text = pictured ? label.substr(std::min(blank + 1, label.size())) : label;
  double end = r * .93;
  if (pictured) {
    const double px = std::min(r * (text.empty() ? .36 : .24), r * wedge * .62);
    // The quarter turn cancels the one that points the first wedge upward, so at the top of the
    // wheel the picture stands upright.
    c.at(end - px * .55, 0, 90, 1, 1, [&] { actor(c, first, 0, 0, px, 0, {1.5}); });
    end -= px * 1.12;
  }
  // Must come before the division by the width of the text.
  if (text.empty()) return;
  const double ems = Canvas::textWidth(text, 100) / 100;
  // The smallest of three limits: a fixed share of the radius, the length left before .24 of the
  // radius, and the wedge's width at the inner end of the word. The last solves .95 * px = (end -
  // ems * px) * wedge. With radius 200, eight wedges and a word 3 ems long they are 38, 46 and 44,
  // so 38 is taken.
  const double px = std::min({r * .19, (end - r * .24) / ems, end * wedge / (.95 + ems * wedge)});
  c.text(end, 0, text, px, white, {.anchor = 1, .stroke = outline, .width = px * .22});
}

Piece makePrizeWheel(Recipe& r) {
  const auto labels = r.texts("prizes");
  // A single label would make a wedge of a full circle, whose arc starts and ends at the same
  // point.
  if (labels.size() < 2) throw Fault("\"prizes\" needs two labels or more");
  auto names = r.texts("families");
  if (names.empty()) names = {"coral", "gold", "mint", "blue", "pink", "plum"};
  std::vector<Family> families;
  for (const std::string& name : names) {
    if (!findFamily(name)) throw Fault(noFamily(name) + " (\"families\")");
    families.push_back(*findFamily(name));
  }
  // The wall is taken off the radius: 460 across with the default wall of 25.3 leaves 204.7 for
  // the wedges.
  const double d = r.number("d", 460), wall = r.number("wall", d * .055), in = d / 2 - wall,
               wedge = 2 * M_PI / labels.size();
  const Family trim = r.family("trim", "gold");
  const Finish rim =
      readFinish(r, {.fill = lin({trim.a, trim.b, trim.c}), .bevel = 3, .bulbs = d / 8, .bulbSize = wall * .5});
  const std::string hub = r.text("hub");
  return {{d, d}, {20, 20}, [=](Canvas& c) {
            const double x = in * std::cos(wedge / 2), y = in * std::sin(wedge / 2);
            // Without a wall there is neither rim nor bulbs; otherwise the bulbs run along the
            // middle of the wall.
            if (wall > 0) rim.draw(c, disc(0, 0, d / 2)), rim.drawBulbs(c, disc(0, 0, in + wall / 2));
            for (size_t i = 0; i < labels.size(); ++i)
              c.at(0, 0, 360. * i / labels.size() - 90, 1, 1, [&] {
                const Family& f = families[i % families.size()];
                c.path(Path().m(0, 0).l(x, -y).a(in, in, false, true, x, y).z(),
                       rad({{f.a, .15}, {f.b, .7}, {f.c, 1}}, 0, 0, in, true), {.stroke = trim.a, .width = 2.5});
                drawPrize(c, labels[i], in, wedge, f.d);
              });
            // Covers the tips of the wedges. Its radius of .2 stays inside the .24 where drawPrize
            // ends its words.
            fitting(trim).draw(c, disc(0, 0, in * .2));
            if (!hub.empty()) actor(c, hub, 0, 0, in * .3, 0, {1.5});
          }};
}

}  // namespace

void addProps(Kinds& k) {
  k["door"] = {.piece = makeDoor};
  k["chest"] = {.piece = makeChest};
  k["prizes"] = {.piece = makePrizeWheel};
}

}  // namespace art
