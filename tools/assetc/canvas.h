#pragma once

// The drawing surface of all recipes. Points are pixels, y downward; shadows always fall down the picture.
#include <cairo.h>

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "assetc/color.h"
#include "assetc/path.h"

namespace art {

struct Stop {
  Color color;
  double at = -1;  // 0 to 1; -1: spread evenly
  Stop(Color c, double place = -1) : color(c), at(place) {}
  Stop(const char* hex, double place = -1) : color(hex), at(place) {}
};

struct Paint {  // one colour or a gradient; gradients span the painted shape's box unless `fixed`
  enum Kind { None, Plain, Linear, Radial } kind = None;
  std::vector<Stop> stops;
  double x1 = 0, y1 = 0, x2 = 0, y2 = 1;  // radial: middle and x2 = radius
  bool fixed = false;                     // in the canvas' points
  Paint() = default;
  Paint(Color c) : kind(Plain), stops{c} {}
  Paint(const char* hex) : Paint(Color(hex)) {}
};
Paint lin(std::vector<Stop> stops, double x1 = 0, double y1 = 0, double x2 = 0, double y2 = 1, bool fixed = false);
Paint rad(std::vector<Stop> stops, double cx = .5, double cy = .5, double r = .5, bool fixed = false);

struct Shadow {
  double dy = 0, blur = 0, alpha = 0;  // spread σ = blur ÷ 2
  Color color = ink9;
};
inline Shadow sh(double dy = 4, double blur = 6, double alpha = .35, Color c = ink9) {
  return {dy, blur, alpha, c};
}

struct Look {  // how a shape is finished
  Paint stroke{};
  double width = 0;
  double opacity = 1;
  Shadow shadow{};
  double soften = 0;  // σ of a blur over the shape itself
  double smear = 0;   // the same, up and down alone
  std::vector<double> dash{};
};

struct Letters {            // how a text is set
  const char* font = "ui";  // ui, soft, joy
  int weight = 0;           // 0: the font's usual one
  double anchor = .5;       // 0 begins at x, 1 ends there
  Paint stroke{};
  double width = 0;
  double spacing = 0;
  bool middle = true;  // y is the middle of the capitals; false: the baseline
  Look look{};
};

struct Rim {  // paper edge and shadow of a sticker
  double r = 3;
  Color color = paper;
  Shadow shadow = {4, 6, .38};
};

class Canvas {
 public:
  Canvas(int width, int height, double originX = 0, double originY = 0);
  Canvas(const Canvas&) = delete;
  ~Canvas();

  void path(const Path& p, const Paint& fill, const Look& look = {});
  void rr(double x, double y, double w, double h, double r, const Paint& fill, const Look& look = {});
  void c(double x, double y, double r, const Paint& fill, const Look& look = {});
  void line(const Path& p, const Paint& color, double width, Look look = {});
  void twinkle(double x, double y, double r, Color color = white, double opacity = 1, double turn = 0);
  void text(double x, double y, const std::string& text, double px, const Paint& fill, const Letters& letters = {});
  static double textWidth(const std::string& text, double px, const Letters& letters = {});
  void emoji(double x, double y, const std::string& text, double width, double turn = 0, const Rim& rim = {});

  void paste(const Canvas& other, double x, double y);  // its upper left corner

  void at(double x, double y, double turn, double sx, double sy, const std::function<void()>& draw);  // turn in degrees
  void clip(const Path& p, const std::function<void()>& draw);
  void layer(const Look& look, const std::function<void()>& draw);  // shadow, blur and opacity over the whole
  void layer(const Look& look, const Path& within, double margin, const std::function<void()>& draw);  // faster

  Bounds paintedBounds() const;  // in pixels
  int width() const;
  int height() const;
  cairo_surface_t* surface() const { return surface_; }
  cairo_t* cairo() const { return cr_; }

 private:
  void source(const Paint& p, double x, double y, double w, double h, double opacity);
  void finish(cairo_pattern_t* group, const Look& look);
  double unit() const;  // pixels of one point
  cairo_surface_t* surface_;
  cairo_t* cr_;
};

// Three box passes over bytes of `channels` interleaved values; close to a Gaussian of these σ.
void blur(unsigned char* data, int width, int height, int stride, int channels, double sigmaX, double sigmaY);

}  // namespace art
