#pragma once

// The parts of a skeleton or movie: nodes of a scene file, posed by the tracks of one animation at a time. A part that
// the animation does not move rests as the scene file has it.
#include <map>
#include <string>
#include <vector>

#include "engine/anim/tracks.h"
#include "engine/gfx/picture.h"
#include "engine/scenefile/scenefile.h"

namespace engine {

// The "tracks" of one animation, in frames of 1/60 s. A path that ends in "*" means all parts whose names begin so.
struct PartMoves {
  struct Row {
    Track track;
    float stagger = 0;  // frames by which each of several parts follows the one before
  };
  std::vector<Row> rows;
  std::vector<std::string> pictures;
  float frames = 0;

  // `folder` completes the names of pictures that begin with "./".
  void read(const rapidjson::Value& animation, float seconds, const std::string& folder, const Fault& fault);
};

class PartScene {
 public:
  using Pictures = std::map<std::string, std::string>;  // by path of the part

  void build(const SceneFile* scene, Node& owner);  // in the middle of the owner; null: there are no parts
  bool empty() const { return !root_; }
  Node* part(std::string_view path) const { return root_ ? root_->find(path) : nullptr; }
  void dress(const Pictures& pictures);
  // `moves` must outlive its use; null: all rest. In a loop staggered parts wrap round, else they wait for their turn.
  void pose(const PartMoves* moves, float frame, bool loop);

 private:
  struct Moved {
    RefPtr<Node> node;
    const Track* track = nullptr;
    float late = 0;
    int picture = -1;  // shown now
    // how it rests
    Vec2 at, scale;
    float rot = 0;
    int opacity = 255;
    Color tint;
    bool visible = true;
    RefPtr<SpriteFrame> frame;
  };
  void bind(const PartMoves* moves);
  void take(Node* node, const Track& track, float late);
  void show(Moved& m, float frame) const;

  RefPtr<Node> root_;
  const PartMoves* moves_ = nullptr;
  std::vector<Moved> moved_;
};

}  // namespace engine
