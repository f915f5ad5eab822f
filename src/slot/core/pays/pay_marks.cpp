#include "slot/core/pays/pay_marks.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "engine/anim/action.h"
#include "engine/gfx/draw.h"
#include "engine/widgets/widgets.h"

namespace act = engine::act;

namespace {

constexpr float kAfterLine = 0.3f;  // the coins come when the line is nearly written

engine::ActionPtr popUp(float wait, float size = 1) {
  return act::seq({act::scaleTo(0, 0.1f), act::delay(wait), act::show(),
                   act::ease(engine::Curve::BackOut, act::scaleTo(0.25f, size))});
}

}  // namespace

void PayMarks::cells(const std::vector<engine::Rect>& paid) {
  constexpr float kRim = 34;  // of the picture, around the cell
  for (const engine::Rect& cell : paid) {
    engine::NineSlice* shine =
        engine::NineSlice::create("slot/pay_cell.png", 62, {cell.w + 2 * kRim, cell.h + 2 * kRim});
    if (!shine) return;
    shine->setPosition({cell.x, cell.y});
    add(shine);
    shine->run(act::forever(act::seq({act::fadeTo(0.6f, 150), act::fadeTo(0.6f, 255)})));
  }
}

void PayMarks::number(engine::Vec2 at, int line, engine::Color color) {
  engine::Sprite* disc = engine::Sprite::create("slot/line_number.png");
  engine::Text* text = engine::Text::create(std::to_string(line), 20);
  if (!disc || !text) return;
  disc->setPosition(at);
  text->setColor({154, 71, 0, 255});
  text->setAnchor({0.5f, 0.5f});
  text->setPosition({disc->size().w / 2, disc->size().h / 2});
  disc->add(text);
  if (engine::Sprite* rim = engine::Sprite::create("slot/line_number_rim.png")) {
    rim->setColor(color);
    rim->setPosition(text->position());
    disc->add(rim, -1);
  }
  add(disc);
  disc->run(popUp(0));
}

void PayMarks::spare(std::vector<engine::Rect> cells, std::vector<engine::Rect> others) {
  spared_ = std::move(cells);
  others_ = std::move(others);
}

engine::Vec2 PayMarks::besideSpared(engine::Vec2 at) const {
  const auto covered = [at](const engine::Rect& cell) {
    return std::abs(cell.x - at.x) < cell.w / 2 && std::abs(cell.y - at.y) < cell.h / 2;
  };
  if (others_.empty() || std::ranges::none_of(spared_, covered)) return at;
  const auto away = [at](const engine::Rect& cell) { return std::hypot(cell.x - at.x, cell.y - at.y); };
  const engine::Rect& nearest = *std::ranges::min_element(others_, {}, away);
  return {nearest.x, nearest.y};
}

void PayMarks::amount(engine::Vec2 at, uint64_t coins) {
  engine::BitmapText* text = engine::BitmapText::create("+" + getCurrencyString(coins), "common/digits_coral.fnt");
  constexpr float kHeight = 98, kAround = 84;  // the picture's, and what it is wider than the text
  engine::NineSlice* pill =
      text ? engine::NineSlice::create("slot/bubble.png", 49, {text->size().w + kAround, kHeight}) : nullptr;
  if (!pill) return;
  text->setAnchor({0.5f, 0.5f});
  text->setPosition({pill->size().w / 2, pill->size().h / 2});
  pill->add(text);
  pill->setPosition(besideSpared(at));
  pill->setVisible(false);
  add(pill);
  constexpr float kWidest = 210;  // or it would lie on what stands in the cells beside it
  pill->run(popUp(kAfterLine, std::min(1.0f, kWidest / pill->size().w)));
}
