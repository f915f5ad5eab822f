// What the drawing nodes put on the screen, pixel by pixel: clips, gauges, covers, lines, boards, particles.
#include "engine/gfx/draw.h"

#include <array>
#include <cmath>

#include "engine/app/dissolve.h"
#include "engine/drawn.h"
#include "engine/widgets/widgets.h"

namespace engine {
namespace {

using DrawTest = DrawnTest;

TEST_F(DrawTest, clipsFollowTheirNodeAndMeet) {
  Layout* outer = add(Layout::create());
  outer->setSize({100, 100});
  outer->setPosition({100, 100});
  outer->setScale(2);
  outer->setClip(true);
  Layout* inner = Layout::create();
  inner->setSize({100, 100});
  inner->setPosition({50, 0});
  inner->setClip(true);
  outer->add(inner);
  Layout* paint = Layout::create();
  paint->setSize({1000, 1000});
  paint->setPosition({-500, -500});
  paint->setFill({255, 0, 0});
  inner->add(paint);
  Layout* after = add(Layout::create());  // the clips have ended
  after->setSize({10, 10});
  after->setFill({0, 255, 0});
  shoot();
  EXPECT_EQ(drawn(), (Rect{0, 0, 300, 300}));
  EXPECT_EQ(at(201, 101), kRed);
  EXPECT_EQ(at(198, 150), kBlack);
  EXPECT_EQ(at(5, 5), kGreen);

  inner->setClip(false);
  inner->setClipCircle(40);  // centre at (300, 200) on screen, radius 80
  shoot();
  EXPECT_EQ(at(295, 200), kRed);
  EXPECT_EQ(at(225, 200), kRed);
  EXPECT_EQ(at(238, 262), kBlack);
  EXPECT_EQ(at(215, 200), kBlack);
}

TEST_F(DrawTest, largeTurnedPicturesAreCutUp) {
  picture("large.png", 1200, 1200, [](int x, int y) { return x / 300 + y / 300 == 2 ? kRed : kGreen; });
  Sprite* s = add(Sprite::create("large.png"));
  s->setPosition({667, 375});
  for (const float degrees : {10.0f, 100.0f, 355.0f}) {
    s->setRotation(degrees);
    shoot();
    for (const Vec2 p : {Vec2{-450, 150}, Vec2{-150, -150}, Vec2{150, 450}, Vec2{150, -150}, Vec2{-150, 150}}) {
      const Vec2 seen = s->toWorld(Vec2{600, 600} + p);
      if (!Rect{2, 2, 1330, 746}.contains(seen)) continue;
      const int column = static_cast<int>((600 + p.x) / 300), row = static_cast<int>((600 - p.y) / 300);
      EXPECT_EQ(at(seen.x, seen.y), column + row == 2 ? kRed : kGreen) << degrees << ": " << p.x << ", " << p.y;
    }
  }
}

TEST_F(DrawTest, thinTurnedPicturesStaySeen) {
  for (const int width : {1, 2, 3, 4, 5}) {
    const std::string name = "thread" + std::to_string(width) + ".png";
    picture(name, width, 200, [](int, int) { return kWhite; });
    Sprite* s = add(Sprite::create(name));
    for (const float degrees : {-2.0f, -0.5f, 1.0f, 2.0f, 91.0f}) {
      s->setPosition({400.25f, 375});
      s->setRotation(degrees);
      shoot();
      EXPECT_GT(std::max(drawn().w, drawn().h), 190) << width << " wide, " << degrees << " degrees";
    }
    s->setVisible(false);
  }
}

TEST_F(DrawTest, gaugeShowsItsPart) {
  picture("full.png", 100, 100, [](int, int) { return kWhite; });
  Gauge* ring = add(Gauge::radial("full.png"));
  Gauge* bar = add(Gauge::bar("full.png", {0, 0}, {1, 0}));
  ring->setPosition({100, 100});
  bar->setPosition({300, 100});
  const struct {
    float percent;
    bool upperRight, lowerRight, lowerLeft, upperLeft, barStart, barMiddle, barEnd;
  } cases[] = {{0, false, false, false, false, false, false, false},
               {30, true, false, false, false, true, false, false},
               {60, true, true, false, false, true, true, false},
               {100, true, true, true, true, true, true, true},
               {140, true, true, true, true, true, true, true},
               {std::nanf(""), false, false, false, false, false, false, false}};
  for (const auto& c : cases) {
    ring->setPercent(c.percent);
    bar->setPercent(c.percent);
    shoot();
    EXPECT_EQ(at(120, 140) == kWhite, c.upperRight) << c.percent;
    EXPECT_EQ(at(120, 60) == kWhite, c.lowerRight) << c.percent;
    EXPECT_EQ(at(65, 65) == kWhite, c.lowerLeft) << c.percent;
    EXPECT_EQ(at(80, 140) == kWhite, c.upperLeft) << c.percent;
    EXPECT_EQ(at(255, 100) == kWhite, c.barStart) << c.percent;
    EXPECT_EQ(at(300, 100) == kWhite, c.barMiddle) << c.percent;
    EXPECT_EQ(at(345, 100) == kWhite, c.barEnd) << c.percent;
  }
}

TEST_F(DrawTest, coverIsRubbedAwayWhereTheBrushWas) {
  picture("cover.png", 100, 60, [](int x, int) { return x < 50 ? kRed : 0x80ff0000; });
  Layout* below = add(Layout::create());
  below->setSize({300, 300});
  below->setFill({0, 0, 255});
  RenderTexture* cover = add(RenderTexture::create(100, 60));
  cover->setPosition({100, 100});
  Sprite* picture = Sprite::create("cover.png");
  picture->setPosition({50, 30});
  cover->draw(picture);
  shoot();
  EXPECT_EQ(at(60, 100), kRed);
  EXPECT_NEAR(at(140, 100) >> 16 & 255, 128, 3);  // a half seen red, not a darkened one
  EXPECT_NEAR(at(140, 100) & 255, 127, 3);

  DrawNode* brush = DrawNode::create();
  brush->dot({}, 8, {0, 0, 0, 0});
  brush->setErase(true);
  for (const float x : {10.0f, 40.0f}) {
    brush->setPosition({x, 30});
    cover->draw(brush);
  }
  h.frames(1);
  shoot();
  EXPECT_EQ(at(60, 100), kBlue);
  EXPECT_EQ(at(90, 100), kBlue);
  EXPECT_EQ(at(75, 100), kRed);
  EXPECT_EQ(at(60, 115), kRed);
}

TEST_F(DrawTest, linesStayInTheLayersCoordinatesUntilCleared) {
  DrawNode* lines = DrawNode::create();
  lines->setSize({400, 200});
  lines->setAnchor({0.5f, 0.5f});
  lines->setPosition({200, 100});
  add(lines);
  lines->segment({50, 50}, {150, 50}, 10, {255, 0, 0});
  shoot();
  EXPECT_EQ(at(100, 50), kRed);
  EXPECT_EQ(at(47, 50), kRed);  // round ends
  EXPECT_EQ(at(45, 45), kBlack);
  EXPECT_EQ(at(100, 58), kBlack);
  lines->clear();
  shoot();
  EXPECT_EQ(at(100, 50), kBlack);
}

TEST_F(DrawTest, boardKeepsItsCorners) {
  picture("board.png", 30, 30, [](int x, int y) {
    return x < 10 && y < 10 ? kRed : x >= 10 && x < 20 ? kGreen : kBlue;
  });
  NineSlice* board = add(NineSlice::create("board.png", 10, {300, 200}));
  board->setPosition({200, 200});
  shoot();
  EXPECT_EQ(drawn(), (Rect{50, 100, 300, 200}));
  EXPECT_EQ(at(55, 295), kRed);
  EXPECT_EQ(at(58, 285), kBlue);
  EXPECT_EQ(at(70, 295), kGreen);
  EXPECT_EQ(at(330, 200), kGreen);
  EXPECT_EQ(at(345, 200), kBlue);
}

TEST_F(DrawTest, particlesBurstMoveAndLeave) {
  EXPECT_EQ(ParticleSystem::create("missing.plist"), nullptr);
  put("burst.plist", R"({"count": 30, "rate": 600, "time": 0.05, "life": 0.2, "speed": 300, "angle": 90, "size": 20})");
  ParticleSystem* p = ParticleSystem::create("burst.plist");
  ASSERT_TRUE(p);
  Node* holder = add(Node::create());
  holder->setPosition({300, 100});
  holder->add(p);
  h.frames(4);
  EXPECT_EQ(p->alive(), 30);
  holder->setPosition({600, 100});  // they move with it
  shoot();
  EXPECT_GT(drawn().x, 580);
  EXPECT_LT(drawn().w, 30);
  EXPECT_GT(drawn().y + drawn().h, 110);  // upward
  h.frames(15);
  EXPECT_EQ(p->alive(), 0);
  p->restart();
  h.frames(2);
  EXPECT_GT(p->alive(), 0);
  p->setAutoRemove(true);
  p->stop();
  h.frames(20);
  EXPECT_TRUE(holder->children().empty());
}

TEST_F(DrawTest, theLastSceneFadesOverTheNextWhereSomebodyLooks) {
  const auto change = [this](Color c) {
    Layout* paint = Layout::create();
    paint->setSize({1334, 750});
    paint->setFill(c);
    Scene* next = Scene::create();
    next->add(paint);
    stage().replace(next);
    h.frames(1);
  };
  const auto red = [this] { return at(600, 300) >> 16 & 255; };
  change({255, 0, 0});
  shoot();
  change({0, 0, 255});
  for (const auto& [frames, least, most] :
       {std::array<uint32_t, 3>{0, 225, 250}, {6, 125, 147}, {6, 25, 45}, {6, 0, 0}}) {
    h.frames(static_cast<int>(frames));
    shoot();
    EXPECT_GE(red(), least) << frames;
    EXPECT_LE(red(), most) << frames;
    EXPECT_NEAR(at(600, 300) & 255, 255 - red(), 2) << frames;
  }
  dissolve(1);  // within a scene, and cut off by a longer pause
  scene()->removeAllChildren();
  shoot();
  EXPECT_EQ(at(600, 300), kBlue);
  h.frames(40);
  shoot();
  EXPECT_EQ(at(600, 300), kBlack);
  h.frames(40);
  change({255, 0, 0});
  change({0, 0, 255});  // nobody has seen the red one
  shoot();
  EXPECT_EQ(at(600, 300), kBlue);
}

}  // namespace
}  // namespace engine
