#pragma once

// One symbol of a ring reel: a still picture, and in its place at most one movie, skeleton or moving sprite. These play
// on the machine's animation layer if there is one, so that the reel's window does not cut them.
#include <string>

#include "engine/anim/action.h"
#include "engine/gfx/picture.h"

class SpineWrapper;
struct LWFInfo;
struct SpineSkeleton;

class RingSymbol : public engine::Node {
 public:
  bool init() override;
  void setAniLayer(engine::Node* layer) { aniLayer_ = layer; }

  void setSpriteFrame(int id, int shown);  // as in the result, and whose picture it has; what plays goes on
  int getSymbol() const;                   // the one shown
  engine::Sprite* getSprite() const { return sprite_; }

  // Each ends what played before. `seconds` above 0: then back to the still picture.
  void runMovie(const LWFInfo* movie, float seconds = 0);
  SpineWrapper* runSkeleton(const SpineSkeleton* skeleton, const std::string& animation, bool loop,
                            const std::string& skin = "", float seconds = 0);
  void runAniSprite(const engine::ActionPtr& action, float seconds = 0);
  // A movie or skeleton that serves all symbols has a part "symbol", which takes this one's picture. Null: it has none.
  engine::Sprite* lendPicture();
  void stopMovie();
  void follow();  // the reel has moved: so does what stands for the symbol on the animation layer

  enum Light { Plain, Dark, Lit };  // Lit: drawn on the animation layer
  void setLight(Light light, uint8_t grey = 100);
  void setColor(engine::Color tint) override;  // of the picture, unless it is dark
  void setVisible(bool on) override;

  // ---- kept for others: the game itself calls none of these ----
  engine::Node* getAnimationNode() const { return playing_.get(); }

 private:
  void play(engine::Node* animation, float seconds);
  void refresh();

  engine::Sprite* sprite_ = nullptr;
  engine::Weak<engine::Node> aniLayer_, playing_;
  engine::Weak<engine::Sprite> lit_;
  bool pictured_ = false, dark_ = false;
  uint8_t grey_ = 0;
};
