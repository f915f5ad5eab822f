// The labels: one picture for a whole text, or glyph by glyph for numbers.
#include <cmath>

#include "engine/text/glyphs.h"
#include "engine/widgets/widgets.h"

namespace engine {
namespace {

constexpr float kDimText = 0.62f;  // as pictures of widgets that are switched dark

Color tint(Color c, bool bright, float alpha) {
  const auto channel = [&](uint8_t v) { return bright ? v : static_cast<uint8_t>(std::lround(v * kDimText)); };
  return {channel(c.r), channel(c.g), channel(c.b), static_cast<uint8_t>(std::lround(std::min(alpha, 1.0f) * 255))};
}

}  // namespace

// --- Text

Text* Text::create(std::string_view text, float px, std::string_view font) {
  return make<Text>(text, px, font);
}

bool Text::init(std::string_view text, float px, std::string_view font) {
  setAnchor({0.5f, 0.5f});
  text_ = text;
  setFont(font, px);
  return Label::init();
}

void Text::setText(std::string_view t) {
  if (t == text_) return;
  text_ = t;
  refresh();
}

void Text::setOutline(Color c, int width) {
  style_.outlineColor = c;
  style_.outline = width;
  picture_ = nullptr;
}

void Text::setFont(std::string_view font, float px) {
  style_.font = font;
  style_.px = px > 0 ? px : 28;
  refresh();
}

void Text::setArea(Size area, int align) {
  style_.area = area;
  style_.align = align;
  refresh();
}

void Text::refresh() {
  picture_ = nullptr;
  setSize(textSize(text_, style_));
}

// The colour goes into the picture only when an outline must keep its own.
void Text::draw(Renderer& r, const Affine& world, float alpha) {
  if (text_.empty()) return;
  const float density = textDensity(size(), style_, sharp_.next(r.density(world), r.density({})));
  const Color ink = style_.outline > 0 ? color() : Color{};
  if (!picture_ || density != density_ || ink != ink_) {
    style_.ink = ink_ = ink;
    density_ = density;
    Size box;
    picture_ = drawText(text_, style_, box, density);
  }
  if (!picture_) return;
  const Size pixels = picture_->size();
  const float w = pixels.w / density, h = pixels.h / density;
  const Vec2 corner = r.snap({(size().w - w) / 2, (size().h + h) / 2}, world);
  r.quad(*picture_, {0, 0, pixels.w, pixels.h}, {corner.x, corner.y - h, w, h}, world,
         tint(style_.outline > 0 ? Color{} : color(), bright(), alpha));
}

// --- BitmapText

BitmapText* BitmapText::create(std::string_view text, std::string_view font) {
  return make<BitmapText>(text, font);
}

AtlasText* AtlasText::create(std::string_view text, std::string_view font) {
  return make<AtlasText>(text, font);
}

bool BitmapText::init(std::string_view text, std::string_view font) {
  setAnchor({0.5f, 0.5f});
  text_ = text;
  setFont(font);
  return Label::init();
}

void BitmapText::setText(std::string_view t) {
  if (t == text_) return;
  text_ = t;
  layOut();
}

void BitmapText::setFont(std::string_view font, float px) {
  font_ = font;
  full_ = px > 0 ? px : glyphStyle(font).px;
  glyphs_ = nullptr;
  layOut();
}

void BitmapText::setAlign(int align) {
  const Vec2 to{align < 0 ? 0 : align > 0 ? 1 : 0.5f, anchor().y};
  setX(position().x + (to.x - anchor().x) * size().w * scale().x);
  setAnchor(to);
}

void BitmapText::setRoom(float width) {
  room_ = width;
  layOut();
}

void BitmapText::layOut() {
  const GlyphStyle& style = glyphStyle(font_);
  float ems = 0;
  eachGlyph(text_, [&](std::string_view glyph) { ems += style.advance(glyph); });
  px_ = room_ > 0 && ems * full_ > room_ ? room_ / ems : full_;
  width_ = ems * px_;
  setSize({width_, kLineHeight * px_});
}

void BitmapText::draw(Renderer& r, const Affine& world, float alpha) {
  if (text_.empty()) return;
  const float density = sharp_.next(r.density(world), r.density({}));
  if (!glyphs_ || glyphs_->px() != px_ * density) glyphs_ = GlyphAtlas::of(font_, px_ * density);
  const float scale = px_ / glyphs_->px();  // points per pixel
  const GlyphStyle& style = glyphStyle(font_);
  const Face& f = *style.face;
  const Vec2 start = r.snap({(size().w - width_) / 2, size().h / 2 - f.capital() * px_ / 2}, world);
  const Color c = tint(color(), bright(), alpha);
  // All outlines first: they reach under the neighbours.
  for (auto part : {&GlyphAtlas::Glyph::rim, &GlyphAtlas::Glyph::face}) {
    float pen = 0;
    eachGlyph(text_, [&](std::string_view glyph) {
      const float room = style.advance(glyph) * px_;
      if (SpriteFrame* sign = style.sign(glyph)) {
        const Rect box{start.x + pen, (size().h - px_) / 2, room - GlyphStyle::kSignGap * px_, px_};
        if (part == &GlyphAtlas::Glyph::face) drawFrame(r, sign, box, world, alpha);
        pen += room;
        return;
      }
      const GlyphAtlas::Picture& p = glyphs_->get(glyph).*part;
      if (p.page) {
        const float x = std::round((pen + (room - f.width(glyph) * px_) / 2) / scale) + p.corner.x;
        r.quad(*p.page, p.part,
               {start.x + x * scale, start.y - (p.corner.y + p.part.h) * scale, p.part.w * scale, p.part.h * scale},
               world, c);
      }
      pen += room;
    });
  }
}

}  // namespace engine
