// Finds the parts that an animation moves, poses them, and puts them back when the next one begins.
#include "engine/anim/part_scene.h"

#include <algorithm>
#include <cmath>

#include "engine/gfx/draw.h"
#include "engine/scenefile/scene_keys.h"

namespace engine {

namespace {

void setShown(Node& node, bool on) {
  if (node.visible() == on) return;
  node.setVisible(on);
  if (auto* particles = on ? dynamic_cast<ParticleSystem*>(&node) : nullptr) particles->restart();
}

}  // namespace

void PartMoves::read(const rapidjson::Value& animation, float seconds, const std::string& folder, const Fault& fault) {
  frames = std::round(seconds / kStep);
  if (!animation.IsObject() || !animation.HasMember("tracks") || !animation["tracks"].IsObject()) return;
  const auto complete = [&folder](std::string_view name) { return fullName({folder}, name); };
  for (const auto& m : animation["tracks"].GetObject()) {
    Row& row = rows.emplace_back();
    row.track.path = m.name == "." ? "" : m.name.GetString();
    if (m.value.IsString()) addEffects(row.track, m.value.GetString(), static_cast<int>(frames), fault);
    if (!m.value.IsObject()) continue;
    rapidjson::Document keys;
    keys.CopyFrom(m.value, keys.GetAllocator());
    if (keys.HasMember("stagger") && keys["stagger"].IsNumber()) {
      row.stagger = keys["stagger"].GetFloat();
      keys.RemoveMember("stagger");
    }
    addKeys(row.track, keys, pictures, complete, fault);
  }
}

void PartScene::build(const SceneFile* scene, Node& owner) {
  root_ = scene ? scene->instance() : nullptr;
  if (!root_) return;
  root_->setPosition({owner.size().w / 2, owner.size().h / 2});
  owner.add(root_.get());
}

void PartScene::dress(const Pictures& pictures) {
  const PartMoves* moves = moves_;
  bind(nullptr);
  for (const auto& [path, picture] : pictures)
    if (auto* sprite = dynamic_cast<Sprite*>(part(path))) sprite->setPicture(picture);
  bind(moves);
}

void PartScene::pose(const PartMoves* moves, float frame, bool loop) {
  if (moves != moves_) bind(moves);
  for (Moved& m : moved_) {
    const bool wraps = loop && m.late != 0 && moves_->frames > 0;
    const float own = frame - m.late;
    show(m, wraps ? own - std::floor(own / moves_->frames) * moves_->frames : own);
  }
}

void PartScene::bind(const PartMoves* moves) {
  for (const Moved& m : moved_) {
    m.node->setPosition(m.at);
    m.node->setScale(m.scale.x, m.scale.y);
    m.node->setRotation(m.rot);
    m.node->setOpacity(m.opacity);
    m.node->setColor(m.tint);
    m.node->setVisible(m.visible);
    if (m.frame) static_cast<Sprite&>(*m.node).setFrame(m.frame.get());
  }
  moved_.clear();
  moves_ = moves;
  if (!root_ || !moves) return;
  for (const auto& [track, stagger] : moves->rows) {
    const std::string& path = track.path;
    if (!path.ends_with('*')) {
      take(path.empty() ? root_.get() : part(path), track, 0);
      continue;
    }
    const size_t name = path.rfind('/') + 1;
    const Node* parent = name == 0 ? root_.get() : part(path.substr(0, name - 1));
    if (!parent) continue;
    float found = 0;
    for (const RefPtr<Node>& node : parent->children())
      if (node->name().starts_with(path.substr(name, path.size() - name - 1)))
        take(node.get(), track, stagger * found++);
  }
}

void PartScene::take(Node* node, const Track& track, float late) {
  if (!node) return;
  const auto* sprite = dynamic_cast<Sprite*>(node);
  moved_.push_back({node, &track, late, -1, node->position(), node->scale(), node->rotation(), node->opacity(),
                    node->color(), node->visible(), sprite ? sprite->frame() : nullptr});
}

void PartScene::show(Moved& m, float frame) const {
  Node& node = *m.node;
  for (const Channel& c : m.track->channels) {
    const auto v = c.at(frame);
    if (c.what == Tracked::X) node.setX(m.at.x + v[0]);
    if (c.what == Tracked::Y) node.setY(m.at.y + v[0]);
    if (c.what == Tracked::Scale) node.setScale(m.scale.x * v[0], m.scale.y * v[0]);
    if (c.what == Tracked::Width) node.setScale(m.scale.x * v[0], m.scale.y);
    if (c.what == Tracked::Rot) node.setRotation(m.rot + v[0]);
    if (c.what == Tracked::Alpha) node.setOpacity(byte(v[0]));
    if (c.what == Tracked::Tint) node.setColor({byte(v[0]), byte(v[1]), byte(v[2])});
    if (c.what == Tracked::Show) setShown(node, v[0] != 0);
    if (c.what != Tracked::Pic || m.picture == static_cast<int>(v[0])) continue;
    m.picture = static_cast<int>(v[0]);
    if (auto* sprite = dynamic_cast<Sprite*>(&node)) sprite->setPicture(moves_->pictures[m.picture]);
  }
}

}  // namespace engine
