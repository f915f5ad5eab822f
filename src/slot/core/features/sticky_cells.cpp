#include "slot/core/features/sticky_cells.h"

#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/reels/reel_view.h"

StickyCells::StickyCells(SlotMachine& machine, std::string layer, std::string pattern)
    : machine_(machine), overlay_(machine, layer, pattern), timer_("sticky cells " + layer + pattern) {}

bool StickyCells::note(int cell, int symbol) {
  return SlotModel::getInstance()->getReelIndex(cell) >= 0 && cells_.try_emplace(cell, Kept{.symbol = symbol}).second;
}

std::vector<int> StickyCells::fresh() const {
  std::vector<int> found;
  for (const auto& [cell, kept] : cells_)
    if (!kept.drawn) found.push_back(cell);
  return found;
}

engine::Node* StickyCells::keep(int cell, int symbol, const std::string& animation) {
  release(cell);
  return drawn(cell, symbol, overlay_.play(cell, animation, 1, SlotModel::getInstance()->getSymbolName(symbol)), true);
}

engine::Node* StickyCells::keep(int cell, int symbol, const Clip& clip) {
  release(cell);
  return drawn(cell, symbol, overlay_.play(cell, clip), false);
}

engine::Node* StickyCells::drawn(int cell, int symbol, engine::Node* copy, bool still) {
  if (!note(cell, symbol)) return nullptr;
  cells_[cell] = {.symbol = symbol, .drawn = true, .still = still, .copy = copy};
  if (!machine_.timers().has(timer_))
    machine_.timers().every(timer_, 0, [this](float) {
      for (auto& [at, kept] : cells_) cover(at, kept);
    });
  return copy;
}

void StickyCells::cover(int cell, Kept& kept) const {
  const ReelView* reel = machine_.getReelView(SlotModel::getInstance()->getReelIndex(cell));
  if (!kept.copy || !reel) return;
  const bool turning = reel->state() >= ReelView::WindUp && reel->state() <= ReelView::Stopping;
  engine::Node* own = turning ? nullptr : machine_.symbolNode(cell);
  if (kept.hidden.get() != own) engine::setVisible(kept.hidden.get(), true);
  kept.hidden = own;
  engine::setVisible(own, false);
  if (kept.still) kept.copy->setColor(own ? own->color() : engine::Color{});
}

void StickyCells::restore(const NumberList& cells, int symbol) {
  for (int cell = 0; cell < cells.size(); ++cell)
    if (cells.at(cell) != 0) keep(cell, symbol != 0 ? symbol : static_cast<int>(cells.at(cell)));
}

int StickyCells::symbolAt(int cell) const {
  return has(cell) ? cells_.at(cell).symbol : -1;
}

std::vector<int> StickyCells::cells() const {
  std::vector<int> all;
  for (const auto& [cell, kept] : cells_) all.push_back(cell);
  return all;
}

engine::Node* StickyCells::node(int cell) const {
  return has(cell) ? cells_.at(cell).copy.get() : nullptr;
}

void StickyCells::write(SlotSpinData& spin) const {
  for (const auto& [cell, kept] : cells_) spin.setSymbolAt(cell, kept.symbol);
}

void StickyCells::play(const PayData& pay) {
  for (const int cell : pay.getPayPosition())
    if (node(cell) && cells_[cell].still) node(cell)->run(machine_.art.action(symbolAt(cell), When::Paid));
}

void StickyCells::rest() {
  for (const auto& [cell, kept] : cells_) {
    auto* sprite = kept.still ? dynamic_cast<engine::Sprite*>(kept.copy.get()) : nullptr;
    if (!sprite) continue;
    sprite->stopActions();
    sprite->setPicture(SlotModel::getInstance()->getSymbolName(kept.symbol));
    sprite->setVisible(true);
    sprite->setScale(1);
  }
}

void StickyCells::release(int cell) {
  if (!has(cell)) return;
  engine::setVisible(cells_[cell].hidden.get(), true);
  overlay_.clear(cell);
  cells_.erase(cell);
}

void StickyCells::clear(float fadeSeconds) {
  for (const auto& [cell, kept] : cells_) engine::setVisible(kept.hidden.get(), true);
  cells_.clear();
  machine_.timers().cancel(timer_);
  fadeSeconds > 0 ? overlay_.fadeOut(fadeSeconds) : overlay_.clear();
}
