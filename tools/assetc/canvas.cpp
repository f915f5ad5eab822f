#include "assetc/canvas.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace art {

Paint lin(std::vector<Stop> stops, double x1, double y1, double x2, double y2, bool fixed) {
  Paint p;
  p.kind = Paint::Linear, p.stops = std::move(stops);
  p.x1 = x1, p.y1 = y1, p.x2 = x2, p.y2 = y2, p.fixed = fixed;
  return p;
}
Paint rad(std::vector<Stop> stops, double cx, double cy, double r, bool fixed) {
  Paint p = lin(std::move(stops), cx, cy, r, 0, fixed);
  p.kind = Paint::Radial;
  return p;
}

Canvas::Canvas(int width, int height, double originX, double originY)
    : surface_(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)), cr_(cairo_create(surface_)) {
  cairo_translate(cr_, originX, originY);
  cairo_set_line_join(cr_, CAIRO_LINE_JOIN_ROUND);
}
Canvas::~Canvas() {
  cairo_destroy(cr_);
  cairo_surface_destroy(surface_);
}
int Canvas::width() const {
  return cairo_image_surface_get_width(surface_);
}
int Canvas::height() const {
  return cairo_image_surface_get_height(surface_);
}

double Canvas::unit() const {
  cairo_matrix_t m;
  cairo_get_matrix(cr_, &m);
  return std::sqrt(std::abs(m.xx * m.yy - m.xy * m.yx));
}

// Makes the paint the present source, stretched over the box x y w h.
void Canvas::source(const Paint& p, double x, double y, double w, double h, double opacity) {
  if (p.kind == Paint::Plain) {
    const Color& c = p.stops[0].color;
    return cairo_set_source_rgba(cr_, c.r, c.g, c.b, c.a * opacity);
  }
  cairo_pattern_t* g = p.kind == Paint::Linear ? cairo_pattern_create_linear(p.x1, p.y1, p.x2, p.y2)
                                               : cairo_pattern_create_radial(p.x1, p.y1, 0, p.x1, p.y1, p.x2);
  for (size_t i = 0; i < p.stops.size(); ++i) {
    const Color& c = p.stops[i].color;
    const double at = p.stops[i].at >= 0 ? p.stops[i].at : p.stops.size() > 1 ? double(i) / (p.stops.size() - 1) : 0;
    cairo_pattern_add_color_stop_rgba(g, at, c.r, c.g, c.b, c.a * opacity);
  }
  if (!p.fixed) {
    cairo_matrix_t m;
    cairo_matrix_init_scale(&m, 1 / std::max(w, 1e-6), 1 / std::max(h, 1e-6));
    cairo_matrix_translate(&m, -x, -y);
    cairo_pattern_set_matrix(g, &m);
  }
  cairo_set_source(cr_, g);
  cairo_pattern_destroy(g);
}

void Canvas::path(const Path& p, const Paint& fill, const Look& look) {
  if (look.shadow.alpha > 0 || look.soften > 0 || (look.opacity < 1 && look.width > 0 && fill.kind != Paint::None)) {
    Look plain = look;
    plain.shadow = {}, plain.soften = 0, plain.opacity = 1;
    return layer({.opacity = look.opacity, .shadow = look.shadow, .soften = look.soften}, p, look.width + 1,
                 [&] { path(p, fill, plain); });
  }
  cairo_new_path(cr_);
  p.trace(cr_);
  double x1, y1, x2, y2;
  cairo_path_extents(cr_, &x1, &y1, &x2, &y2);
  if (fill.kind != Paint::None) {
    source(fill, x1, y1, x2 - x1, y2 - y1, look.opacity);
    cairo_fill_preserve(cr_);
  }
  if (look.width > 0) {
    source(look.stroke, x1, y1, x2 - x1, y2 - y1, look.opacity);
    cairo_set_line_width(cr_, look.width);
    cairo_set_dash(cr_, look.dash.data(), static_cast<int>(look.dash.size()), 0);
    cairo_stroke(cr_);
  }
  cairo_new_path(cr_);
}

void Canvas::rr(double x, double y, double w, double h, double r, const Paint& fill, const Look& look) {
  path(box(x, y, w, h, r), fill, look);
}
void Canvas::c(double x, double y, double r, const Paint& fill, const Look& look) {
  path(disc(x, y, r), fill, look);
}
void Canvas::line(const Path& p, const Paint& color, double width, Look look) {
  look.stroke = color, look.width = width;
  cairo_set_line_cap(cr_, CAIRO_LINE_CAP_ROUND);
  path(p, {}, look);
  cairo_set_line_cap(cr_, CAIRO_LINE_CAP_BUTT);
}
void Canvas::twinkle(double x, double y, double r, Color color, double opacity, double turn) {
  at(x, y, turn, 1, 1, [&] { path(star4(0, 0, r), color, {.opacity = opacity}); });
}

