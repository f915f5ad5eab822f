// Texts as outlines, and emoji as stickers.
#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <stdexcept>

#include "assetc/canvas.h"

namespace art {

namespace {

struct Font {
  const char* name;
  int weight;
  double cap;  // height of the capitals, of the size
};
// An unknown or empty name gives the ui font. The fonts are static, so the reference stays good.
const Font& fontOf(std::string_view font) {
  static const Font ui{"League Spartan", 800, .66}, soft{"League Spartan", 600, .66}, joy{"Lemonada", 700, .72};
  return font == "joy" ? joy : font == "soft" ? soft : ui;
}

// Sets up one text with its font and measures it in pixels. It owns the PangoLayout and releases
// it at the end, so it must not be copied.
struct Layout {
  PangoLayout* layout;
  double baseline, x, y, w, h;  // logical box; y from the baseline
  Layout(cairo_t* cr, const std::string& text, double px, const Letters& how) : layout(pango_cairo_create_layout(cr)) {
    const Font& font = fontOf(how.font);
    PangoFontDescription* d = pango_font_description_new();
    // Pango keeps this pointer instead of copying the text, which works because the names are
    // literals.
    pango_font_description_set_family_static(d, font.name);
    pango_font_description_set_weight(d, static_cast<PangoWeight>(how.weight ? how.weight : font.weight));
    pango_font_description_set_absolute_size(d, px * PANGO_SCALE);
    // Without hinting and rounding, widths grow evenly with the size. Callers count on that when
    // they measure at one size and scale to another.
    cairo_font_options_t* exact = cairo_font_options_create();
    cairo_font_options_set_hint_style(exact, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(exact, CAIRO_HINT_METRICS_OFF);
    PangoContext* context = pango_layout_get_context(layout);
    pango_cairo_context_set_font_options(context, exact);
    pango_context_set_round_glyph_positions(context, FALSE);
    // The context was changed behind the layout's back, so the layout has to be told to drop what
    // it worked out before.
    pango_layout_context_changed(layout);
    cairo_font_options_destroy(exact);
    pango_layout_set_font_description(layout, d);
    pango_font_description_free(d);
    if (how.spacing != 0) {
      PangoAttrList* list = pango_attr_list_new();
      pango_attr_list_insert(list, pango_attr_letter_spacing_new(static_cast<int>(how.spacing * PANGO_SCALE)));
      pango_layout_set_attributes(layout, list);
      pango_attr_list_unref(list);
    }
    pango_layout_set_text(layout, text.c_str(), -1);
    PangoRectangle box;
    pango_layout_get_extents(layout, nullptr, &box);
    baseline = double(pango_layout_get_baseline(layout)) / PANGO_SCALE;
    // Pango measures from the top of the layout; taking off the baseline makes y negative for text
    // above it: 0 with a baseline of 30 becomes -30.
    x = double(box.x) / PANGO_SCALE, y = double(box.y) / PANGO_SCALE - baseline;
    w = double(box.width) / PANGO_SCALE, h = double(box.height) / PANGO_SCALE;
  }
  ~Layout() { g_object_unref(layout); }
};

using Surface = std::shared_ptr<cairo_surface_t>;
Surface own(cairo_surface_t* s) {
  return {s, cairo_surface_destroy};
}

constexpr int kEmoji = 200;  // canvas of one emoji; its native picture is 136 × 128

// The native picture in the middle of a square canvas. One cache per thread: surfaces are not shared.
Surface native(const std::string& text) {
  thread_local std::map<std::string, Surface> cache;
  Surface& s = cache[text];
  if (s) return s;
  s = own(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kEmoji, kEmoji));
  cairo_t* cr = cairo_create(s.get());
  PangoLayout* layout = pango_cairo_create_layout(cr);
  PangoFontDescription* d = pango_font_description_from_string("Noto Color Emoji");
  pango_font_description_set_absolute_size(d, 109 * PANGO_SCALE);
  pango_layout_set_font_description(layout, d);
  pango_font_description_free(d);
  pango_layout_set_text(layout, text.c_str(), -1);
  PangoRectangle ink;
  pango_layout_get_pixel_extents(layout, &ink, nullptr);
  // A single picture is about 136 wide, so more than 150 means two side by side, and less than 20
  // means next to nothing was drawn.
  const bool missing = pango_layout_get_unknown_glyphs_count(layout) > 0 || ink.width < 20 || ink.width > 150;
  cairo_move_to(cr, kEmoji / 2 - ink.width / 2 - ink.x, kEmoji / 2 - ink.height / 2 - ink.y);
  pango_cairo_show_layout(cr, layout);
  g_object_unref(layout);
  cairo_destroy(cr);
  cairo_surface_flush(s.get());
  if (missing) {  // unknown ones come as boxes, unknown pairs as two pictures
    // The slot already holds the wrong picture; left there, the next call would return it as a
    // good one. The reference s is dead after this.
    cache.erase(text);
    throw std::runtime_error("no such emoji: " + text);
  }
  return s;
}

// The emoji on its paper edge: every point within r of the picture's alpha, without the pale halos some emoji carry.
Surface rimmed(const std::string& text, double r, const Color& color) {
  thread_local std::map<std::pair<std::string, std::vector<int>>, Surface> cache;
  // The radius in quarter pixels, so that nearly equal ones share a cache entry: 5 and 5.1 both
  // give 20.
  const int fine = static_cast<int>(r * 4 + .5);
  Surface& made = cache[{text, {fine, int(color.r * 255), int(color.g * 255), int(color.b * 255)}}];
  if (made) return made;
  const Surface picture = native(text);
  const int reach = static_cast<int>(std::ceil(fine / 4. + .5));
  std::vector<int> hard(kEmoji * kEmoji);
  for (int y = 0; y < kEmoji; ++y) {
    const unsigned char* in =
        cairo_image_surface_get_data(picture.get()) + y * cairo_image_surface_get_stride(picture.get());
    // Alpha up to 160 counts as nothing and from 224 as solid, with a steep ramp between: 192
    // gives 128. This is what drops the halos from the rim's shape.
    for (int x = 0; x < kEmoji; ++x) hard[y * kEmoji + x] = std::clamp((in[x * 4 + 3] - 160) * 4, 0, 255);
  }
  const Surface mask = own(cairo_image_surface_create(CAIRO_FORMAT_A8, kEmoji, kEmoji));
  unsigned char* out = cairo_image_surface_get_data(mask.get());
  const int stride = cairo_image_surface_get_stride(mask.get());
  for (int dy = -reach; dy <= reach; ++dy)
    for (int dx = -reach; dx <= reach; ++dx) {
      // Full inside the radius, fading out over one pixel at its edge: for a radius of 5, a
      // distance of 4.5 gives 256, 5 gives 128 and 5.5 gives 0.
      const int weight = static_cast<int>(256 * std::clamp(fine / 4. + .5 - std::sqrt(dx * dx + dy * dy), 0., 1.));
      if (weight == 0) continue;
      // Staying reach away from the borders keeps y + dy and x + dx inside hard.
      for (int y = reach; y < kEmoji - reach; ++y)
        for (int x = reach; x < kEmoji - reach; ++x)
          out[y * stride + x] = std::max<int>(out[y * stride + x], hard[(y + dy) * kEmoji + x + dx] * weight >> 8);
    }
  // The pixels were written directly, so cairo must be told before it uses the mask.
  cairo_surface_mark_dirty(mask.get());
  made = own(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kEmoji, kEmoji));
  cairo_t* cr = cairo_create(made.get());
  cairo_set_source_rgba(cr, color.r, color.g, color.b, color.a);
  cairo_mask_surface(cr, mask.get(), 0, 0);
  cairo_set_source_surface(cr, picture.get(), 0, 0);
  cairo_paint(cr);
  cairo_destroy(cr);
  return made;
}

}  // namespace

