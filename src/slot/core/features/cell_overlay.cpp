#include "slot/core/features/cell_overlay.h"

#include "slot/core/features/numbered.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/reels/reel_view.h"

namespace act = engine::act;

engine::Vec2 cellCentre(const SlotMachine& machine, int cell) {
  const SlotModel& model = *SlotModel::getInstance();
  const ReelView* reel = machine.getReelView(model.getReelIndex(cell));
  if (!reel) return {};
  const int rowsBelow = model.getRowCount(reel->getReelIndex()) - 1 - model.getRowIndex(cell);
  const float middle = machine.spec.reel.kind == ReelKind::PooledLow ? 0 : 0.5f;  // low reels cut their last row
  return reel->toWorld({reel->size().w / 2, (static_cast<float>(rowsBelow) + middle) * reel->symbolHeight()});
}

CellOverlay::CellOverlay(SlotMachine& machine, std::string layer, std::string pattern)
    : machine_(machine), layer_(std::move(layer)), pattern_(std::move(pattern)) {}

engine::Node* CellOverlay::at(int cell) {
  engine::Node* layer = machine_.part(layer_);
  if (!layer || SlotModel::getInstance()->getReelIndex(cell) < 0) return nullptr;
  engine::RefPtr<engine::Node>& holder = holders_[cell];
  if (!holder || !holder->parent()) holder = findHolder(cell);  // a theme may have emptied the layer
  if (!holder) return nullptr;
  layer->setVisible(true);
  holder->setVisible(true);
  return holder.get();
}

engine::Node* CellOverlay::findHolder(int cell) const {
  engine::Node* layer = machine_.part(layer_);
  if (!pattern_.empty()) {
    const SlotModel& model = *SlotModel::getInstance();
    const std::string path = numbered(numbered(pattern_, cell), model.getReelIndex(cell), "{reel}");
    return layer->find(numbered(path, model.getRowIndex(cell), "{row}"));
  }
  engine::Node* holder = engine::Node::create();
  holder->setName(numbered("cell%d", cell));
  holder->setPosition(layer->toLocal(cellCentre(machine_, cell)));
  layer->add(holder, cell);
  return holder;
}

engine::Sprite* CellOverlay::frame(int cell, const std::string& picture) {
  engine::Node* holder = at(cell);
  engine::Sprite* sprite = holder && !picture.empty() ? engine::Sprite::create(picture) : nullptr;
  if (!sprite) return nullptr;
  sprite->setPosition({holder->size().w / 2, holder->size().h / 2});
  holder->add(sprite);
  return sprite;
}

engine::Sprite* CellOverlay::symbol(int cell, int id) {
  return frame(cell, SlotModel::getInstance()->getSymbolName(id));
}

engine::Sprite* CellOverlay::play(int cell, const std::string& animation, int times, const std::string& then) {
  engine::Animation* frames = engine::animations().get(animation);
  engine::Node* holder = at(cell);
  if (!frames || frames->frames().empty() || !holder) return frame(cell, then);
  engine::Sprite* sprite = engine::Sprite::create(frames->frames().front().get());
  sprite->setPosition({holder->size().w / 2, holder->size().h / 2});
  holder->add(sprite);
  const engine::ActionPtr end = then.empty() ? act::remove() : act::call([sprite, then] { sprite->setPicture(then); });
  sprite->run(times > 0 ? act::seq({act::repeat(act::animate(frames), times), end})
                        : act::forever(act::animate(frames)));
  return sprite;
}

engine::Node* CellOverlay::play(int cell, const Clip& clip) {
  engine::Node* holder = at(cell);
  engine::Node* node = machine_.fx(holder, clip);
  if (node) node->setPosition({holder->size().w / 2, holder->size().h / 2});
  return node;
}

void CellOverlay::clear(int cell) {
  const auto found = holders_.find(cell);
  if (found == holders_.end() || !found->second) return;
  found->second->stopActions();
  found->second->removeAllChildren();
}

void CellOverlay::clear() {
  for (const auto& [cell, holder] : holders_) clear(cell);
}

void CellOverlay::fadeOut(float seconds) {
  for (const auto& [cell, holder] : holders_) {
    if (!holder) continue;
    for (const auto& node : holder->children()) {
      node->stopActions();
      node->run(act::seq({act::fadeOut(seconds), act::remove()}));
    }
  }
}