void Canvas::at(double x, double y, double turn, double sx, double sy, const std::function<void()>& draw) {
  cairo_save(cr_);
  cairo_translate(cr_, x, y);
  cairo_rotate(cr_, turn * M_PI / 180);
  cairo_scale(cr_, sx, sy);
  draw();
  cairo_restore(cr_);
}

void Canvas::clip(const Path& p, const std::function<void()>& draw) {
  cairo_save(cr_);
  cairo_new_path(cr_);
  p.trace(cr_);
  cairo_clip(cr_);
  draw();
  cairo_restore(cr_);
}

void Canvas::layer(const Look& look, const std::function<void()>& draw) {
  layer(look, Path(), 0, draw);
}

void Canvas::layer(const Look& look, const Path& within, double margin, const std::function<void()>& draw) {
  cairo_save(cr_);
  if (margin > 0) {  // a small group is much cheaper than one of the canvas' size
    cairo_new_path(cr_);
    within.trace(cr_);
    double x1, y1, x2, y2;
    cairo_path_extents(cr_, &x1, &y1, &x2, &y2);
    cairo_new_path(cr_);
    cairo_rectangle(cr_, x1 - margin, y1 - margin, x2 - x1 + 2 * margin, y2 - y1 + 2 * margin);
    cairo_clip(cr_);
  }
  cairo_push_group(cr_);
  if (look.soften > 0 || look.smear > 0 || look.shadow.alpha > 0) cairo_reset_clip(cr_);
  const auto cap = cairo_get_line_cap(cr_);
  draw();
  cairo_set_line_cap(cr_, cap);
  cairo_pattern_t* group = cairo_pop_group(cr_);
  cairo_restore(cr_);
  finish(group, look);
  cairo_pattern_destroy(group);
}

namespace {

struct Area {
  int x1, y1, x2, y2;
  bool empty() const { return x2 <= x1; }
};

Area painted(const unsigned char* data, int w, int h, int stride) {  // where any pixel has alpha
  Area a{w, h, 0, 0};
  for (int y = 0; y < h; ++y) {
    const auto* row = reinterpret_cast<const uint32_t*>(data + static_cast<size_t>(y) * stride);
    int left = 0, right = w;
    while (left < w && !(row[left] >> 24)) ++left;
    if (left == w) continue;
    while (!(row[right - 1] >> 24)) --right;
    a = {std::min(a.x1, left), std::min(a.y1, y), std::max(a.x2, right), y + 1};
  }
  return a;
}

void boxPass(const unsigned char* in, unsigned char* out, int n, int step, int size) {
  // A running sum; the window of an even size leans half a pixel, which the alternating passes make good.
  const int before = size / 2, after = size - before;
  int sum = 0;
  for (int i = 0; i < std::min(after, n); ++i) sum += in[i * step];
  const int64_t scale = (int64_t(1) << 24) / size;
  for (int i = 0; i < n; ++i) {
    out[i * step] = static_cast<unsigned char>((sum * scale + (1 << 23)) >> 24);
    if (i + after < n) sum += in[(i + after) * step];
    if (i - before >= 0) sum -= in[(i - before) * step];
  }
}

}  // namespace

Bounds Canvas::paintedBounds() const {
  cairo_surface_flush(surface_);
  const Area a =
      painted(cairo_image_surface_get_data(surface_), width(), height(), cairo_image_surface_get_stride(surface_));
  return a.empty() ? Bounds{} : Bounds{double(a.x1), double(a.y1), double(a.x2 - a.x1), double(a.y2 - a.y1)};
}

void Canvas::paste(const Canvas& other, double x, double y) {
  cairo_save(cr_);
  cairo_set_source_surface(cr_, other.surface_, x, y);
  cairo_paint(cr_);
  cairo_restore(cr_);
}