// The logical width, with the room around the glyphs, not that of the ink. The tiny surface exists
// just to give Pango a context.
double Canvas::textWidth(const std::string& text, double px, const Letters& letters) {
  const Surface s = own(cairo_image_surface_create(CAIRO_FORMAT_A8, 1, 1));
  cairo_t* cr = cairo_create(s.get());
  const double w = Layout(cr, text, px, letters).w;
  cairo_destroy(cr);
  return w;
}

void Canvas::text(double x, double y, const std::string& text, double px, const Paint& fill, const Letters& how) {
  if (text.empty()) return;
  const Look& look = how.look;
  // Effects apply to the text as a whole: it is drawn again inside a layer, with the look cleared
  // so that this branch is not taken twice. Stroke and fill thus cast one shadow.
  if (look.shadow.alpha > 0 || look.soften > 0 || look.opacity < 1) {
    Letters plain = how;
    plain.look = {};
    return layer(look, [&] { this->text(x, y, text, px, fill, plain); });
  }
  const Layout l(cr_, text, px, how);
  // anchor is the share of the width left of x: 0, .5 and 1 align left, middle and right. With
  // middle, the capitals are centred on y: at 40 px and a cap of .66 the baseline lies 13.2 below.
  const double left = x - l.w * how.anchor, base = how.middle ? y + fontOf(how.font).cap * px / 2 : y;
  cairo_new_path(cr_);
  cairo_move_to(cr_, left - l.x, base - l.baseline);
  pango_cairo_layout_path(cr_, l.layout);
  // The stroke comes first and the fill covers its inner half, so a width of 6 shows 3 outside the
  // letters.
  if (how.width > 0 && how.stroke.kind != Paint::None) {
    source(how.stroke, left, base + l.y, l.w, l.h, 1);
    cairo_set_line_width(cr_, how.width);
    cairo_stroke_preserve(cr_);
  }
  if (fill.kind != Paint::None) {
    source(fill, left, base + l.y, l.w, l.h, 1);
    cairo_fill_preserve(cr_);
  }
  // The path was preserved for the fill; left in place, it would join the next shape drawn.
  cairo_new_path(cr_);
}

void Canvas::emoji(double x, double y, const std::string& text, double width, double turn, const Rim& rim) {
  // k scales the native picture to the width asked for: 68 gives .5. The factor 1.42 is just over
  // the square root of 2, so the box holds the square canvas at any turn.
  const double k = width / 136, half = kEmoji / 2. * k * 1.42;
  // The rim is asked for in final pixels but made on the native picture, so it is divided by k: 4
  // at half size is 8 there.
  const Surface whole = rim.r > 0 ? rimmed(text, rim.r / k, rim.color) : native(text);
  layer({.shadow = rim.shadow}, box(x - half, y - half, 2 * half, 2 * half), 1, [&] {
    at(x, y, turn, k, k, [&] {
      cairo_set_source_surface(cr_, whole.get(), -kEmoji / 2, -kEmoji / 2);
      cairo_pattern_set_filter(cairo_get_source(cr_), CAIRO_FILTER_GOOD);
      cairo_paint(cr_);
    });
  });
}

}  // namespace art
