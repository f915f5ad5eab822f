#pragma once

// Writes lines of light. What is added waits until `write`, then grows from its first point to its last; a single line
// is written by the quill.
#include <vector>

#include "engine/gfx/draw.h"

class LightPen : public engine::DrawNode {
 public:
  static constexpr float kSeconds = 0.45f;
  static LightPen* create();
  bool init() override;

  // Continues the line before it when it begins where that one ends. `glow` tints the shine around the gold.
  void add(engine::Vec2 from, engine::Vec2 to, engine::Color glow, float thickness);
  void setTinted(bool on) { tinted_ = on; }   // what is added meanwhile stands out: `glow` takes the gold's place
  void spare(engine::Vec2 at, float radius);  // the light passes behind what stands there
  void write();
  void wipe();
  void update(float dt) override;

 private:
  struct Stroke {
    engine::Vec2 from{}, to{};
    engine::Color glow{};
    float thickness = 1;           // 1: a pay line
    float begins = 0, length = 0;  // on its line
    bool tinted = false;
  };
  struct Line {
    size_t first = 0;  // stroke
    float length = 0;
  };
  struct Spared {
    engine::Vec2 at{};
    float radius = 0;
  };
  struct Piece {
    engine::Vec2 from{}, to{};
    engine::Color glow{};
    float thickness = 1;
    bool open = true;  // nothing near it
    const Stroke* stroke = nullptr;
  };
  void paint(float part);
  void cut(const Stroke& stroke, float end, std::vector<Piece>& pieces) const;
  float free(engine::Vec2 at) const;  // 0 behind something, 1 in the open
  void lead(float reached);

  std::vector<Stroke> strokes_;
  std::vector<Line> lines_;
  std::vector<Spared> spared_;
  engine::Sprite *quill_ = nullptr, *star_ = nullptr;
  float time_ = 0, lean_ = 0;
  bool tinted_ = false;
};
