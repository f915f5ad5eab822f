// Place, order and life of nodes.
#include <cmath>

#include "engine/anim/action.h"
#include "engine/headless_fixture.h"

namespace engine {
namespace {

using Log = std::vector<std::string>;

class Nodes : public HeadlessTest {
 protected:
  // Writes its name when drawn, cleaned up, entered or left.
  struct Painted : Node {
    // Serves as the arguments of make: the name to write and the log to write it to.
    bool init(std::string name, Log* l) {
      setName(std::move(name));
      log = l;
      return Node::init();
    }
    void draw(Renderer&, const Affine&, float alpha) override {
      // An alpha below 1 is added in percent, so "b 20" means b drawn at 0.2.
      log->push_back(name() + (alpha < 1 ? " " + std::to_string(std::lround(alpha * 100)) : ""));
    }
    void cleanup() override {
      log->push_back("clean " + name());
      Node::cleanup();
    }
    Log* log = nullptr;
  };
  Node* painted(const char* name, Node* parent, int z = 0) {
    Node* n = make<Painted>(name, &log);
    parent->add(n, z);
    return n;
  }
  Log picture() {
    log.clear();
    // Taking a picture draws the scene, and the log cleared just before then holds the names in
    // drawing order.
    EXPECT_TRUE(h.shot(folder.path() + "shot.png"));
    return log;
  }
  // Painted nodes write to log in cleanup. They must go here, while it exists, and not later with
  // the base class.
  ~Nodes() override { scene()->removeAllChildren(); }
  Log log;
};

void expectAt(Vec2 p, Vec2 q) {
  EXPECT_NEAR(p.x, q.x, 1e-3);
  EXPECT_NEAR(p.y, q.y, 1e-3);
}

TEST_F(Nodes, PlaceTurnAndScaleAboutTheAnchor) {
  Node* n = add(Node::create());
  n->setSize({100, 40});
  n->setAnchor({0.5f, 0.5f});
  n->setPosition({300, 200});
  // The anchor, the middle of 100 by 40, lies at (300, 200), so the corner is at (300 - 50, 200 -
  // 20).
  expectAt(n->toWorld({0, 0}), {250, 180});
  n->setRotation(90);  // clockwise: the right side points down
  // The middle of the right side is 50 from the anchor, and after the turn 50 below it.
  expectAt(n->toWorld({100, 20}), {300, 150});
  n->setScale(2, 1);
  // The scale works along the node's own x, before the turn: 50 becomes 100, now pointing down.
  expectAt(n->toWorld({100, 20}), {300, 100});
  expectAt(n->toLocal({300, 100}), {100, 20});
  Node* child = Node::create();
  child->setPosition({50, 20});  // the parent's middle, in its own points
  child->setSize({10, 10});
  n->add(child);
  expectAt(child->toWorld({0, 0}), {300, 200});
  // 10 by 10 becomes 20 by 10 through the parent's scale, and 10 by 20 through its turn. It
  // reaches down from (300, 200), so the box starts at y 180.
  const Rect box = child->worldBox();
  expectAt({box.x, box.y}, {300, 180});
  expectAt({box.w, box.h}, {10, 20});
  n->setRotation(0);
  n->setScale(1);
  n->setFlipX(true);
  // Mirrored about the anchor, the corner goes from 50 left of it to 50 right.
  expectAt(n->toWorld({0, 0}), {350, 180});
}

TEST_F(Nodes, DrawByZThenArrival) {
  Node* p = painted("parent", scene());
  Node* a = painted("a", p);
  Node* b = painted("b", p);
  painted("top", p, 5);
  Node* c = painted("c", p);
  // A z below 0 puts a child before its own parent.
  painted("behind", p, -1);
  EXPECT_EQ(picture(), (Log{"behind", "parent", "a", "b", "c", "top"}));
  c->placeBelow(a);
  EXPECT_EQ(picture(), (Log{"behind", "parent", "c", "a", "b", "top"}));
  // Beside "top", a takes over its z of 5 as well, or it would still be drawn before it.
  a->placeAbove(p->child("top"));
  EXPECT_EQ(picture(), (Log{"behind", "parent", "c", "b", "top", "a"}));
  // Back at z 0, a counts as the last to arrive and comes after b.
  a->setZ(0);
  EXPECT_EQ(picture(), (Log{"behind", "parent", "c", "b", "a", "top"}));
  EXPECT_EQ(p->children()[0].get(), a) << "the list keeps the order of adding";
  p->setOpacity(102);
  b->setOpacity(128);
  c->setVisible(false);
  p->child("top")->removeFromParent();
  // Opacity multiplies down the tree: 102 / 255 is 0.4, and b has 128 / 255 of that, about 0.2.
  EXPECT_EQ(picture(), (Log{"behind 40", "parent 40", "b 20", "a 40"}));
}

TEST_F(Nodes, AreFoundByNameTagAndKind) {
  Node* a = add(Node::create());
  a->setName("a");
  for (int i = 0; i < 2; ++i) {
    Layer* b = Layer::create();
    b->setName("b");
    b->setTag(7 + i);
    a->add(b);
  }
  // Two children share the name "b", and the first one is found.
  EXPECT_EQ(scene()->find("a/b"), a->children()[0].get());
  EXPECT_EQ(a->child(8), a->children()[1].get());
  EXPECT_NE(a->child<Layer>("b"), nullptr);
  EXPECT_EQ(a->child<Scene>("b"), nullptr);
  EXPECT_EQ(scene()->child("b"), nullptr) << "direct children only";
  EXPECT_EQ(scene()->find("a/c/b"), nullptr);
  int number = 3;
  a->setUserData(&number);
  EXPECT_EQ(a->userData<int>(), &number);
  // The kind is remembered with the pointer, so asking for another kind gives null and not a wrong
  // cast.
  EXPECT_EQ(a->userData<float>(), nullptr);
}

TEST_F(Nodes, EnterAndLeaveFromTheTopOverACopy) {
  const RefPtr<Node> top = Node::create(), child = Node::create(), late = Node::create(), victim = Node::create();
  top->add(child.get());
  top->add(victim.get());
  top->setOnEnter([&] {
    log.push_back("top in");
    // The top is already on stage in its callback, so late enters within this call and thus before
    // child, and it must not enter a second time. The victim, removed before its turn, does not
    // enter at all.
    top->add(late.get());
    victim->removeFromParent();
  });
  top->setOnExit([&] { log.push_back("top out"); });
  child->setOnEnter([&] { log.push_back("child in"); });
  child->setOnExit([&] { log.push_back("child out"); });
  late->setOnEnter([&] { log.push_back("late in"); });
  victim->setOnEnter([&] { log.push_back("victim in"); });
  scene()->add(top.get());
  EXPECT_EQ(log, (Log{"top in", "late in", "child in"}));
  log.clear();
  top->removeFromParent();
  EXPECT_EQ(log, (Log{"top out", "child out"}));
}

TEST_F(Nodes, AreCleanedUpOncePerRemovalAndMovedWithout) {
  Node* p = painted("parent", scene());
  Node* c = painted("child", p);
  Node* other = painted("other", scene());
  int ticks = 0;
  c->timers().every("t", 0, [&](float) { ++ticks; });
  c->run(act::forever(act::delay(1)));
  // Adding a node that has a parent moves it. No cleanup is written, and its timer goes on: two
  // frames, two ticks.
  other->add(c);
  h.frames(2);
  EXPECT_EQ(log, Log{});
  EXPECT_EQ(ticks, 2);
  EXPECT_EQ(c->parent(), other);
  EXPECT_TRUE(p->children().empty());
  // Without this hold, c would die with other, and it is looked at again below.
  const RefPtr<Node> keep(c);
  other->removeFromParent();
  EXPECT_EQ(log, (Log{"clean other", "clean child"}));
  EXPECT_EQ(c->runningActions(), 0);
  scene()->add(c);
  h.frames(2);
  // Removal ended the timer for good: back on stage, c ticks no further.
  EXPECT_EQ(ticks, 2);
}

TEST_F(Nodes, RefuseCircles) {
  Node* a = add(Node::create());
  Node* b = Node::create();
  a->add(b);
  // Ignored, as a is already above b. The same goes for a node added to itself and for null.
  b->add(a);
  a->add(a);
  a->add(nullptr);
  EXPECT_EQ(a->parent(), scene());
  EXPECT_EQ(a->children().size(), 1u);
}

TEST_F(Nodes, LiveUntilTheirCallbackReturns) {
  struct Updated : Node {
    void update(float) override {
      removeFromParent();
      ++number;  // memory of its own
    }
    int number = 0;
  };
  Node* timed = add(Node::create());
  Node* acting = add(Node::create());
  Node* updated = add<Node>(make<Updated>());
  updated->startUpdate();
  // Weak pointers tell whether the nodes still live without keeping them alive.
  const Weak<Node> watch[] = {timed, acting, updated};
  h.frames(1);
  ASSERT_TRUE(watch[0] && watch[1]);
  int good = 0;
  const auto leave = [&good](Node* n) {
    n->removeFromParent();
    // A long name needs memory of its own, so this truly writes through the node after its parent
    // has let it go.
    n->setName("a name too long for the object itself, so that it must be written elsewhere");
    good += n->parent() == nullptr;
  };
  timed->timers().every("t", 0, [=](float) { leave(timed); });
  // The second call must not run once the first has removed the node, or good would end far below
  // 2.
  acting->run(act::seq({act::call([=] { leave(acting); }), act::call([&good] { good = -100; })}));
  h.frames(2);
  EXPECT_EQ(good, 2);
  EXPECT_FALSE(watch[0]);
  EXPECT_FALSE(watch[1]);
  EXPECT_FALSE(watch[2]);
}

TEST(Refs, DyingObjectsMayBeHeldOnceMore) {
  struct Clinging : Ref {
    bool init(int* deaths) {
      count = deaths;
      return true;
    }
    ~Clinging() override {
      // Raises the count from 0 and drops it again while the object is dying. That must not
      // destroy it a second time, so deaths stays at 1.
      const RefPtr<Ref> self(this);
      ++*count;
    }
    int* count = nullptr;
  };
  int deaths = 0;
  RefPtr<Clinging> p = makeOwned<Clinging>(&deaths);
  const Weak<Clinging> w(p.get());
  EXPECT_EQ(p->refCount(), 1);
  p = nullptr;
  EXPECT_EQ(deaths, 1);
  EXPECT_FALSE(w);
}

}  // namespace
}  // namespace engine
