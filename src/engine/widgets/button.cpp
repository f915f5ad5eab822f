// A picture to press: gives way under the touch and springs back.
#include <algorithm>
#include <cmath>

#include "engine/gfx/grey.h"
#include "engine/io/files.h"
#include "engine/widgets/widgets.h"

namespace engine {

namespace {
constexpr float kPress = 0.06f, kBack = 0.12f;  // seconds down and up again
constexpr float kSmall = 0.94f, kOver = 1.04f;  // scale under the touch, and at the height of the spring back
constexpr float kLift = 0.034f;    // the face lies above the middle of the picture, by this part of its height
constexpr float kMargin = 24;      // shadow and rim at both sides of a made picture
constexpr float kOutline = 0.17f;  // of a title, in parts of its glyphs' height

float smooth(float t) {
  return t * t * (3 - 2 * t);
}

// The picture of another state, named after the normal one: "a/b.png", "_on" gives "a/b_on.png".
SpriteFrame* sibling(std::string_view picture, std::string_view ending) {
  const size_t dot = std::min(picture.rfind('.'), picture.size());
  const std::string name = std::string(picture.substr(0, dot)) + std::string(ending) + std::string(picture.substr(dot));
  if (SpriteFrame* f = frames().get(name)) return f;
  return files().exists(name) ? pictureFrame(name) : nullptr;
}

// On the grey picture of a button that is off, the title is grey too.
void paint(Text& title, const TextStyle& style, bool off) {
  constexpr Color kInk{233, 235, 245}, kEdge{71, 76, 108};
  title.setOutline(off ? kEdge : style.outlineColor, style.outline);
  title.setColor(off ? kInk : style.ink);
}
}  // namespace

Button* Button::create(std::string_view normal, std::string_view pressed, std::string_view disabled) {
  return make<Button>(normal, pressed, disabled);
}

bool Button::init(std::string_view normal, std::string_view pressed, std::string_view disabled) {
  if (!Widget::init()) return false;
  setAnchor({0.5f, 0.5f});
  setTouchable(true);
  titleStyle_.outlineColor = {11, 18, 56, 170};  // darkens whatever face lies under it
  titleStyle_.outline = static_cast<int>(std::lround(titleStyle_.px * kOutline));
  setPictures(normal, pressed, disabled);
  return true;
}

void Button::setPictures(std::string_view normal, std::string_view pressed, std::string_view disabled) {
  if (SpriteFrame* f = normal.empty() ? nullptr : pictureFrame(normal)) {
    normal_ = f;
    grey_ = nullptr;
    greyed_ = false;
    if (!sized_) Widget::setSize(f->size());
    if (!pressed_.named) pressed_.frame = sibling(normal, "_on");
    if (!disabled_.named) disabled_.frame = sibling(normal, "_off");
  }
  setState(pressed_, pressed);
  setState(disabled_, disabled);
  if (pressed_.frame == normal_) pressed_.frame = nullptr;  // the same picture would show no press at all
  placeTitle();
}

void Button::setState(State& s, std::string_view picture) {
  if (picture.empty()) return;
  if (SpriteFrame* f = pictureFrame(picture)) s = {f, true};
}

void Button::setTitle(std::string_view t) {
  if (!title_) {
    title_ = Text::create(t, titleStyle_.px, titleStyle_.font);
    if (!title_) return;
    addOwn(title_.get());
    setTitleStyle(titleStyle_);
  }
  title_->setText(t);
  placeTitle();
}

void Button::setTitleStyle(const TextStyle& s) {
  titleStyle_ = s;
  if (!title_) return;
  title_->setFont(s.font, s.px);
  paint(*title_, s, !bright() && disabled_.frame);
  placeTitle();
}

void Button::setTitleColor(Color c) {
  titleStyle_.ink = c;
  if (title_) paint(*title_, titleStyle_, !bright() && disabled_.frame);
}

void Button::setSize(Size s) {
  sized_ = true;
  Widget::setSize(s);
  placeTitle();
}

void Button::setBright(bool on) {
  const bool changed = on != bright();
  Widget::setBright(on);
  if (title_) title_->setBright(on || disabled_.frame);
  if (title_ && changed) paint(*title_, titleStyle_, !on && disabled_.frame);
  placeTitle();
}

void Button::setHighlighted(bool on) {
  if (on == highlighted()) return;
  Widget::setHighlighted(on);
  placeTitle();
  grown_ = rest();
}

void Button::pressed(bool down) {
  down_ = down;
  placeTitle();
  from_ = grown_;
  since_ = 0;
  startUpdate();
}

void Button::exit() {
  Widget::exit();
  stopUpdate();
  grown_ = rest();
}

float Button::rest() const {
  return (down_ || highlighted()) && zoom_ && !pressed_.frame ? kSmall : 1;
}

SpriteFrame* Button::shown() const {
  if (!bright() && disabled_.frame) return disabled_.frame.get();
  return (down_ || highlighted()) && pressed_.frame ? pressed_.frame.get() : normal_.get();
}

// On the middle of the face, which sinks with the pressed picture; a long title shrinks to fit.
void Button::placeTitle() {
  if (!title_) return;
  const SpriteFrame* f = shown();
  const Size s = size(), p = f ? f->size() : s;
  const float lift = f ? p.h * kLift : 0, sunk = f && f == pressed_.frame.get() ? 2 * lift - 1 : 0;
  title_->setPosition({s.w / 2, s.h / 2 + lift - sunk});
  const float room = p.w - kMargin - p.h * 0.3f, needed = title_->size().w;
  title_->setScale(f && needed > room && room > 0 ? room / needed : 1);
}

void Button::update(float dt) {
  since_ += dt;
  const float t = std::min(since_ / (down_ ? kPress : kBack), 1.0f);
  if (down_ || highlighted() || !zoom_) {
    grown_ = std::lerp(from_, rest(), smooth(t));
  } else {
    grown_ = t < 0.6f ? std::lerp(from_, kOver, smooth(t / 0.6f)) : std::lerp(kOver, 1.0f, smooth((t - 0.6f) / 0.4f));
  }
  if (t >= 1) stopUpdate();
}

void Button::draw(Renderer& r, const Affine& world, float alpha) {
  SpriteFrame* f = shown();
  if (!f || !f->texture()) return;
  const Size s = size(), p = f->size();
  bool dark = !bright() && f != disabled_.frame.get();
  if (dark && !std::exchange(greyed_, true)) grey_ = greyed(*f);
  if (dark && grey_) {
    f = grey_.get();
    dark = false;
  }
  drawPart(r, *f->texture(), f->pixels(), {(s.w - p.w) / 2, (s.h - p.h) / 2, p.w, p.h}, world, alpha, dark);
}

void Button::visit(Renderer& r, const Affine& parent, float alpha) {
  if (grown_ == 1) return Widget::visit(r, parent, alpha);
  const Vec2 middle = transform()({size().w / 2, size().h / 2});
  const float g = grown_;
  Widget::visit(r, parent * Affine{g, 0, 0, g, middle.x * (1 - g), middle.y * (1 - g)}, alpha);
}

}  // namespace engine
