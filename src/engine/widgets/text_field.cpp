// What the player types into: one line, or several where the field is tall enough. The hint shows while it is empty.
#include <algorithm>
#include <array>

#include "engine/widgets/widgets.h"

namespace engine {

namespace {
constexpr float kTall = 3;  // heights of a character: from here on the text wraps

// One owner for all fields, so at most one is focused. The reference is weak and does not keep a
// field alive.
Weak<TextField>& keyboardOwner() {
  static Weak<TextField> field;
  return field;
}

bool startsCharacter(char c) {
  // In UTF-8 the bytes after the first of a character have the form 10xxxxxx.
  return (c & 0xC0) != 0x80;
}

// The first `characters` characters of a UTF-8 text; 0: all.
std::string_view cut(std::string_view t, int characters) {
  if (characters <= 0) return t;
  int seen = 0;
  for (size_t i = 0; i < t.size(); ++i) {
    // Cuts before the first byte of the character that is too many, so none is split. "äbc" cut to
    // 2 gives "äb", which is three bytes.
    if (startsCharacter(t[i]) && ++seen > characters) return t.substr(0, i);
  }
  return t;
}
}  // namespace

TextField* TextField::create(std::string_view hint, float px) {
  return make<TextField>(hint, px);
}

bool TextField::init(std::string_view hint, float px) {
  if (!Label::init()) return false;
  hint_ = hint;
  px_ = px;
  shown_ = Text::create(hint, px);
  if (!shown_) return false;
  setAnchor({0.5f, 0.5f});
  setTouchable(true);
  shown_->setAnchor({0, 0.5f});
  addOwn(shown_.get());
  // Leaves half a px on either side of the hint, the same edge that refresh uses.
  setSize({shown_->size().w + px, px * 1.6f});
  return true;
}

void TextField::setText(std::string_view t) {
  Label::setText(cut(t, max_));
  refresh();
}

void TextField::setSize(Size s) {
  Label::setSize(s);
  refresh();
}

void TextField::setColor(Color c) {
  Label::setColor(c);
  if (shown_) shown_->setColor(c);
}

void TextField::focus() {
  if (focused()) return;
  // The other field must let go while it still owns the keyboard, since blur does nothing for a
  // field that is not focused.
  if (TextField* other = keyboardOwner().get()) other->blur();
  keyboardOwner() = this;
  TouchListener elsewhere;
  elsewhere.began = [this](const TouchInfo& t) {
    // A touch outside ends the writing. The false below leaves that touch to others.
    if (!Rect{0, 0, size().w, size().h}.contains(toLocal(t.pos))) blur();
    return false;
  };
  elsewhere.swallow = false;  // or it would keep the wheel from what lies behind
  outside_ = listenTouch(elsewhere);
  refresh();
}

void TextField::blur() {
  if (!focused()) return;
  // Comes before refresh, which asks focused() whether to show the hint.
  keyboardOwner() = nullptr;
  unlistenTouch(outside_);
  refresh();
}

bool TextField::focused() const {
  return keyboardOwner().get() == this;
}

void TextField::typed(std::string_view utf8) {
  // Input goes to the owner of the keyboard, held here while its text changes.
  RefPtr<TextField> field = keyboardOwner().get();
  if (!field) return;
  const bool manyLines = field->size().h > kTall * field->px_;
  // In a low field a line break on its own reports the entry and changes no text. One inside a
  // longer text is dropped by the loop below.
  if (utf8 == "\n" && !manyLines) return raise(kEntered);
  std::string t = field->text();
  for (char c : utf8) {
    if (c == '\n' && manyLines) t += c;
    if (c != '\b') {
      // Without the cast, bytes of characters beyond ASCII could count as negative and be dropped
      // as control characters.
      if (static_cast<unsigned char>(c) >= ' ') t += c;
      continue;
    }
    while (!t.empty() && !startsCharacter(t.back())) t.pop_back();
    // The bytes that follow the first one are gone by now, so a backspace takes the whole
    // character.
    if (!t.empty()) t.pop_back();
  }
  field->setText(t);
}

bool TextField::endWriting() {
  TextField* field = keyboardOwner().get();
  if (field) field->blur();
  return field;
}

void TextField::clicked() {
  focus();
}

void TextField::exit() {
  // Leaving the scene gives up the keyboard and the listener for touches outside.
  blur();
  Label::exit();
}

// The end of a long text stays in sight while it is typed.
void TextField::refresh() {
  if (!shown_) return;
  // The hint goes as soon as the field is focused, even if nothing has been typed.
  const bool hint = text_.empty() && !focused();
  shown_->setText(hint ? hint_ : text_);
  shown_->setOpacity(hint ? 150 : 255);
  const float edge = px_ / 2;
  if (size().h > kTall * px_) {
    // A tall field has its cursor in the text itself, and draw leaves it out there.
    if (focused()) shown_->setText(text_ + "|");
    shown_->setArea({size().w - 2 * edge, 0}, -1);
    shown_->setAnchor({0, 1});
    // The text hangs from the upper edge and is pushed up by what does not fit. With px_ 20 and a
    // height of 100 the room is 80, so a text of 110 goes up by 30 and its end stays in sight.
    const float room = size().h - 2 * edge, below = focused() ? shown_->size().h - room : 0;
    return shown_->setPosition({edge, size().h - edge + std::max(below, 0.0f)});
  }
  // With px_ 20, a width of 200 and a text of 230, over is 50 and x is -40. The text then ends at
  // 190, half a px before the right edge.
  const float over = focused() ? shown_->size().w + 2 * edge - size().w : 0;
  shown_->setPosition({edge - std::max(over, 0.0f), size().h / 2});
}

void TextField::draw(Renderer& r, const Affine& world, float alpha) {
  // The cursor shows for half a second and is gone for the next.
  if (!focused() || size().h > kTall * px_ || nowMs() / 500 % 2) return;
  const float x = shown_->position().x + (text_.empty() ? 0 : shown_->size().w) + 1, y = size().h / 2 - px_ / 2;
  auto at = [&](float dx, float dy) { return Vertex{{x + dx, y + dy}, {}, color()}; };
  const Vertex a = at(0, 0), b = at(2, 0), c = at(2, px_), d = at(0, px_);
  r.triangles(nullptr, std::array{a, b, c, a, c, d}, world, alpha);
}

void TextField::visit(Renderer& r, const Affine& parent, float alpha) {
  if (!visible()) return;
  const float edge = size().h > kTall * px_ ? px_ / 2 : 0;  // no half line at the upper end
  // Pushed before the label is visited, since a long text is placed partly outside the field.
  r.pushClip({0, edge, size().w, size().h - 2 * edge}, parent * transform());
  Label::visit(r, parent, alpha);
  r.popClip();
}

}  // namespace engine
