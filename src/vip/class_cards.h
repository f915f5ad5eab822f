#pragma once

// The benefits of one VIP class: as a card of the benefit pager, and as a smaller tab.
#include "engine/gfx/picture.h"
#include "engine/widgets/widgets.h"
#include "model/vip_def.h"

class VIPLevelLayer : public engine::Layout {
 public:
  static VIPLevelLayer* create(const VIPDef* def) { return engine::make<VIPLevelLayer>(def); }
  bool init(const VIPDef* def);
  void setMyStatus();  // marks it as the player's class
  engine::Size getLevelBoxSize() const { return levelBoxSize_; }

 private:
  engine::Size levelBoxSize_;
  engine::Node* root_ = nullptr;
};

// Kept for others: the game itself makes none.
class VIPStatusLayer : public engine::Layout {
 public:
  static VIPStatusLayer* create(const VIPDef* def, engine::SpriteFrame* levelFrame) {
    return engine::make<VIPStatusLayer>(def, levelFrame);
  }
  bool init(const VIPDef* def, engine::SpriteFrame* levelFrame);
  void setCardStatus(engine::SpriteFrame* frame);  // shows the marker; null keeps its picture

 private:
  engine::Sprite* marker_ = nullptr;
};
