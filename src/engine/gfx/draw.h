#pragma once

// Particles, drawn lines, stretched boards and pictures painted at run time.
#include <string_view>
#include <vector>

#include "engine/gfx/picture.h"
#include "engine/gfx/pixels.h"

namespace engine {

// Points of light that fly out of a node and move with it. The file is a dictionary, all keys optional: "count" 50,
// "rate" per second (what keeps the count), "time" of emission (-1: for ever), "life" 1, "speed" 100, "angle" (0 to the
// right, 90 up; all round), "size" 16, "endSize", "spin" (each a number or [mean, spread]), "gravity" [x,y],
// "area" [w,h], "color" (white), "endColor" (the same, faded out), "add" (bright blending), "picture" (a soft dot).
class ParticleSystem : public Node {
 public:
  static ParticleSystem* create(std::string_view file);  // null when missing; emits at once
  bool init(std::string_view file);
  void setTexture(Texture* t);
  void restart();                                    // clears and emits from the beginning
  void stop();                                       // no new particles
  void setAutoRemove(bool on) { autoRemove_ = on; }  // leaves when all are gone
  int alive() const { return static_cast<int>(all_.size()); }
  void update(float dt) override;

 protected:
  void draw(Renderer& r, const Affine& world, float alpha) override;

 private:
  struct Spread {  // a mean and how far a value may lie from it
    float mean = 0, spread = 0;
    float draw() const;
  };
  struct Particle {
    Vec2 at, speed;
    float age = 0, life = 1, size = 0, endSize = 0, angle = 0, spin = 0;
    Color color{};
  };
  void emit();
  Spread life_{1, 0}, speed_{100, 0}, angle_{0, 180}, particleSize_{16, 0}, endSize_{}, spin_{};
  Vec2 gravity_, area_;
  std::vector<Color> colors_{{}};  // at the start, in turn
  Color endColor_{};               // of several colours only their opacity changes
  float rate_ = 0, emitFor_ = -1, elapsed_ = 0, owed_ = 0;
  int count_ = 50, born_ = 0;
  bool bright_ = false, emitting_ = true, autoRemove_ = false;
  RefPtr<SpriteFrame> picture_;
  std::vector<Particle> all_;
};

class DrawNode : public Node {
 public:
  static DrawNode* create();
  void segment(Vec2 a, Vec2 b, float width, Color c, float glow = 0);  // round ends; glow: rim that fades out
  void dot(Vec2 p, float radius, Color c);
  void clear() { triangles_.clear(); }
  void setErase(bool on) { erase_ = on; }  // replaces what lies under it

 protected:
  void draw(Renderer& r, const Affine& world, float alpha) override;

 private:
  std::vector<Vertex> triangles_;
  bool erase_ = false;
};

class NineSlice : public Node {
 public:
  static NineSlice* create(std::string_view picture, float cap, Size size);
  bool init(std::string_view picture, float cap, Size size);

 protected:
  void draw(Renderer& r, const Affine& world, float alpha) override;

 private:
  RefPtr<SpriteFrame> frame_;
  float cap_ = 0;
};

class RenderTexture : public Node {
 public:
  static RenderTexture* create(int w, int h);
  bool init(int w, int h);
  void draw(Node* n);  // a node outside the tree, as it stands now; adds to the picture

 protected:
  void draw(Renderer& r, const Affine& world, float alpha) override;

 private:
  struct Stroke {
    RefPtr<Node> node;
    Affine place;  // the node may have moved on
  };
  void paint(Renderer& r);
  std::vector<Stroke> waiting_;  // painted with the next frame
  Pixels painted_;               // colours multiplied by alpha, as painting leaves them
  RefPtr<Texture> picture_;
};

}  // namespace engine
