// Makes nodes from what a scene file says.
#include <cmath>

#include "engine/core/log.h"
#include "engine/gfx/draw.h"
#include "engine/gfx/stand_in.h"
#include "engine/io/files.h"
#include "engine/scenefile/scene_data.h"
#include "engine/widgets/views.h"
#include "engine/widgets/widgets.h"

namespace engine {

namespace {

// Size of the hatched box when the file gives the node no size.
constexpr Size kUnknown{100, 100};  // of a missing picture
constexpr float kFontSize = 28;

// The kind's picture of that number, or a hatched box when there is no such picture.
std::string picture(const SceneData& s, const NodeData& n, size_t i = 0) {
  // An index past the list gives an empty name, which is returned as it is: no picture wanted is
  // not the same as a picture missing, and only the latter gets the hatched box.
  const std::string name = i < n.pictures.size() ? n.pictures[i] : "";
  if (name.empty() || pictureFrame(name)) return name;
  const bool broken = files().exists(name) && !files().isFolder(name);  // whoever tried to read it has told so
  // insert tells whether the name is new, so each missing picture is logged once per SceneData,
  // however many nodes use it or trees are built from it.
  if (!broken && s.missing.insert(name).second) {
    logf("scene file %s, node \"%s\": no picture \"%s\"", s.file.c_str(), n.name.c_str(), name.c_str());
  }
  return hatchedPicture(n.size.value_or(kUnknown));
}

Node* makeSprite(const SceneData& s, const NodeData& n) {
  const std::string p = picture(s, n);
  return p.empty() ? Sprite::create() : Sprite::create(p);
}

Node* makeImage(const SceneData& s, const NodeData& n) {
  const std::string p = picture(s, n);
  return ImageView::create(p.empty() ? clearPicture() : p);
}

Node* makePanel(const SceneData&, const NodeData& n) {
  Layout* l = Layout::create();
  l->setSize(n.box);
  l->setClip(n.clip);
  return l;
}

Node* makeButton(const SceneData& s, const NodeData& n) {
  Button* b = Button::create(picture(s, n, 0), picture(s, n, 1), picture(s, n, 2));
  // With neither size nor outline in the file, the button keeps the title style it was created
  // with.
  if (n.px || n.outline) {
    const float px = n.px.value_or(kFontSize);
    // A size alone still brings a rim of 17 percent: 28 gives 4.76, rounded to 5. An outline alone
    // gets the default size of 28.
    const Rim rim = n.outline.value_or(Rim{static_cast<int>(std::lround(px * 0.17f)), {11, 18, 56, 170}});
    b->setTitleStyle(
        {.font = "font/LeagueSpartan-ExtraBold.otf", .px = px, .outlineColor = rim.color, .outline = rim.width});
  }
  if (n.ink) b->setTitleColor(*n.ink);
  if (!n.text.empty()) b->setTitle(n.text);
  return b;
}

Node* makeText(const SceneData&, const NodeData& n) {
  Text* t = Text::create(n.text, n.px.value_or(kFontSize), n.font);
  if (n.outline) t->setOutline(n.outline->color, n.outline->width);
  // Left out when the file gives neither an area nor an alignment, so the text keeps what create()
  // set.
  if (n.area != Size{} || n.align != 0) t->setArea(n.area, n.align);
  return t;
}

Node* makeDigits(const SceneData&, const NodeData& n) {
  BitmapText* t = BitmapText::create(n.text, n.font);
  if (n.px) t->setFont(n.font, *n.px);
  t->setRoom(n.room);
  t->setAlign(n.align);
  return t;
}

Node* makeBar(const SceneData& s, const NodeData& n) {
  LoadingBar* b = LoadingBar::create(picture(s, n));
  b->setPercent(n.percent);
  return b;
}

Node* makeCheck(const SceneData& s, const NodeData& n) {
  CheckBox* c = CheckBox::create(picture(s, n, 0), picture(s, n, 1));
  c->setSelected(n.selected);
  return c;
}

Node* makeField(const SceneData&, const NodeData& n) {
  TextField* f = TextField::create(n.text, n.px.value_or(kFontSize));
  f->setMax(n.max);
  return f;
}

// Serves both Scroll and List, which differ here only in the class that is created.
Node* makeScroll(const SceneData&, const NodeData& n) {
  ScrollView* v = n.kind == Kind::List ? ListView::create(n.box, n.vertical) : ScrollView::create(n.box, n.vertical);
  if (n.inner) {
    v->inner()->setSize(*n.inner);
    // A box 400 high with an inner height of 1000 gives y = -600, so the upper edge of the
    // content, at -600 + 1000, meets that of the box.
    if (n.vertical) v->inner()->setY(n.box.h - n.inner->h);  // the top end shows first
  }
  return v;
}

Node* makePages(const SceneData&, const NodeData& n) {
  return PageView::create(n.box);
}

// When there is no file name or no system comes of it, a plain node takes the place, so that
// build() can still name it, place it and hang kids on it.
Node* makeParticles(const SceneData& s, const NodeData& n) {
  ParticleSystem* p = n.pictures.empty() ? nullptr : ParticleSystem::create(n.pictures[0]);
  if (p && n.idle) p->stop();
  if (p) return p;
  logf("scene file %s, node \"%s\": no particles", s.file.c_str(), n.name.c_str());
  return Node::create();
}

Node* makeNode(const SceneData&, const NodeData&) {
  return Node::create();
}

using Maker = Node* (*)(const SceneData& s, const NodeData& n);
// Indexed by the value of Kind, so the entries must follow the order of that enum: Scroll is 10
// and List 11, both with makeScroll. A new kind needs its maker at the same position.
constexpr Maker kMakers[] = {makeNode, makeSprite, makeImage, makePanel,  makeButton, makeText,  makeDigits,
                             makeBar,  makeCheck,  makeField, makeScroll, makeScroll, makePages, makeParticles};

// Runs after the maker. Optional values that the file leaves out do not touch what the maker has
// set; the others, such as position and scale, are written always.
void describe(Node& node, const NodeData& n) {
  node.setName(n.name);
  // Overrides a size set by the maker, such as the box of a panel.
  if (n.size) node.setSize(*n.size);
  if (n.anchor) node.setAnchor(*n.anchor);
  node.setPosition(n.at);
  node.setScale(n.scale.x, n.scale.y);
  node.setRotation(n.rot);
  node.setFlipX(n.flip);
  node.setZ(n.z);
  node.setTag(n.tag);
  node.setOpacity(n.alpha);
  if (n.tint) node.setColor(*n.tint);
  if (n.hide) node.setVisible(false);
  if (!n.data.empty()) node.setCustom(n.data);
  // Touch, off and dim have a meaning for widgets only; on other kinds they are ignored.
  if (Widget* w = dynamic_cast<Widget*>(&node)) {
    if (n.touch) w->setTouchable(*n.touch);
    if (n.off) w->setEnabled(false);
    if (n.dim) w->setBright(false);
  }
  // Alpha 0 is the default of fill and stands for no fill at all.
  if (n.fill.a == 0) return;
  if (Layout* l = dynamic_cast<Layout*>(&node)) l->setFill(n.fill);
}

// The kid is finished, with its own kids, before it is added, so its z is known when the parent
// checks the drawing order. Kids are added in file order, which decides who is in front at equal
// z.
Node* build(const SceneData& s, const NodeData& n) {
  Node* node = kMakers[static_cast<size_t>(n.kind)](s, n);
  describe(*node, n);
  for (const NodeData& kid : n.kids) node->add(build(s, kid));
  return node;
}

}  // namespace

// May be called repeatedly for one scene: only its set of missing pictures changes. The tree is
// not passed to rememberTree here, which homeOf needs to find the places written in the file.
Node* buildScene(const SceneData& scene) {
  return build(scene, scene.root);
}

}  // namespace engine
