/*
 * Builds one screen out of a scene file and of nodes made in code. The scene is loaded first, then
 * showStates looks up children by name and kind and changes their state, and place names the
 * further nodes and adds them to the same root. A child that is not found or a node that could not
 * be made is passed over, so a missing picture leaves a gap while the rest still shows. Only a
 * missing scene file gives null.
 */
#include "engine/gallery.h"

#include "engine/anim/action.h"
#include "engine/gfx/draw.h"
#include "engine/scenefile/scenefile.h"
#include "engine/widgets/views.h"

namespace engine {
namespace {

void place(Node* root, Node* n, std::string name, Vec2 at) {
  if (!n) return;
  n->setName(std::move(name));
  n->setPosition(at);
  root->add(n);
}

void showStates(Node* root) {
  for (const char* kind : {"green", "coral", "gold", "blue", "pink", "ink"}) {
    // The names are put together from kind and number: "green1" is shown highlighted, "green2" not
    // bright.
    if (auto* b = root->child<Button>(kind + std::string("1"))) b->setHighlighted(true);
    if (auto* b = root->child<Button>(kind + std::string("2"))) b->setBright(false);
  }
  if (auto* c = root->child<CheckBox>("box1")) c->setSelected(true);
  if (auto* l = root->child<ListView>("list")) {
    l->setGap(6);
    l->relayout();
  }
  if (auto* l = root->child<Layout>("round")) l->setClipCircle(50);
}

TableView* table() {
  TableSource s;
  // 1000 rows of 46 points are far more than the 260 points of the view, which has room for about
  // six.
  s.count = [] { return 1000; };
  s.cellSize = [] { return Size{100, 46}; };
  s.cell = [](TableView*, int row) {
    TableCell* c = TableCell::create();
    Text* t = Text::create("Row " + std::to_string(row), 20);
    t->setPosition({50, 23});
    c->add(t);
    return c;
  };
  TableView* t = TableView::create({100, 260}, s);
  t->setFill({7, 12, 42, 128});
  t->reload();
  t->inner()->setY(t->inner()->position().y + 20);
  return t;
}

DrawNode* payLine() {
  DrawNode* d = DrawNode::create();
  const Vec2 way[] = {{0, 0}, {60, 40}, {120, 0}, {180, 40}};
  for (int i = 0; i < 3; ++i) d->segment(way[i], way[i + 1], 11, {255, 200, 51}, 13);
  // A second pass, so that no wide segment is laid over the thin line at a joint.
  for (int i = 0; i < 3; ++i) d->segment(way[i], way[i + 1], 4, {255, 253, 232});
  d->dot(way[3], 9, {255, 255, 255});
  return d;
}

}  // namespace

Node* makeGallery() {
  Node* root = loadScene("gallery/Gallery.json");
  if (!root) return nullptr;
  showStates(root);
  place(root, table(), "table", {1220, 360});
  place(root, payLine(), "line", {690, 150});
  place(root, NineSlice::create("common/panel_blue.png", 35, {280, 86}), "slice", {786, 70});
  // Same place as the panel and added after it, so the digits are drawn on top.
  place(root, AtlasText::create("1234567890"), "atlas", {786, 70});
  Gauge* ring = Gauge::radial("common/coin.png");
  Gauge* bar = Gauge::bar("common/gem.png", {0.5f, 0}, {0, 1});
  if (ring) ring->setPercent(70);
  if (bar) bar->setPercent(60);
  place(root, ring, "ring", {680, 246});
  place(root, bar, "gauge", {760, 246});
  RenderTexture* canvas = RenderTexture::create(60, 60);
  // The coin never joins the tree: it is drawn once into the canvas, and only if both could be
  // made.
  if (Node* coin = canvas ? Sprite::create("common/coin.png") : nullptr) {
    coin->setPosition({20, 30});
    canvas->draw(coin);
  }
  place(root, canvas, "canvas", {850, 246});
  return root;
}

}  // namespace engine
