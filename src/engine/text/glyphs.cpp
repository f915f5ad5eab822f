/*
 * Reads styles from dictionaries and packs their glyphs, drawn on demand, into texture pages. A
 * style is parsed once per file name and stays for the whole run; atlases refer to it and live
 * while somebody holds them. get() looks a glyph up or has the face draw its mask and rim, and
 * keep() stamps these at a cursor that runs along rows and pages.
 */
#include "engine/text/glyphs.h"

#include <algorithm>
#include <cmath>

#include "engine/anim/tracks.h"
#include "engine/core/log.h"
#include "engine/io/files.h"

namespace engine {
namespace {

GlyphStyle read(std::string_view file) {
  GlyphStyle s;
  std::string font;
  if (!file.empty() && files().exists(file)) {
    const rapidjson::Document d = files().dict(file);
    const auto number = [&](const char* key, float& to) {
      if (d.IsObject() && d.HasMember(key) && d[key].IsNumber()) to = d[key].GetFloat();
    };
    const auto text = [](const rapidjson::Value& v) { return std::string_view(v.GetString(), v.GetStringLength()); };
    const auto add = [&](const rapidjson::Value& v) {
      Color c;
      if (v.IsString() && parseColor(text(v), c)) s.colors.push_back(c);
    };
    number("px", s.px);
    number("outline", s.outline);
    if (d.IsObject() && d.HasMember("font") && d["font"].IsString()) font = text(d["font"]);
    if (d.IsObject() && d.HasMember("outlineColor") && d["outlineColor"].IsString()) {
      parseColor(text(d["outlineColor"]), s.outlineColor);
    }
    if (d.IsObject() && d.HasMember("color")) {
      // The file's colours replace the usual ones instead of joining them; if none can be parsed,
      // the usual ones return.
      const auto usual = std::exchange(s.colors, {});
      if (d["color"].IsArray()) {
        for (const auto& v : d["color"].GetArray()) add(v);
      } else {
        add(d["color"]);
      }
      if (s.colors.empty()) s.colors = usual;
    }
    if (d.IsObject() && d.HasMember("signs") && d["signs"].IsObject()) {
      for (const auto& m : d["signs"].GetObject()) {
        SpriteFrame* picture = m.value.IsString() ? pictureFrame(text(m.value)) : nullptr;
        // advance() divides by this height, so a picture without one is left out and the font
        // draws the letter.
        if (picture && picture->size().h > 0) s.signs.emplace(text(m.name), picture);
      }
    }
  }
  s.px = std::clamp(s.px, 4.0f, 400.0f);
  s.face = &face(font, Usual::Label);
  return s;
}

// Doubles the side until six em fit: 36 px gives 256, 100 px needs 600 and gives 1024.
int pageSide(float px) {
  int side = 256;
  while (side < 2048 && static_cast<float>(side) < px * 6) side *= 2;
  return side;
}

}  // namespace

SpriteFrame* GlyphStyle::sign(std::string_view glyph) const {
  const auto found = signs.find(glyph);
  return found == signs.end() ? nullptr : found->second.get();
}

float GlyphStyle::advance(std::string_view glyph) const {
  const SpriteFrame* picture = sign(glyph);
  // Scaled to one em of height, a picture of 80 x 40 is 2 em wide and advances by 2.1.
  return picture ? picture->size().w / picture->size().h + kSignGap : face->advance(glyph);
}

const GlyphStyle& glyphStyle(std::string_view file) {
  // Never freed, and map nodes do not move, so the references in atlases stay valid.
  static auto* all = new std::map<std::string, GlyphStyle, std::less<>>;
  auto known = all->find(file);
  if (known == all->end()) known = all->emplace(file, read(file)).first;
  return known->second;
}

std::shared_ptr<GlyphAtlas> GlyphAtlas::of(std::string_view style, float px) {
  static auto* all = new std::map<std::string, std::weak_ptr<GlyphAtlas>>;
  px = std::clamp(px, 4.0f, 600.0f);
  std::weak_ptr<GlyphAtlas>& known = (*all)[strf("%.3f|", px).append(style)];
  if (auto glyphs = known.lock()) return glyphs;
  auto glyphs = std::make_shared<GlyphAtlas>(glyphStyle(style), px);
  known = glyphs;
  // The new entry must be stored before this sweep, or it would count as expired and go too.
  std::erase_if(*all, [](const auto& entry) { return entry.second.expired(); });
  return glyphs;
}

const GlyphAtlas::Glyph& GlyphAtlas::get(std::string_view glyph) {
  if (const auto known = all_.find(glyph); known != all_.end()) return known->second;
  // The pen scales with the glyphs, and half of it lies outside: outline 4 at 36 px gives a rim of
  // 4 at 72 px.
  const float rim = style_.outline / style_.px * px_ / 2;
  Glyph l;
  if (glyph != " ") {
    const float capital = style_.face->capital() * px_;
    // Rows count down from the baseline: the colours start 1.06 capitals above it and end 0.34
    // below.
    const Ramp ink{style_.colors, -1.06f * capital, 1.4f * capital};
    l.face = keep(style_.face->draw(glyph, px_, 0), ink);
    if (rim > 0) {
      const int width = std::max(1, static_cast<int>(std::lround(rim)));
      l.rim = keep(style_.face->draw(glyph, px_, width), Ramp{{style_.outlineColor}});
    }
  }
  return all_.emplace(glyph, std::move(l)).first->second;
}

// Glyphs stand in rows on a page; a full one stays as it is and the next begins.
GlyphAtlas::Picture GlyphAtlas::keep(const GlyphMask& m, const Ramp& ink) {
  if (!m.pixels) return {};
  const int w = m.pixels->w + 2, h = m.pixels->h + 2;  // a free pixel all round
  if (page_ && x_ + w > page_->surface()->w) {
    x_ = 0;
    y_ += std::exchange(row_, 0);
  }
  // Checked after the row break, which may have moved y_ down. The new page is at least as large
  // as the glyph, and earlier pictures hold on to the old page.
  if (!page_ || y_ + h > page_->surface()->h) {
    const int side = std::max({pageSide(px_), w, h});
    page_ = Texture::fromSurface("glyphs", emptyPixels(side, side).release());
    x_ = y_ = row_ = 0;
    if (!page_) return {};
  }
  const int penX = x_ + 1 + m.left, base = y_ + 1 + m.base;
  Ramp moved = ink;
  moved.top += static_cast<float>(base);
  stamp(page_->surface(), m, penX, base, moved);
  page_->repainted();
  // The corner does not depend on the place on the page: with left 2 and base 30 it is (-3, -31),
  // free pixel included.
  Picture p{page_,
            {static_cast<float>(x_), static_cast<float>(y_), static_cast<float>(w), static_cast<float>(h)},
            {static_cast<float>(x_ - penX), static_cast<float>(y_ - base)}};
  x_ += w;
  row_ = std::max(row_, h);
  return p;
}

}  // namespace engine
