#pragma once

// The tree of everything on stage: place, look, payload, and the work bound to a node's life.
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/app/app.h"
#include "engine/core/event.h"
#include "engine/core/ref.h"
#include "engine/core/timers.h"
#include "engine/core/types.h"
#include "engine/gfx/renderer.h"

namespace engine {

class Action;
using ActionPtr = RefPtr<Action>;

class Node : public Ref {
 public:
  static Node* create();
  virtual bool init();

  // tree
  virtual void add(Node* child);  // keeps the child's z
  void add(Node* child, int z);
  void removeFromParent();
  virtual void removeAllChildren();
  Node* parent() const { return parent_; }
  virtual const std::vector<RefPtr<Node>>& children() const;  // in order of adding
  template <class T = Node>
  T* child(std::string_view name) const {  // direct children, first match
    return dynamic_cast<T*>(childNamed(name));
  }
  template <class T = Node>
  T* child(int tag) const {
    return dynamic_cast<T*>(childTagged(tag));
  }
  template <class T = Node>
  T* find(std::string_view path) const {  // "a/b/c"
    return dynamic_cast<T*>(nodeAt(path));
  }

  // drawing order: lower z first, then order of adding
  void setZ(int z);
  int z() const { return z_; }
  void placeAbove(Node* sibling);  // z of the sibling, drawn directly after it
  void placeBelow(Node* sibling);

  // look
  void setName(std::string n) { name_ = std::move(n); }
  const std::string& name() const { return name_; }
  void setTag(int t) { tag_ = t; }
  int tag() const { return tag_; }  // -1 until set
  void setPosition(Vec2 p);
  void setX(float x) { setPosition({x, position_.y}); }
  void setY(float y) { setPosition({position_.x, y}); }
  Vec2 position() const { return position_; }
  void setAnchor(Vec2 a);  // 0..1
  Vec2 anchor() const { return anchor_; }
  virtual void setSize(Size s);
  Size size() const { return size_; }
  void setScale(float s) { setScale(s, s); }
  void setScale(float x, float y);
  Vec2 scale() const { return scale_; }
  void setRotation(float deg);
  float rotation() const { return rotation_; }
  void setRotationY(float deg);  // a coin turning
  float rotationY() const { return rotationY_; }
  void setSkew(Vec2 deg);
  void setFlipX(bool on);  // mirrors the whole node about the middle of its box; draw() need not care
  virtual void setVisible(bool on);
  bool visible() const { return visible_; }
  void setOpacity(int o);  // 0..255, multiplies down the tree
  int opacity() const { return opacity_; }
  void setShare(float part);  // 0..1, on top of the opacity: for those who hide what belongs to others for a while
  float share() const { return share_; }
  virtual void setColor(Color c);  // tints this node alone
  Color color() const { return color_; }
  Rect worldBox() const;
  Vec2 toWorld(Vec2 local) const;
  Vec2 toLocal(Vec2 world) const;

  // payload
  void setUserObject(Ref* o) { userObject_ = o; }  // retained, one slot
  template <class T>
  T* userObject() const {
    return dynamic_cast<T*>(userObject_.get());
  }
  template <class T>
  void setUserData(T* p) {  // not owned, second slot
    userData_ = p;
    userType_ = &typeid(T);
  }
  template <class T>
  T* userData() const {  // null when it holds another type
    return userType_ && *userType_ == typeid(T) ? static_cast<T*>(userData_) : nullptr;
  }
  void setCustom(std::string text) { custom_ = std::move(text); }  // the scene file's "data"
  const std::string& custom() const { return custom_; }

  // life on stage
  bool onStage() const { return onStage_; }
  void setOnEnter(std::function<void()> f);
  void setOnExit(std::function<void()> f);
  virtual void cleanup();  // once per removal, parent before children; overrides call the base
  void pause();
  void resume();
  bool paused() const { return paused_; }

