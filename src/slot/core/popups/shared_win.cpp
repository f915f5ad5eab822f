#include "slot/core/popups/shared_win.h"

#include "base/numbers.h"
#include "engine/anim/action.h"
#include "engine/gfx/picture.h"
#include "engine/io/files.h"
#include "engine/scenefile/scenefile.h"
#include "slot/core/model/slot_model.h"
#include "ui/number_action.h"

namespace act = engine::act;

void comeIn(engine::Node* node) {
  engine::run(node, act::seq({act::hide(), act::scaleTo(0, 0.5f), act::delay(1), act::show(),
                              act::ease(engine::Curve::BackOut, act::scaleTo(0.25f, 1))}));
}

void countWin(const WinFigures& nodes, uint64_t coins) {
  comeIn(nodes.multiplier);
  comeIn(nodes.close);
  comeIn(nodes.collect);
  nodes.coins->stopActions();
  // The figure ends with a beat and then breathes.
  nodes.coins->run(act::seq({act::delay(1), act::show(), NumberAction::create(0, coins, 1), act::scaleTo(0.08f, 1.18f),
                             act::ease(engine::Curve::BackOut, act::scaleTo(0.3f, 1)),
                             act::forever(act::seq({act::scaleTo(0.5f, 0.9f), act::scaleTo(0.5f, 1)}))}));
}

namespace {

std::string machinePicture(const std::string& name) {  // "": there is none
  const std::string file = SlotModel::getInstance()->getSearchPath() + "/" + name + ".png";
  return engine::files().exists(file) ? file : "";
}

}  // namespace

void dressHolder(engine::Node* holder) {
  constexpr float kReal = 400;  // a machine without this kind of board has a speck for it
  constexpr float kBoardComes = 0.25f;
  auto* board = holder->child<engine::Sprite>("board");
  if (!board) return;
  for (const char* name : {"standard/board", "popup_board"}) {
    const std::string picture = machinePicture(name);
    if (!picture.empty() && board->setPicture(picture) && board->size().w >= kReal) break;
  }
  if (board->size().w < kReal) return;
  board->setVisible(true);
  board->setOpacity(0);
  board->run(act::fadeIn(kBoardComes));
  const std::string own = machinePicture("amount_plate");
  if (auto* plate = holder->child<engine::Sprite>("plate"); plate && !own.empty() && plate->setPicture(own))
    plate->setColor({});
  for (const char* ornament : {"crown", "left", "right"}) engine::setVisible(holder->child(ornament), false);
}

bool showMachineWord(engine::Node* holder, const std::string& word) {
  const std::string picture = word.empty() ? "" : machinePicture(word);
  engine::Node* place = holder->child("spine");
  engine::Sprite* sprite = place && !picture.empty() ? engine::Sprite::create(picture) : nullptr;
  if (!sprite) return false;
  place->add(sprite);
  sprite->run(act::seq({act::delay(0.5f), act::call([sprite] {
                          sprite->run(act::forever(act::seq({act::scaleTo(0.9f, 1.05f), act::scaleTo(0.9f, 1)})));
                        })}));
  return true;
}

void playShow(engine::Node* holder) {
  engine::Timeline* show = engine::Timeline::create("common/popup/WinShow.csb");
  if (!show) return;
  holder->run(show);
  show->onLast([show] {
    show->onLast(nullptr);
    show->playRange("loop", true);
  });
  show->playRange("open", false);
}
