// Keeps the resting places of nodes that timelines move, for as long as the nodes live.
#include "engine/nodes/home.h"

#include <unordered_map>
#include <vector>

#include "engine/scenefile/scene_data.h"
#include "engine/widgets/views.h"

namespace engine {

namespace {

struct Known {
  Weak<Node> node;  // null: the address may belong to another node by now
  std::shared_ptr<const SceneData> scene{};
  std::shared_ptr<Home> home{};
};

class Registry {
 public:
  Known* find(const Node* n) {
    const auto it = all_.find(n);
    return it != all_.end() && it->second.node ? &it->second : nullptr;
  }
  Known& get(Node* n) {
    if (Known* known = find(n)) return *known;
    if (all_.size() >= limit_) {
      std::erase_if(all_, [](const auto& k) { return !k.second.node; });
      limit_ = all_.size() * 2 + 64;
    }
    return all_[n] = Known{n};
  }

 private:
  std::unordered_map<const Node*, Known> all_;
  size_t limit_ = 64;
};

Registry& registry() {
  static Registry* r = new Registry;
  return *r;
}

bool insideView(const Node& n) {  // the nameless container of a scrolling view
  return dynamic_cast<const ScrollView*>(n.parent()) || dynamic_cast<const PageView*>(n.parent());
}

// The node's entry in the file its tree was built from; null for one that code has made or placed.
const NodeData* writtenPlace(const Node& n) {
  std::vector<const std::string*> path;
  for (const Node* up = &n; up; up = up->parent()) {
    const Known* root = registry().find(up);
    if (root && root->scene) {
      const NodeData* place = path.empty() ? nullptr : &root->scene->root;
      for (auto name = path.rbegin(); name != path.rend() && place; ++name) place = place->kid(**name);
      return place;
    }
    if (!up->name().empty()) {
      path.push_back(&up->name());
    } else if (up == &n || !insideView(*up)) {
      return nullptr;
    }
  }
  return nullptr;
}

}  // namespace

void rememberTree(Node* root, std::shared_ptr<const SceneData> scene) {
  registry().get(root).scene = std::move(scene);
}

std::shared_ptr<Home> homeOf(Node& n) {
  if (const NodeData* place = writtenPlace(n)) {
    return std::make_shared<Home>(Home{place->at, place->scale, place->rot, place->at, place->scale, place->rot});
  }
  Known& known = registry().get(&n);
  const Vec2 at = n.position(), scale = n.scale();
  if (!known.home) known.home = std::make_shared<Home>(Home{at, scale, n.rotation(), at, scale, n.rotation()});
  Home& home = *known.home;
  const auto settle = [](float now, float& last, float& rest) {
    if (now != last) rest = last = now;
  };
  settle(at.x, home.lastAt.x, home.at.x);
  settle(at.y, home.lastAt.y, home.at.y);
  settle(scale.x, home.lastScale.x, home.scale.x);
  settle(scale.y, home.lastScale.y, home.scale.y);
  settle(n.rotation(), home.lastRot, home.rot);
  return known.home;
}

}  // namespace engine
