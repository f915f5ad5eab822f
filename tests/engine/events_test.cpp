// Named events: who hears, in which order, and what listeners may do meanwhile.
#include "engine/core/event.h"
#include "engine/headless_fixture.h"

namespace engine {
namespace {

using Log = std::vector<std::string>;
using Events = HeadlessTest;

TEST_F(Events, AreHeardInOrderAndChangesWaitForTheNextOne) {
  Log log;
  Listeners first, second, third;
  first.on("e", [&](Event&) {
    log.push_back("first");
    second.clear();
    third.on("e", [&](Event&) { log.push_back("new"); });
  });
  second.on("e", [&](Event&) { log.push_back("second"); });
  third.on("e", [&](Event&) { log.push_back("third"); });
  raise("e");
  EXPECT_EQ(log, (Log{"first", "third"}));
  first.clear();
  log.clear();
  raise("e");
  EXPECT_EQ(log, (Log{"third", "new"}));
}

TEST_F(Events, NestDeeply) {
  Listeners a, b;
  Log log;
  int depth = 0;
  a.on("e", [&](Event&) {
    if (++depth < 12) raise("e");
    if (depth == 12) a.clear();  // while twelve calls of it are open
  });
  b.on("e", [&](Event&) { log.push_back("b"); });
  raise("e");
  EXPECT_EQ(log.size(), 12u);
  raise("e");
  EXPECT_EQ(depth, 12);
  EXPECT_EQ(log.size(), 13u);
}

struct Base {
  virtual ~Base() = default;
  int value = 1;
};
struct Derived : Base {};

TEST_F(Events, CarryOneExactType) {
  Listeners l;
  Log log;
  l.on("e", [&](Event& e) {
    log.push_back(e.data<Base>() ? "base" : e.data<Derived>() ? "derived" : "nothing");
    if (auto* b = e.data<Base>()) b->value = 2;
  });
  Derived d;
  raise("e", d);
  raise<Base>("e", d);
  raise("e");
  EXPECT_EQ(log, (Log{"derived", "base", "nothing"}));
  EXPECT_EQ(d.value, 2);
}

TEST_F(Events, ReachNodesOnTheRunningSceneOnly) {
  const RefPtr<Node> n = Node::create();
  int heard = 0;
  n->on("e", [&](Event&) { ++heard; });
  raise("e");
  EXPECT_EQ(heard, 0);
  scene()->add(n.get());
  n->pause();  // paused nodes still hear
  raise("e");
  EXPECT_EQ(heard, 1);
  stage().push(Scene::create());
  h.frames(1);
  raise("e");
  EXPECT_EQ(heard, 1) << "covered by another scene";
  stage().pop();
  h.frames(1);
  raise("e");
  EXPECT_EQ(heard, 2);
  n->pauseEvents();
  raise("e");
  n->resumeEvents();
  n->removeFromParent();
  raise("e");
  EXPECT_EQ(heard, 2);
  scene()->add(n.get());
  raise("e");
  EXPECT_EQ(heard, 3) << "a listener outlives a removal";
}

TEST_F(Events, MayRemoveTheirOwnNode) {
  Node* n = add(Node::create());
  h.frames(1);
  const Weak<Node> watch(n);
  bool alive = false;
  n->on("e", [&, n](Event&) {
    n->removeFromParent();
    alive = watch.get() == n && n->parent() == nullptr;
  });
  raise("e");
  EXPECT_TRUE(alive);
  EXPECT_FALSE(watch);
}

TEST_F(Events, BackKeyReachesEveryListeningNodeOnStage) {
  Log log;
  for (const char* name : {"a", "b"}) {
    Node* n = add(Node::create());
    n->onKey([&](Key) { log.push_back("replaced"); });
    n->onKey([&, name](Key k) { log.push_back(k == Key::Back ? name : "other"); });
  }
  const RefPtr<Node> off = Node::create();
  off->onKey([&](Key) { log.push_back("off"); });
  h.key(Key::Back);
  EXPECT_EQ(log, (Log{"a", "b"}));
}

}  // namespace
}  // namespace engine
