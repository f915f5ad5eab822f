#pragma once

// One holder node per cell over the reels, for what a theme draws on top of its symbols.
#include <map>
#include <string>

#include "engine/gfx/picture.h"
#include "slot/core/machine/machine_spec.h"

class SlotMachine;

// The middle of a cell in world points, also while the reels turn. {0, 0} for a cell outside.
engine::Vec2 cellCentre(const SlotMachine& machine, int cell);

class CellOverlay {
 public:
  // `layer`: a path under the slot layer. Without a pattern the holders are made at the cells' middles. With one they
  // are nodes of the scene below the layer: "sticky_%d" (the cell), "free{reel}/row{row}".
  CellOverlay(SlotMachine& machine, std::string layer, std::string pattern = "");

  // All of these show the layer, and give null for a cell, node, picture or animation that does not exist.
  engine::Node* at(int cell);
  engine::Sprite* frame(int cell, const std::string& picture);
  engine::Sprite* symbol(int cell, int id);  // its still picture
  // An animation cached by the machine; `times` 0: for ever. Then the sprite shows the picture `then`, or goes.
  engine::Sprite* play(int cell, const std::string& animation, int times = 1, const std::string& then = "");
  engine::Node* play(int cell, const Clip& clip);  // stays until it is cleared

  void clear(int cell);
  void clear();
  void fadeOut(float seconds);  // clears softly; what is added meanwhile stays

 private:
  engine::Node* findHolder(int cell) const;

  SlotMachine& machine_;
  const std::string layer_, pattern_;
  std::map<int, engine::RefPtr<engine::Node>> holders_;  // those used so far
};
