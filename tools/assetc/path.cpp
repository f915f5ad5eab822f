#include "assetc/path.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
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
  while (true) {
    while (*p == ' ' || *p == ',') ++p;
    if (!*p) return;
    if (std::isalpha(static_cast<unsigned char>(*p))) kind = *p++;
    const char* before = p;
    const bool near = kind >= 'a';
    const double ox = near ? x_ : 0, oy = near ? y_ : 0;
    const auto px = [&] { return ox + number(); };
    const auto py = [&] { return oy + number(); };
    double v[6];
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
        v[0] = px(), v[1] = py(), v[2] = px(), v[3] = py(), q(v[0], v[1], v[2], v[3]);
        break;
      case 'C':
        for (int i = 0; i < 6; ++i) v[i] = i % 2 ? py() : px();
        c(v[0], v[1], v[2], v[3], v[4], v[5]);
        break;
      case 'A':
        v[0] = number(), v[1] = number(), number(), v[2] = number(), v[3] = number(), v[4] = px(), v[5] = py();
        a(v[0], v[1], v[2] != 0, v[3] != 0, v[4], v[5]);
        break;
      case 'Z':
        z();
        continue;
      default:
        return;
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
