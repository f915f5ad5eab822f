// The tree, the drawing order and the place of nodes.
#include "engine/nodes/node.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/anim/action.h"
#include "engine/app/stage.h"
#include "engine/core/log.h"
#include "engine/nodes/node_work.h"

namespace engine {
namespace {

float radians(float degrees) {
  return degrees * std::numbers::pi_v<float> / 180;
}

// One counter serves all parents, so a node that moves to another parent gets a higher number than
// the children already there. It starts at 1; 0 stays with nodes that were never added.
int64_t nextArrival() {
  static int64_t last = 0;
  return ++last;
}

}  // namespace

Node::Node() = default;

// Children may outlive this node when others hold references to them, so their plain parent
// pointers are cleared here.
Node::~Node() {
  if (acted_) actionRunner().forget(this);
  for (const auto& c : children_) c->parent_ = nullptr;
}

Node* Node::create() {
  return make<Node>();
}

bool Node::init() {
  return true;
}

// --- tree

void Node::add(Node* child) {
  addOwn(child);
}

void Node::add(Node* child, int z) {
  if (!child) return;
  child->setZ(z);
  add(child);
}

// Walks from this node up to the root: a child found on that way would close a ring, so it is
// treated like null, logged and not added.
void Node::addOwn(Node* child) {
  for (const Node* n = this; child && n; n = n->parent_)
    if (n == child) child = nullptr;
  if (!child) {
    logf("node \"%s\": nothing to add, or its own ancestor", name_.c_str());
    return;
  }
  // Erasing the child from its old parent may drop the last other reference, so this one holds it
  // until it is in the new list.
  const RefPtr<Node> keep(child);
  if (Node* old = child->parent_) {  // moves without clean-up
    std::erase(old->children_, child);
    std::erase(old->order_, child);
  }
  child->parent_ = this;
  child->arrival_ = nextArrival();
  // The newcomer has the highest arrival number, so the order stays right unless the last entry
  // has a higher z. After a last z of 5, a child with z 0 forces a sort; after a last z of 0 it
  // does not.
  orderDirty_ = orderDirty_ || (!order_.empty() && order_.back()->z_ > child->z_);
  children_.push_back(keep);
  order_.push_back(child);
  // Only a difference in state calls a hook: a child that moves between two parents on stage
  // neither exits nor enters.
  if (onStage_ && !child->onStage_) child->enter();
  if (!onStage_ && child->onStage_) child->exit();
}

void Node::removeFromParent() {
  if (parent_) parent_->detach(this, true);
}

void Node::removeAllChildren() {
  // detach changes children_ and runs hooks, so the loop goes over a copy that also keeps the
  // children alive.
  const auto all = children_;
  for (const auto& c : all) detach(c.get(), true);
}

// The child leaves the lists first, then exits, then is cleaned. Its parent_ is cleared last, so
// exit hooks can still ask for the parent. If a hook has given it to another parent, that pointer
// is left alone.
void Node::detach(Node* child, bool clean) {
  const auto place = std::find(children_.begin(), children_.end(), child);
  if (place == children_.end()) return;  // already on its way out
  // Hooks may release the child or this very node; both must last until the end of the method.
  const RefPtr<Node> keep(child), self(this);
  children_.erase(place);
  std::erase(order_, child);
  if (child->onStage_) child->exit();
  if (clean) child->cleanTree();
  // A hook may have added it again.
  const bool back = std::find(children_.begin(), children_.end(), child) != children_.end();
  if (child->parent_ == this && !back) child->parent_ = nullptr;
}

const std::vector<RefPtr<Node>>& Node::children() const {
  return children_;
}

Node* Node::childNamed(std::string_view name) const {
  // Nodes without a name have an empty one, so an empty search would otherwise return the first of
  // them.
  if (name.empty()) return nullptr;
  // Goes through the virtual children(), so a class that overrides it decides which nodes are
  // searched.
  for (const auto& c : children())
    if (c->name_ == name) return c.get();
  return nullptr;
}

Node* Node::childTagged(int tag) const {
  for (const auto& c : children())
    if (c->tag_ == tag) return c.get();
  return nullptr;
}

// Takes one step per call: "a/b/c" looks up "a" here, then asks that node for "b/c". Only the
// first child of a given name is followed, even if a later one of the same name would fit the
// rest.
Node* Node::nodeAt(std::string_view path) const {
  const size_t slash = path.find('/');
  Node* n = childNamed(path.substr(0, slash));
  return n && slash != path.npos ? n->nodeAt(path.substr(slash + 1)) : n;
}

// --- drawing order

void Node::setZ(int z) {
  if (z == z_) return;
  z_ = z;
  if (parent_) parent_->orderDirty_ = true;
}

void Node::placeAbove(Node* sibling) {
  placeBeside(sibling, true);
}

void Node::placeBelow(Node* sibling) {
  placeBeside(sibling, false);
}

// Deals out the existing arrival numbers again. With A1, B2, C3, placing A above C gives the
// sequence B, C, A and so B1, C2, A3. children_ keeps its order; only drawing changes.
void Node::placeBeside(Node* sibling, bool above) {
  if (!sibling || sibling == this || !parent_ || sibling->parent_ != parent_) return;
  setZ(sibling->z_);
  // The others keep their places among each other: only the numbers of arrival are dealt out anew.
  std::vector<Node*> byArrival = parent_->order_;
  // order_ is sorted by z first, or not yet sorted at all, so the sequence of arrival has to be
  // restored before numbers can be dealt out.
  std::sort(byArrival.begin(), byArrival.end(), [](Node* a, Node* b) { return a->arrival_ < b->arrival_; });
  std::vector<int64_t> numbers;
  for (const Node* n : byArrival) numbers.push_back(n->arrival_);
  std::erase(byArrival, this);
  const auto place = std::find(byArrival.begin(), byArrival.end(), sibling);
  byArrival.insert(above ? place + 1 : place, this);
  for (size_t i = 0; i < numbers.size(); ++i) byArrival[i]->arrival_ = numbers[i];
  parent_->orderDirty_ = true;
}

// Sorts only when something has marked the order dirty. Arrival numbers differ among siblings, so
// equal z still gives one definite order although std::sort is not stable.
const std::vector<Node*>& Node::drawingOrder() const {
  if (std::exchange(orderDirty_, false))
    std::sort(order_.begin(), order_.end(),
              [](const Node* a, const Node* b) { return a->z_ != b->z_ ? a->z_ < b->z_ : a->arrival_ < b->arrival_; });
  return order_;
}

void Node::visit(Renderer& r, const Affine& parent, float alpha) {
  if (!visible_ || opacity_ == 0 || share_ <= 0) return;
  const Affine world = parent * transform();
  // With opacity 128 and share 0.5, a parent alpha of 1 becomes about 0.25 for this node and its
  // children.
  alpha *= share_ * static_cast<float>(opacity_) / 255;
  if (order_.empty()) return draw(r, world, alpha);
  const auto& order = drawingOrder();
  size_t i = 0;
  // Children with negative z lie behind the node's own picture, the rest in front of it.
  for (; i < order.size() && order[i]->z_ < 0; ++i) order[i]->visit(r, world, alpha);
  draw(r, world, alpha);
  for (; i < order.size(); ++i) order[i]->visit(r, world, alpha);
}

// --- place and look

void Node::setPosition(Vec2 p) {
  position_ = p;
  changed();
}

void Node::setAnchor(Vec2 a) {
  anchor_ = a;
  changed();
}

void Node::setSize(Size s) {
  size_ = s;
  changed();
}

void Node::setScale(float x, float y) {
  scale_ = {x, y};
  changed();
}

void Node::setRotation(float deg) {
  rotation_ = deg;
  changed();
}

void Node::setRotationY(float deg) {
  rotationY_ = deg;
  changed();
}

void Node::setSkew(Vec2 deg) {
  skew_ = deg;
  changed();
}

void Node::setFlipX(bool on) {
  flipX_ = on;
  changed();
}

void Node::setVisible(bool on) {
  visible_ = on;
}

void Node::setOpacity(int o) {
  opacity_ = std::clamp(o, 0, 255);
}

void Node::setShare(float part) {
  share_ = std::clamp(part, 0.0f, 1.0f);
}

void Node::setColor(Color c) {
  // The alpha of the given color is dropped; transparency comes from opacity and share.
  color_ = {c.r, c.g, c.b, 255};
}

// Rebuilt only after a setter has called changed(). The factor on the right acts first: points are
// scaled, then skewed, then rotated.
const Affine& Node::transform() const {
  if (!std::exchange(transformDirty_, false)) return transform_;
  Affine m{scale_.x, 0, 0, scale_.y, 0, 0};
  if (rotationY_ != 0) m.a *= std::cos(radians(rotationY_));  // seen from far away
  if (skew_ != Vec2{}) m = Affine{1, -std::tan(radians(skew_.y)), std::tan(radians(skew_.x)), 1, 0, 0} * m;
  if (rotation_ != 0) {
    const float s = std::sin(radians(rotation_)), c = std::cos(radians(rotation_));
    m = Affine{c, -s, s, c, 0, 0} * m;
  }
  // The offset puts the anchor point on position_. Size 200 by 100, anchor 0.5 and scale 2 move
  // the anchor to (200, 100); position (300, 300) then gives tx 100 and ty 200.
  const Vec2 anchor = m({anchor_.x * size_.w, anchor_.y * size_.h});
  m.tx = position_.x - anchor.x;
  m.ty = position_.y - anchor.y;
  // Multiplied on the right, so it mirrors local points before all else: at width 100, x 10
  // becomes 90. The box stays where it was.
  if (flipX_) m = m * Affine{-1, 0, 0, 1, size_.w, 0};
  return transform_ = m;
}

Affine Node::worldTransform() const {
  Affine m = transform();
  for (const Node* n = parent_; n; n = n->parent_) m = n->transform() * m;
  return m;
}

Vec2 Node::toWorld(Vec2 local) const {
  return worldTransform()(local);
}

Vec2 Node::toLocal(Vec2 world) const {
  return worldTransform().inverse()(world);
}

// Takes the extremes of all four corners, since rotation can make any of them the outermost. A
// square of 100 turned by 45 degrees gives a box about 141 wide.
Rect Node::worldBox() const {
  const Affine m = worldTransform();
  const Vec2 p[] = {m({0, 0}), m({size_.w, 0}), m({0, size_.h}), m({size_.w, size_.h})};
  const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
  const auto [low, high] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
  return {left, low, right - left, high - low};
}

// --- layer

Layer* Layer::create() {
  return make<Layer>();
}

bool Layer::init() {
  if (!Node::init()) return false;
  // The design size is read once, when the layer is made.
  setSize(stage().design());
  return true;
}

}  // namespace engine
