#include "assetc/shapes.h"

#include <cmath>

#include "assetc/placing.h"

namespace art {

namespace {

using Corners = std::vector<std::pair<double, double>>;

// Shapes with straight sides, in halves of their width and height.
const std::map<std::string, Corners> kCornered = {
    {"diamond", {{0, -1}, {1, 0}, {0, 1}, {-1, 0}}},
    {"triangle", {{0, -1}, {1, 1}, {-1, 1}}},
    {"trapezoid", {{-.78, -1}, {.78, -1}, {1, 1}, {-1, 1}}},
    {"hex", {{-.6, -1}, {.6, -1}, {1, 0}, {.6, 1}, {-.6, 1}, {-1, 0}}},
    {"octagon", {{-.66, -1}, {.66, -1}, {1, -.6}, {1, .6}, {.66, 1}, {-.66, 1}, {-1, .6}, {-1, -.6}}},
    {"banner", {{-1, -1}, {1, -1}, {1, 1}, {0, .7}, {-1, 1}}},
};

Path ticket(double w, double h, double r) {  // half sizes; the corners are bitten off
  Path p;
  p.m(-w + r, -h).l(w - r, -h).a(r, r, false, false, w, -h + r).l(w, h - r).a(r, r, false, false, w - r, h);
  return p.l(-w + r, h).a(r, r, false, false, -w, h - r).l(-w, -h + r).a(r, r, false, false, -w + r, -h).z();
}

// The band that the outline leaves uncovered when it is moved by dy: the lit or the shaded edge.
void edgeBand(Canvas& c, const Path& p, double dy, Color color) {
  const Bounds b = boundsOf(p);
  c.layer({.soften = std::abs(dy) * .35}, [&] {
    c.rr(b.x - 2, b.y - 2, b.w + 4, b.h + 4, 0, color);
    cairo_set_operator(c.cairo(), CAIRO_OPERATOR_DEST_OUT);
    c.at(0, dy, 0, 1, 1, [&] { c.path(p, white); });
  });
}

void drawSurface(Canvas& c, const Path& p, const Finish& f) {
  const Bounds b = boundsOf(p);
  drawMaterial(c, b, f.material);
  if (f.gloss > 0) c.rr(b.x, b.y, b.w, b.h * .45, 0, lin({fade(white, .6 * f.gloss), fade(white, .12 * f.gloss)}));
  if (f.bevel == 0) return;
  const double depth = std::abs(f.bevel);
  c.line(p, fade(hollow, f.bevel > 0 ? .10 : .18), depth * 1.2);
  edgeBand(c, p, f.bevel, fade(white, f.bevel > 0 ? .62 : .25));
  edgeBand(c, p, -f.bevel, fade(hollow, f.bevel > 0 ? .42 : .55));
}

Corners readCorners(Recipe& r) {
  Corners points;
  for (const Size& p : r.points("points")) points.emplace_back(p.w, -p.h);
  if (points.size() < 3) throw Fault("\"points\" needs three corners or more");
  return points;
}

Piece makeShape(Recipe& r) {
  const std::string shape = r.text("shape", "rect");
  const Size s = r.size("size", {100, 100});
  const double round = r.number("r", 0), wall = r.number("wall", 0);
  const int n = r.whole("n", 12);
  const bool linesOnly = r.has("line") || r.has("neon") || r.has("bulbs");
  Finish f = readFinish(r, {.fill = linesOnly ? Paint() : Paint(white)});
  Path p = shape == "path"    ? Path(r.text("d"))
           : shape == "poly"  ? roundedPolygon(readCorners(r), round)
           : shape == "burst" ? burst(0, 0, std::min(s.w, s.h) / 2, n)
                              : outline(shape, s, round);
  if (shape == "path" && !r.has("d")) throw Fault("a path needs \"d\"");
  Path lights = p;
  if (wall > 0) {  // a frame, with its bulbs along the middle
    lights = outline(shape, {s.w - wall, s.h - wall}, round - wall / 2);
    p.add(outline(shape, {s.w - 2 * wall, s.h - 2 * wall}, round - wall));
  }
  if (r.has("hole")) p.add(Path(r.text("hole")));
  f.holes = wall > 0 || r.has("hole");
  const Drawing inlay = placedPieces(r, "inlay");
  return {s, {f.margin(), f.margin()}, [=](Canvas& c) {
            f.draw(c, p);
            c.clip(p, [&] { inlay(c); });
            f.drawBulbs(c, lights);
          }};
}

}  // namespace

Path outline(const std::string& name, Size s, double r) {
  const double w = s.w / 2, h = s.h / 2, rise = std::min(r > 0 ? r : w, s.h);
  if (const auto it = kCornered.find(name); it != kCornered.end()) {
    Corners points = it->second;
    for (auto& [x, y] : points) x *= w, y *= h;
    return roundedPolygon(points, std::max(0., r));
  }
  if (name == "rect") return box(-w, -h, s.w, s.h, r);
  if (name == "circle" || name == "ellipse") return disc(0, 0, w, h);
  if (name == "ticket") return ticket(w, h, r > 0 ? r : std::min(w, h) * .25);
  if (name == "arch") return Path().m(-w, h).l(-w, rise - h).a(w, rise, false, true, w, rise - h).l(w, h).z();
  if (name == "shield")
    return Path()
        .m(-w, -h * .86)
        .q(0, -h * 1.14, w, -h * .86)
        .l(w, h * .1)
        .q(w, h * .8, 0, h)
        .q(-w, h * .8, -w, h * .1)
        .z();
  if (name == "leaf")
    return Path().m(0, -h).c(w * 1.4, -h * .5, w * 1.2, h * .5, 0, h).c(-w * 1.2, h * .5, -w * 1.4, -h * .5, 0, -h).z();
  if (name == "drop")
    return Path().m(0, h).c(-w * 2.2, -h * .7, -w * .6, -h, 0, -h).c(w * .6, -h, w * 2.2, -h * .7, 0, h).z();
  if (name == "star") return star5(0, 0, std::min(w, h));
  if (name == "heart") return heart(0, 0, std::min(w, h));
  throw Fault("no such shape: " + name);
}

double Finish::margin() const {
  return std::ceil(std::max({look.soften * 3 + look.width / 2, shadow * 3, neon * 4, bulbs > 0 ? bulbSize * 1.4 : 0}));
}

void Finish::draw(Canvas& c, const Path& p) const {
  cairo_save(c.cairo());
  if (holes) cairo_set_fill_rule(c.cairo(), CAIRO_FILL_RULE_EVEN_ODD);
  Look body = look;
  if (shadow > 0) body.shadow = sh(shadow, shadow * 1.8, .5);
  const bool flat = material.name == "none" && bevel == 0 && gloss == 0;
  c.path(p, fill, body);
  if (!flat) {
    c.clip(p, [&] { drawSurface(c, p, *this); });
    c.path(p, {}, look);
  }
  cairo_restore(c.cairo());
  if (neon <= 0) return;
  c.line(p, light, neon * 2.4, {.soften = neon * 1.1});
  c.line(p, lit(light, .3), neon);
  c.line(p, lit(light, .88), neon * .42);
}

void Finish::drawBulbs(Canvas& c, const Path& p) const {
  if (bulbs <= 0) return;
  const double r = bulbSize / 2;
  for (const Station& s : stationsAlong(p, 0, bulbs)) {
    c.c(s.x, s.y + 1, r + 2, fade(deep(light, .6), .7));
    c.c(s.x, s.y, r * 2.7, rad({fade(lit(light, .4), .8), {fade(light, .25), .5}, fade(light, 0)}));
    c.c(s.x, s.y, r, rad({white, {lit(light, .75), .55}, light}, .45, .4, .6));
  }
}

Finish readFinish(Recipe& r, Finish f) {
  f.fill = r.paint("color", f.fill);
  const std::string direction = r.text("dir", "down");
  if (direction != "down" && direction != "across" && direction != "out") throw Fault("\"dir\" is down, across or out");
  if (f.fill.kind == Paint::Linear && direction == "across") f.fill = lin(f.fill.stops, 0, 0, 1, 0);
  if (f.fill.kind == Paint::Linear && direction == "out") f.fill = rad(f.fill.stops);
  r.line(f.look);
  f.look.opacity = r.number("opacity", f.look.opacity), f.look.soften = r.number("blur", f.look.soften);
  if (r.has("dash")) f.look.dash = r.numbers("dash");
  Material& m = f.material;
  m = {r.text("material", m.name), r.number("grain", m.grain), r.number("grain_rot", m.turn),
       r.color("color2", m.second)};
  if (!isMaterial(m.name)) throw Fault("no such material: " + m.name);
  if (m.grain < .1) throw Fault("\"grain\" is at least 0.1");
  f.bevel = r.number("bevel", f.bevel), f.shadow = r.number("shadow", f.shadow), f.gloss = r.number("gloss", f.gloss);
  f.neon = r.number("neon", f.neon), f.bulbs = r.number("bulbs", f.bulbs), f.bulbSize = r.number("bulb", f.bulbSize);
  f.light = r.color("lit", f.light);
  return f;
}

void addShapes(Kinds& k) {
  k["shape"] = {.piece = makeShape};
}

}  // namespace art