  // work bound to the node
  void run(const ActionPtr& a);
  void stopActions();
  int runningActions() const;
  Timers& timers();
  void startUpdate();
  void stopUpdate();
  virtual void update(float) {}
  void on(std::string event, EventFn f);
  void pauseEvents();
  void resumeEvents();
  int listenTouch(TouchListener l);
  void unlistenTouch(int id);
  void onKey(std::function<void(Key)> f);  // replaces the earlier one

 protected:
  Node();
  ~Node() override;
  template <class T, class... A>
  friend RefPtr<T> makeOwned(A&&... a);

  // Own picture, in local points; `alpha` is the opacity of the whole branch, 0..1.
  virtual void draw(Renderer&, const Affine& /*world*/, float /*alpha*/) {}
  // This node and its subtree; overridden to clip.
  virtual void visit(Renderer& r, const Affine& parent, float alpha);
  // Come onto or leave the running scene; overrides call the base.
  virtual void enter();
  virtual void exit();

  // Touches, for widgets. `touchBegan` is asked only when the touch lies inside the content box and this node and
  // all its ancestors are visible; true makes the touch its own to the end.
  virtual bool touchBegan(const TouchInfo&) { return false; }
  virtual void touchMoved(const TouchInfo&) {}
  virtual void touchEnded(const TouchInfo&) {}
  virtual void touchCancelled(const TouchInfo&) {}
  virtual bool swallowsTouch() const { return true; }
  // A scrolling view takes over a touch that a widget inside it holds: asked at each move until true.
  virtual bool takesOver(const TouchInfo&) { return false; }
  // False: the widgets below this node cannot be hit there (clipped away).
  virtual bool reaches(Vec2 /*world*/) const { return true; }

  const Affine& transform() const;  // local to parent, cached
  Affine worldTransform() const;
  std::vector<RefPtr<Node>>& ownChildren() { return children_; }
  const std::vector<RefPtr<Node>>& ownChildren() const { return children_; }
  void addOwn(Node* child);  // to this node itself, also where `add` means an inner container

 private:
  friend class Stage;
  friend class TouchDispatcher;
  friend class RenderTexture;
  friend class ActionRunner;
  struct Work;  // timers, listeners, hooks: made when first needed

  Node* childNamed(std::string_view name) const;
  Node* childTagged(int tag) const;
  Node* nodeAt(std::string_view path) const;
  const std::vector<Node*>& drawingOrder() const;
  void detach(Node* child, bool clean);
  void cleanTree();  // clean-up of the whole branch, parent before children
  void placeBeside(Node* sibling, bool above);
  void changed() { transformDirty_ = true; }
  Work& work();
  void wake();  // work runs on stage only, and not while paused

  Node* parent_ = nullptr;
  std::vector<RefPtr<Node>> children_;
  mutable std::vector<Node*> order_;  // by z, then arrival
  mutable Affine transform_;
  Vec2 position_, anchor_, scale_{1, 1}, skew_;
  Size size_;
  float rotation_ = 0, rotationY_ = 0, share_ = 1;
  int z_ = 0, tag_ = -1, opacity_ = 255;
  int64_t arrival_ = 0;
  Color color_;
  bool visible_ = true, flipX_ = false, onStage_ = false, paused_ = false, acted_ = false;
  mutable bool transformDirty_ = true, orderDirty_ = false;
  std::string name_, custom_;
  RefPtr<Ref> userObject_;
  void* userData_ = nullptr;
  const std::type_info* userType_ = nullptr;
  std::unique_ptr<Work> work_;
};

// null-safe shortcuts: nothing happens when the node is null
void setVisible(Node* n, bool on);
void setText(Node* label, std::string_view text);  // any label kind
void run(Node* n, const ActionPtr& a);
void stop(Node* n);

// As large as the design area.
class Layer : public Node {
 public:
  static Layer* create();
  bool init() override;
};

}  // namespace engine