void blur(unsigned char* data, int width, int height, int stride, int channels, double sigmaX, double sigmaY) {
  const auto window = [](double sigma) { return static_cast<int>(sigma * 3 * std::sqrt(2 * M_PI) / 4 + .5); };
  std::vector<unsigned char> line(static_cast<size_t>(std::max(width, height)) * channels);
  std::vector<unsigned char> columns(static_cast<size_t>(height) * width * channels);
  // Rows in place, then columns by way of a turned copy, which keeps the memory access straight.
  const auto passes = [&](unsigned char* row, int n, int size) {
    if (size < 2) return;
    for (int c = 0; c < channels; ++c) {
      boxPass(row + c, line.data() + c, n, channels, size);
      boxPass(line.data() + c, row + c, n, channels, size);
      boxPass(row + c, line.data() + c, n, channels, size | 1);
    }
    std::memcpy(row, line.data(), static_cast<size_t>(n) * channels);
  };
  for (int y = 0; y < height; ++y) {
    unsigned char* row = data + static_cast<size_t>(y) * stride;
    passes(row, width, window(sigmaX));
    for (int x = 0; x < width; ++x)
      std::memcpy(&columns[(static_cast<size_t>(x) * height + y) * channels], row + x * channels, channels);
  }
  for (int x = 0; x < width; ++x) passes(&columns[static_cast<size_t>(x) * height * channels], height, window(sigmaY));
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      std::memcpy(data + static_cast<size_t>(y) * stride + x * channels,
                  &columns[(static_cast<size_t>(x) * height + y) * channels], channels);
}

// Paints a finished group with its shadow below it, or blurred.
void Canvas::finish(cairo_pattern_t* group, const Look& look) {
  cairo_surface_t* from = nullptr;
  cairo_pattern_get_surface(group, &from);
  cairo_surface_flush(from);
  const int w = cairo_image_surface_get_width(from), h = cairo_image_surface_get_height(from);
  const int stride = cairo_image_surface_get_stride(from);
  const unsigned char* data = cairo_image_surface_get_data(from);
  const bool itself = look.soften > 0 || look.smear > 0;
  const double sigma = (itself ? std::max(look.soften, look.smear) : look.shadow.blur / 2) * unit();
  if (sigma > 0 && data) {
    const Area a = painted(data, w, h, stride);
    if (a.empty()) return;
    const int more = static_cast<int>(sigma * 3) + 2, channels = itself ? 4 : 1;
    const int bw = a.x2 - a.x1 + 2 * more, bh = a.y2 - a.y1 + 2 * more;
    cairo_surface_t* soft = cairo_image_surface_create(channels == 4 ? CAIRO_FORMAT_ARGB32 : CAIRO_FORMAT_A8, bw, bh);
    const int softStride = cairo_image_surface_get_stride(soft);
    unsigned char* out = cairo_image_surface_get_data(soft);
    for (int y = a.y1; y < a.y2; ++y) {
      unsigned char* row = out + static_cast<size_t>(y - a.y1 + more) * softStride + more * channels;
      const unsigned char* src = data + static_cast<size_t>(y) * stride + a.x1 * 4;
      if (channels == 4)
        std::memcpy(row, src, static_cast<size_t>(a.x2 - a.x1) * 4);
      else
        for (int x = 0; x < a.x2 - a.x1; ++x) row[x] = src[x * 4 + 3];
    }
    blur(out, bw, bh, softStride, channels, look.smear > 0 ? 0 : sigma, sigma);
    cairo_surface_mark_dirty(soft);
    double ox, oy;
    cairo_surface_get_device_offset(from, &ox, &oy);
    const double px = a.x1 - more - ox, py = a.y1 - more - oy;
    const double drop = look.shadow.dy * unit();
    cairo_save(cr_);
    cairo_identity_matrix(cr_);
    if (channels == 4) {
      cairo_set_source_surface(cr_, soft, px, py);
      cairo_paint_with_alpha(cr_, look.opacity);
    } else {
      const Color& c = look.shadow.color;
      cairo_set_source_rgba(cr_, c.r, c.g, c.b, c.a * look.shadow.alpha * look.opacity);
      cairo_mask_surface(cr_, soft, px, py + drop);
    }
    cairo_restore(cr_);
    cairo_surface_destroy(soft);
    if (channels == 4) return;
  } else if (look.shadow.alpha > 0) {  // a hard shadow
    cairo_save(cr_);
    cairo_identity_matrix(cr_);
    double ox, oy;
    cairo_surface_get_device_offset(from, &ox, &oy);
    const Color& c = look.shadow.color;
    cairo_set_source_rgba(cr_, c.r, c.g, c.b, c.a * look.shadow.alpha * look.opacity);
    cairo_mask_surface(cr_, from, -ox, -oy + look.shadow.dy * unit());
    cairo_restore(cr_);
  }
  cairo_save(cr_);
  cairo_set_source(cr_, group);
  cairo_paint_with_alpha(cr_, look.opacity);
  cairo_restore(cr_);
}

}  // namespace art
