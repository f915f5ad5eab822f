#include "assetc/path.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>
#include <string>

namespace art {

Path& Path::m(double x, double y) {
  steps_.push_back({'M', 0, 0, 0, 0, x, y});
  startX_ = x_ = x, startY_ = y_ = y;
  return *this;
}
Path& Path::l(double x, double y) {
  steps_.push_back({'L', 0, 0, 0, 0, x, y});
  x_ = x, y_ = y;
  return *this;
}
Path& Path::q(double cx, double cy, double x, double y) {
  return c(x_ + (cx - x_) * 2 / 3, y_ + (cy - y_) * 2 / 3, x + (cx - x) * 2 / 3, y + (cy - y) * 2 / 3, x, y);
}
Path& Path::c(double x1, double y1, double x2, double y2, double x, double y) {
  steps_.push_back({'C', x1, y1, x2, y2, x, y});
  x_ = x, y_ = y;
  return *this;
}
Path& Path::z() {
  steps_.push_back({'Z', 0, 0, 0, 0, 0, 0});
  x_ = startX_, y_ = startY_;
  return *this;
}

// An elliptic arc by its end points, cut into quarter turns of curves.
Path& Path::a(double rx, double ry, bool large, bool sweep, double x, double y) {
  const double dx = (x_ - x) / 2, dy = (y_ - y) / 2;
  if (rx <= 0 || ry <= 0 || (dx == 0 && dy == 0)) return l(x, y);
  const double grow = dx * dx / (rx * rx) + dy * dy / (ry * ry);
  if (grow > 1) rx *= std::sqrt(grow), ry *= std::sqrt(grow);
  const double under = rx * rx * dy * dy + ry * ry * dx * dx;
  const double k = (large == sweep ? -1 : 1) * std::sqrt(std::max(0., (rx * rx * ry * ry - under) / under));
  const double cx = k * rx * dy / ry + (x_ + x) / 2, cy = -k * ry * dx / rx + (y_ + y) / 2;
  const double from = std::atan2((y_ - cy) / ry, (x_ - cx) / rx);
  double turn = std::atan2((y - cy) / ry, (x - cx) / rx) - from;
  if (sweep && turn < 0) turn += 2 * M_PI;
  if (!sweep && turn > 0) turn -= 2 * M_PI;
  const int parts = static_cast<int>(std::ceil(std::abs(turn) / (M_PI / 2) - 1e-9));
  const double part = turn / parts, t = 4 / 3. * std::tan(part / 4);
  for (int i = 0; i < parts; ++i) {
    const double a0 = from + part * i, a1 = a0 + part;
    c(cx + rx * (std::cos(a0) - t * std::sin(a0)), cy + ry * (std::sin(a0) + t * std::cos(a0)),
      cx + rx * (std::cos(a1) + t * std::sin(a1)), cy + ry * (std::sin(a1) - t * std::cos(a1)), cx + rx * std::cos(a1),
      cy + ry * std::sin(a1));
  }
  return *this;
}

Path::Path(std::string_view text) {
  const std::string s(text);
  const char* p = s.c_str();
  const auto number = [&] {
    while (*p == ' ' || *p == ',') ++p;
    char* end;
    const double v = std::strtod(p, &end);
    p = end;
    return v;
  };
  char kind = 0;
  double handleX = 0, handleY = 0;  // of the curve before, mirrored at its end: S and T go on smoothly
  while (true) {
    while (*p == ' ' || *p == ',') ++p;
    if (!*p) return;
    if (std::isalpha(static_cast<unsigned char>(*p))) kind = *p++;
    const char* before = p;
    const bool near = kind >= 'a';
    const double ox = near ? x_ : 0, oy = near ? y_ : 0;
    const auto px = [&] { return ox + number(); };
    const auto py = [&] { return oy + number(); };
    double v[6] = {x_ + handleX, y_ + handleY};
    handleX = handleY = 0;
    switch (kind & ~32) {
      case 'M':
        v[0] = px(), v[1] = py(), m(v[0], v[1]), kind = near ? 'l' : 'L';
        break;
      case 'L':
        v[0] = px(), v[1] = py(), l(v[0], v[1]);
        break;
      case 'H':
        l(px(), y_);
        break;
      case 'V':
        l(x_, py());
        break;
      case 'Q':
      case 'T':
        for (int i = (kind & ~32) == 'T' ? 2 : 0; i < 4; ++i) v[i] = i % 2 ? py() : px();
        q(v[0], v[1], v[2], v[3]);
        handleX = x_ - v[0], handleY = y_ - v[1];
        break;
      case 'C':
      case 'S':
        for (int i = (kind & ~32) == 'S' ? 2 : 0; i < 6; ++i) v[i] = i % 2 ? py() : px();
        c(v[0], v[1], v[2], v[3], v[4], v[5]);
        handleX = x_ - v[2], handleY = y_ - v[3];
        break;
      case 'A':
        v[0] = number(), v[1] = number(), number(), v[2] = number(), v[3] = number(), v[4] = px(), v[5] = py();
        a(v[0], v[1], v[2] != 0, v[3] != 0, v[4], v[5]);
        break;
      case 'Z':
        z();
        continue;
      default:
        throw std::runtime_error("a path has only the letters M L H V Q T C S A Z: " + s.substr(0, 30));
    }
    if (p == before) return;  // not a number: the rest is no path
  }
}

void Path::trace(cairo_t* cr) const {
  for (const Step& s : steps_) switch (s.kind) {
      case 'M':
        cairo_move_to(cr, s.x, s.y);
        break;
      case 'L':
        cairo_line_to(cr, s.x, s.y);
        break;
      case 'C':
        cairo_curve_to(cr, s.x1, s.y1, s.x2, s.y2, s.x, s.y);
        break;
      default:
        cairo_close_path(cr);
    }
}

Path& Path::add(const Path& other) {
  steps_.insert(steps_.end(), other.steps_.begin(), other.steps_.end());
  return *this;
}

namespace {

struct Stretch {
  double x1, y1, x2, y2;
  double length() const { return std::hypot(x2 - x1, y2 - y1); }
};

std::vector<Stretch> flatten(const Path& p) {
  cairo_surface_t* none = cairo_image_surface_create(CAIRO_FORMAT_A8, 1, 1);
  cairo_t* cr = cairo_create(none);
  p.trace(cr);
  cairo_path_t* flat = cairo_copy_path_flat(cr);
  std::vector<Stretch> all;
  cairo_path_data_t at{}, start{};
  for (int i = 0; i < flat->num_data; i += flat->data[i].header.length) {
    const auto type = flat->data[i].header.type;
    const cairo_path_data_t to = type == CAIRO_PATH_CLOSE_PATH ? start : flat->data[i + 1];
    const Stretch s{at.point.x, at.point.y, to.point.x, to.point.y};
    if (type == CAIRO_PATH_MOVE_TO)
      start = to;
    else if (s.length() > 0)
      all.push_back(s);
    at = to;
  }
  cairo_path_destroy(flat), cairo_destroy(cr), cairo_surface_destroy(none);
  return all;
}

}  // namespace

Bounds boundsOf(const Path& p) {
  double left = 1e9, top = 1e9, right = -1e9, bottom = -1e9;
  for (const Stretch& s : flatten(p)) {
    left = std::min({left, s.x1, s.x2}), right = std::max({right, s.x1, s.x2});
    top = std::min({top, s.y1, s.y2}), bottom = std::max({bottom, s.y1, s.y2});
  }
  return left > right ? Bounds{} : Bounds{left, top, right - left, bottom - top};
}

std::vector<Station> stationsAlong(const Path& p, int count, double gap) {
  const std::vector<Stretch> way = flatten(p);
  if (way.empty()) return {};
  double length = 0, passed = 0;
  for (const Stretch& s : way) length += s.length();
  const bool open = std::hypot(way.back().x2 - way[0].x1, way.back().y2 - way[0].y1) > .5;
  if (count <= 0) count = static_cast<int>(std::round(length / std::max(gap, 2.))) + open;
  std::vector<Station> all;
  auto s = way.begin();
  for (int i = 0; i < count; ++i) {
    const double wanted = length * i / std::max(1, count - open);
    while (s + 1 != way.end() && passed + s->length() < wanted) passed += s++->length();
    const double t = (wanted - passed) / s->length();
    all.push_back({std::lerp(s->x1, s->x2, t), std::lerp(s->y1, s->y2, t),
                   std::atan2(s->y2 - s->y1, s->x2 - s->x1) * 180 / M_PI});
  }
  return all;
}

Path roundedPolygon(const std::vector<std::pair<double, double>>& points, double r) {
  Path p;
  for (size_t i = 0, n = points.size(); i < n; ++i) {
    const double x = points[i].first, y = points[i].second;
    const auto towards = [&](const std::pair<double, double>& to) {
      const double t = std::min(.5, r / std::max(1e-6, std::hypot(to.first - x, to.second - y)));
      return std::pair(std::lerp(x, to.first, t), std::lerp(y, to.second, t));
    };
    const auto in = towards(points[(i + n - 1) % n]), out = towards(points[(i + 1) % n]);
    (i ? p.l(in.first, in.second) : p.m(in.first, in.second)).q(x, y, out.first, out.second);
  }
  return p.z();
}

Path box(double x, double y, double w, double h, double r) {
  r = std::max(0., std::min({r, w / 2, h / 2}));
  if (r == 0) return Path().m(x, y).l(x + w, y).l(x + w, y + h).l(x, y + h).z();
  return Path()
      .m(x + r, y)
      .l(x + w - r, y)
      .a(r, r, false, true, x + w, y + r)
      .l(x + w, y + h - r)
      .a(r, r, false, true, x + w - r, y + h)
      .l(x + r, y + h)
      .a(r, r, false, true, x, y + h - r)
      .l(x, y + r)
      .a(r, r, false, true, x + r, y)
      .z();
}

Path disc(double x, double y, double r, double ry) {
  if (ry == 0) ry = r;
  return Path().m(x + r, y).a(r, ry, false, true, x - r, y).a(r, ry, false, true, x + r, y).z();
}

Path polygon(const std::vector<std::pair<double, double>>& points) {
  Path p;
  for (size_t i = 0; i < points.size(); ++i)
    i ? p.l(points[i].first, points[i].second) : p.m(points[i].first, points[i].second);
  return p.z();
}

Path burst(double x, double y, double r, int n, double q, double turn) {
  std::vector<std::pair<double, double>> points;
  for (int i = 0; i < 2 * n; ++i) {
    const double a = M_PI * i / n + turn, d = i % 2 ? r * q : r;
    points.emplace_back(x + d * std::cos(a), y + d * std::sin(a));
  }
  return polygon(points);
}

Path star4(double x, double y, double r, double k) {
  const double q = r * k;
  return Path()
      .m(x, y - r)
      .q(x + q, y - q, x + r, y)
      .q(x + q, y + q, x, y + r)
      .q(x - q, y + q, x - r, y)
      .q(x - q, y - q, x, y - r)
      .z();
}

Path star5(double x, double y, double r) {
  return burst(x, y, r, 5, .5, -M_PI / 2);
}

Path heart(double x, double y, double r) {
  return Path()
      .m(x, y + r * .92)
      .c(x - r * .5, y + r * .5, x - r, y + r * .1, x - r, y - r * .32)
      .c(x - r, y - r * .95, x - r * .22, y - r * 1.05, x, y - r * .45)
      .c(x + r * .22, y - r * 1.05, x + r, y - r * .95, x + r, y - r * .32)
      .c(x + r, y + r * .1, x + r * .5, y + r * .5, x, y + r * .92)
      .z();
}

}  // namespace art
