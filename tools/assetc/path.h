#pragma once

// Outlines: moves, lines, curves and arcs, built by chaining or from the short text form of vector drawings.
#include <string_view>
#include <vector>

typedef struct _cairo cairo_t;

namespace art {

class Path {
 public:
  Path() = default;
  explicit Path(std::string_view text);  // "M0 0 L10 0 C… Q… A… H V Z", small letters count from the present point
  Path& m(double x, double y);
  Path& l(double x, double y);
  Path& q(double cx, double cy, double x, double y);
  Path& c(double x1, double y1, double x2, double y2, double x, double y);
  Path& a(double rx, double ry, bool large, bool sweep, double x, double y);
  Path& z();
  Path& add(const Path& other);
  void trace(cairo_t* cr) const;  // adds it to the present path

 private:
  struct Step {
    char kind;
    double x1, y1, x2, y2, x, y;
  };
  std::vector<Step> steps_;
  double x_ = 0, y_ = 0, startX_ = 0, startY_ = 0;
};

struct Bounds {
  double x, y, w, h;
};
Bounds boundsOf(const Path& p);

struct Station {
  double x, y, turn;  // turn: the path's direction, in degrees clockwise from the right
};
// Evenly spread: `count` of them, or with 0 as many as fit `gap` apart. A path that is not closed has one at each end.
std::vector<Station> stationsAlong(const Path& p, int count, double gap = 0);

Path box(double x, double y, double w, double h, double r = 0);
Path disc(double x, double y, double r, double ry = 0);
Path polygon(const std::vector<std::pair<double, double>>& points);
Path roundedPolygon(const std::vector<std::pair<double, double>>& points, double r);
Path burst(double x, double y, double r, int n = 12, double q = .84, double turn = 0);  // star of n points
Path star4(double x, double y, double r, double k = .16);                               // twinkle
Path star5(double x, double y, double r);
Path heart(double x, double y, double r);

}  // namespace art
