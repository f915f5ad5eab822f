/*
 * Turns a text into one texture in steps: layOut() breaks and measures it in points, place() draws
 * the lines' masks and finds their pens in pixels, and paint() stamps them onto one surface.
 * textSize() stops after the first step, so it agrees with the box from drawText(). Finished
 * textures are found again by a key, through weak references. Sharpness stands apart and picks the
 * density to ask for.
 */
#include "engine/text/text.h"

#include <algorithm>
#include <cmath>

#include "engine/core/log.h"
#include "engine/text/fonts.h"

namespace engine {
namespace {

constexpr float kMaxLength = 4096;  // pixels, the side of a texture that every device takes

// widths[i] belongs to all[i]. There is at least one line, even for an empty text, and the height
// relies on that.
struct Lines {
  const Face* face;
  std::vector<std::string> all;
  std::vector<float> widths;  // points
  Size box;
};

// Breaks at spaces, or within a word that is too long for a line.
void wrap(const Face& f, std::string_view paragraph, float em, std::vector<std::string>& lines) {
  while (true) {
    size_t end = em > 0 ? f.fitting(paragraph, em) : paragraph.size();
    if (end >= paragraph.size()) break;
    // The search includes the byte just behind the fitting part: if "ab" of "ab cd" fits, the line
    // still ends at that space. A space at 0 is refused, as it would give an empty line.
    const size_t space = paragraph.rfind(' ', end);
    if (space != paragraph.npos && space > 0) {
      end = space;
    } else {
      while (end == 0 || (end < paragraph.size() && (paragraph[end] & 0xC0) == 0x80)) ++end;
    }
    lines.emplace_back(paragraph.substr(0, end));
    // Spaces at the break do not start the next line, and if nothing else is left there is no next
    // line.
    paragraph.remove_prefix(std::min(paragraph.find_first_not_of(' ', end), paragraph.size()));
    if (paragraph.empty()) return;
  }
  lines.emplace_back(paragraph);
}

Lines layOut(std::string_view text, const TextStyle& s) {
  Lines l{&face(s.font, s.area.w > 0 ? Usual::Message : Usual::Label), {}, {}, {}};
  // Runs once more at the very end, so "a\n" gives two lines, the second empty.
  for (size_t at = 0; at <= text.size();) {
    const size_t end = std::min(text.find('\n', at), text.size());
    wrap(*l.face, text.substr(at, end - at), s.area.w / s.px, l.all);
    at = end + 1;
  }
  for (const std::string& line : l.all) {
    l.widths.push_back(l.face->width(line) * s.px);
    l.box.w = std::max(l.box.w, l.widths.back());
  }
  // Three lines at 28 px: (1.2 + 2 * 1.435) * 28 = 113.96 points.
  l.box.h = (kLineHeight + kLineStep * static_cast<float>(l.all.size() - 1)) * s.px;
  if (s.area.w > 0) l.box.w = s.area.w;
  if (s.area.h > 0) l.box.h = s.area.h;
  return l;
}

struct Placed {
  GlyphMask glyphs, rim;
  int x, y;  // of the pen, from the box's upper left corner
};

std::vector<Placed> place(const Lines& l, const TextStyle& s, float density, int rim) {
  std::vector<Placed> all;
  const float middle = static_cast<float>(l.all.size() - 1) / 2;
  for (size_t i = 0; i < l.all.size(); ++i) {
    const float free = l.box.w - l.widths[i];
    const float x = s.align < 0 ? 0 : s.align > 0 ? free : free / 2;
    // The block of lines is centred by its capitals: each baseline lies half a capital below the
    // middle of its line. Of two lines, the first goes up by half a step and the second down by
    // half.
    const float y = l.box.h / 2 + ((static_cast<float>(i) - middle) * kLineStep + l.face->capital() / 2) * s.px;
    Placed p{l.face->draw(l.all[i], s.px * density, 0),
             {},
             static_cast<int>(std::lround(x * density)),
             static_cast<int>(std::lround(y * density))};
    if (rim > 0) p.rim = l.face->draw(l.all[i], s.px * density, rim);
    all.push_back(std::move(p));
  }
  return all;
}

// How far the glyphs reach over the box, at the side where it is most.
int marginOf(const std::vector<Placed>& lines, int w, int h, int under) {
  int margin = 0;
  for (const Placed& p : lines) {
    for (const GlyphMask* m : {&p.glyphs, &p.rim}) {
      if (!m->pixels) continue;
      const int x = p.x - m->left, y = p.y - m->base;
      margin = std::max({margin, -x, -y, x + m->pixels->w - w, y + m->pixels->h + under - h});
    }
  }
  return margin;
}

Pixels paint(const Lines& l, const TextStyle& s, float density) {
  // A thin outline at low density still gets one pixel instead of rounding away.
  const int rim = s.outline > 0 ? std::max(1, static_cast<int>(std::lround(s.outline * density / 2))) : 0;
  const int under = rim > 0 ? static_cast<int>(std::lround(l.face->under() * s.px * density)) : 0;
  const int w = static_cast<int>(std::ceil(l.box.w * density)), h = static_cast<int>(std::ceil(l.box.h * density));
  const std::vector<Placed> lines = place(l, s, density, rim);
  const int margin = marginOf(lines, w, h, under);
  Pixels p = emptyPixels(std::max(1, w + 2 * margin), std::max(1, h + 2 * margin));
  if (!p) return nullptr;
  const Ramp ink{{s.ink}}, edge{{s.outlineColor}};
  // All edges go down before any ink, or the rim of one line could cover the letters of the line
  // above.
  for (const Placed& line : lines) {
    if (under > 0) stamp(p.get(), line.rim, margin + line.x, margin + line.y + under, edge);
    stamp(p.get(), line.rim, margin + line.x, margin + line.y, edge);
  }
  for (const Placed& line : lines) stamp(p.get(), line.glyphs, margin + line.x, margin + line.y, ink);
  return p;
}

// Whatever changes the picture must be in here, or two different texts would share a texture.
std::string keyOf(std::string_view text, const TextStyle& s, float density) {
  const auto number = [](Color c) { return static_cast<unsigned>(c.r << 24 | c.g << 16 | c.b << 8 | c.a); };
  return strf("%s|%g|%x|%x|%d|%g|%g|%d|%g|", s.font.c_str(), s.px, number(s.ink), number(s.outlineColor), s.outline,
              s.area.w, s.area.h, s.align, density)
      .append(text);
}

}  // namespace

Size textSize(std::string_view text, const TextStyle& style) {
  return layOut(text, style).box;
}

bool canBeSeen(std::string_view text) {
  return face({}, Usual::Message).shows(text);
}

float textDensity(Size box, const TextStyle& style, float wanted) {
  // Three em are set aside for what reaches over the box: 1000 points at 28 px allow 4096 / 1084,
  // about 3.78.
  return std::min(wanted, kMaxLength / (std::max(box.w, box.h) + 3 * style.px));
}

RefPtr<Texture> drawText(std::string_view text, const TextStyle& style, Size& box, float density) {
  static auto* drawn = new std::map<std::string, Weak<Texture>>;
  static size_t tidyAt = 64;
  const Lines l = layOut(text, style);
  // Set before the early returns, so the caller gets the size even without a texture.
  box = l.box;
  if (text.empty() || !l.face->usable()) return nullptr;
  // Limited before the key is made, so that all requests beyond the limit find the same texture.
  density = textDensity(box, style, density);
  std::string key = keyOf(text, style, density);
  if (const auto found = drawn->find(key); found != drawn->end() && found->second) return found->second.get();
  RefPtr<Texture> t = Texture::fromSurface(key, paint(l, style, density).release());
  if (!t) return nullptr;
  (*drawn)[std::move(key)] = t.get();
  // Sweeps dead entries only now and then: if 50 survive, the next sweep waits for more than 164.
  if (drawn->size() > tidyAt) {
    std::erase_if(*drawn, [](const auto& entry) { return !entry.second; });
    tidyAt = 2 * drawn->size() + 64;
  }
  return t;
}

float Sharpness::next(float wanted, float usual) {
  const bool rests = std::abs(wanted - seen) < 1e-4f * wanted;
  seen = wanted;
  if (drawn == 0) {
    drawn = wanted < usual / 2 ? usual : wanted;  // probably growing
  } else if (rests || wanted > 1.5f * drawn) {
    // Drawn at 2, a label growing through 2.5 is stretched, and one beyond 3 is drawn anew at
    // once. A shrinking one waits until two calls in a row agree.
    if (std::abs(wanted - drawn) > 1e-3f * wanted) drawn = wanted;
  }
  return drawn;
}

}  // namespace engine
