#pragma once

// What shows where a picture is missing or was never meant to be: hatched boxes, and boxes with words on them.
#include <string>
#include <vector>

#include "engine/anim/tracks.h"
#include "engine/gfx/picture.h"

namespace engine {

std::string hatchedPicture(Size size);  // its name as a picture
std::string clearPicture();             // nothing to see, one point large

// A picture that moves as a track says; without a picture a rounded box with words on it.
class Actor {
 public:
  struct Look {
    const SpriteFrame* picture = nullptr;
    std::string words{};
    Color tint{};
  };
  void draw(Renderer& r, Size size, const Look& look, const Pose& pose, const Affine& world, float alpha);

 private:
  void drawWords(Renderer& r, Size size, const Look& look, const Affine& world, Color tint);
  Size size_;
  std::vector<Vertex> box_;
  std::string words_;
  RefPtr<Texture> glyphs_;
  Size glyphsSize_;
};

}  // namespace engine
