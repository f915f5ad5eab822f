#pragma once

// The busy overlay of a scene: dims it, stops all touches and turns a spinner while the game waits for a server.
#include "engine/widgets/widgets.h"

class ProcessingLayer : public engine::Layout {
 public:
  // Adds itself to `parent`, visible; z below 1 is the parent's usual order. Null without a parent.
  static ProcessingLayer* create(engine::Node* parent, int zOrder) {
    return engine::make<ProcessingLayer>(parent, zOrder);
  }
  using engine::Layout::init;
  bool init(engine::Node* parent, int zOrder);
  void setVisible(bool on) override;

 private:
  engine::Sprite* spinner_ = nullptr;
};
