// Sprites, sheets and labels: which picture a name gives, how long it lives, and where it is drawn.
#include <webp/encode.h>

#include "engine/anim/action.h"
#include "engine/core/log.h"
#include "engine/drawn.h"
#include "engine/gfx/picture.h"
#include "engine/widgets/widgets.h"

namespace engine {
namespace {

// Draws sprites, sheets and texts on a headless stage and compares single pixels, boxes and log
// lines with what the names and settings promise. Tests write small pictures first, fetch them by
// name through frames() and textures(), then call shoot() before reading at() or drawn(). Those
// two stores are shared between tests, so the fixture's destructor empties them of what a test
// added. LogLines collects the log from its creation on, which is why tests create it just before
// the step whose complaints they count.
struct LogLines {
  std::vector<std::string> all;
  LogLines() {
    watchLog([](void* who, const std::string& line) { static_cast<LogLines*>(who)->all.push_back(line); }, this);
  }
  // The watcher holds a bare pointer to this object, so it has to be taken off before the lines
  // are destroyed.
  ~LogLines() { watchLog(nullptr, nullptr); }
};

class PicturesTest : public DrawnTest {
 protected:
  // The nodes go before the stores are swept, since a picture that is still shown does not count
  // as unused.
  ~PicturesTest() override {
    for (const char* sheet : {"one.plist", "two.plist"}) frames().removeSheet(sheet);
    scene()->removeAllChildren();
    frames().dropUnused();
    textures().dropUnused();
  }
  // Both sheets have a "b", 20 x 10 in one and 10 x 10 in the other, so the size tells which sheet
  // answered. "outside" starts at 30 and is 20 wide, 10 past the right edge of its picture.
  void sheets() {
    quarters("one.png", 40, 20);
    quarters("two.png", 40, 20);
    put("one.plist", R"({"frames": {"b": [0,0,20,10], "a": [20,10,20,10], "whole": [0,0,40,20]}})");
    put("two.plist", R"({"frames": {"b": [20,0,10,10], "outside": [30,0,20,10]}})");
    ASSERT_TRUE(frames().addSheet("one.plist"));
    ASSERT_TRUE(frames().addSheet("two.plist"));
  }
};

// The expected colours follow from a 40 x 20 picture hung by its middle, with y pointing up: red
// and green above, blue and white below. A quarter turn clockwise takes (x, y) to (y, -x), so the
// red point (-17, 8) comes to (8, 17).
TEST_F(PicturesTest, spriteIsDrawnWhereItStands) {
  quarters("q.png", 40, 20);
  struct Case {
    std::string what;
    float scale, rotation;
    bool flip;
    int opacity;
    Vec2 from;  // of a pixel, from the sprite's position
    uint32_t colour;
  };
  // Mirroring comes before turning: green is first brought to (-17, 8) and then turned to (8, 17).
  // {21, 8} lies one pixel past the right edge at 20. At 20 times the size and half a turn, {360,
  // -160} goes back to (-18, 8), which is red.
  const Case cases[] = {
      {"as it is", 1, 0, false, 255, {-18, 8}, kRed},
      {"as it is", 1, 0, false, 255, {18, 8}, kGreen},
      {"as it is", 1, 0, false, 255, {21, 8}, kBlack},
      {"twice as large", 2, 0, false, 255, {-36, -16}, kBlue},
      {"turned clockwise", 1, 90, false, 255, {8, 17}, kRed},
      {"turned clockwise", 1, 90, false, 255, {-8, -17}, kWhite},
      {"mirrored", 1, 0, true, 255, {-18, 8}, kGreen},
      {"mirrored", 1, 0, true, 255, {18, -8}, kBlue},
      {"mirrored, turned", 1, 90, true, 255, {8, 17}, kGreen},
      {"half seen", 1, 0, false, 128, {-18, 8}, 0xff800000},
      {"grown and turned", 20, 180, false, 255, {360, -160}, kRed},
      {"grown and turned", 20, 45, false, 255, {-300, 100}, kBlue},
  };
  for (const Case& c : cases) {
    scene()->removeAllChildren();
    Node* parent = add(Node::create());
    parent->setPosition({600, 300});
    // The opacity is set on the parent to show that it reaches the child: 128 of 255 over black
    // leaves red at 0x80.
    parent->setOpacity(c.opacity);
    Sprite* s = Sprite::create("q.png");
    ASSERT_TRUE(s);
    parent->add(s);
    s->setPosition({60, 75});
    s->setScale(c.scale);
    s->setRotation(c.rotation);
    s->setFlipX(c.flip);
    shoot();
    EXPECT_EQ(at(660 + c.from.x, 375 + c.from.y), c.colour) << c.what << " at " << c.from.x << ", " << c.from.y;
  }
}

// A few bytes from somebody else's server must not fill the memory: 16,000 x 16,000 in one colour.
TEST_F(PicturesTest, whatAnnouncesAHugeSizeIsNotDecoded) {
  picture("small.jpg", 16, 16, [](int, int) { return kRed; });
  std::string jpeg = *files().read("small.jpg");
  EXPECT_TRUE(decodePicture(jpeg));
  // Behind the two bytes of this frame marker come two of length and one of precision, so the
  // height and the width, two bytes each, start at offset 5. 0x3e80 is 16,000.
  const size_t frame = jpeg.find("\xff\xc0");
  jpeg.replace(frame + 5, 4, "\x3e\x80\x3e\x80");
  EXPECT_FALSE(decodePicture(jpeg));
  // Fill bytes or stray bytes ahead of the marker must not hide the size from the check. Each is
  // put into a copy, so the patched picture itself stays the same for the next round.
  for (const char* between : {"\xff", "\xff\xff", "padding"}) {
    EXPECT_FALSE(decodePicture(std::string(jpeg).insert(frame, between))) << between;
  }

  const uint8_t red[] = {255, 0, 0, 255};
  uint8_t* made = nullptr;
  const size_t size = WebPEncodeLosslessRGBA(red, 1, 1, 4, &made);
  std::string webp(reinterpret_cast<char*>(made), size);
  WebPFree(made);
  EXPECT_TRUE(decodePicture(webp));
  // Each side is stored less one in 14 bits, the width in the lower ones, so 16,000 is written as
  // 15,999.
  const uint32_t sides = 15999 | 15999 << 14;  // behind the format's mark; the last four bits stay
  // The sides start 9 bytes on: four letters, four bytes of chunk length and one signature byte.
  const size_t at = webp.find("VP8L") + 9;
  for (int i = 0; i < 4; ++i) {
    // Bits 24 to 27 still belong to the height, so the last byte is shared: its upper half is kept
    // from the real file.
    const int kept = i == 3 ? webp[at + 3] & 0xf0 : 0;
    webp[at + static_cast<size_t>(i)] = static_cast<char>((sides >> (8 * i) & 0xff) | static_cast<uint32_t>(kept));
  }
  EXPECT_FALSE(decodePicture(webp));
}

TEST_F(PicturesTest, sheetsAnswerByName) {
  LogLines log;
  sheets();
  EXPECT_EQ(log.all.size(), 1u);  // the frame outside its picture
  EXPECT_EQ(frames().names("one.plist"), (std::vector<std::string>{"a", "b", "whole"}));
  EXPECT_TRUE(frames().names("three.plist").empty());
  EXPECT_FALSE(frames().addSheet("three.plist"));
  EXPECT_EQ(frames().get("b")->size(), (Size{10, 10}));  // the sheet added last
  EXPECT_EQ(frames().get("one.plist", "b")->size(), (Size{20, 10}));
  // Asked for by sheet, a name is not looked up in the others, although "a" exists in one.plist.
  EXPECT_EQ(frames().get("two.plist", "a"), nullptr);

  const RefPtr<SpriteFrame> a = frames().get("a");
  // Adding a sheet again makes it the latest, so its "b" wins once more. Frames that somebody
  // holds stay the same objects, and "a" is compared by address to prove it.
  ASSERT_TRUE(frames().addSheet("one.plist"));
  EXPECT_EQ(frames().get("b")->size(), (Size{20, 10}));
  EXPECT_TRUE(frames().get("a") == a.get());
  frames().removeSheet("one.plist");
  EXPECT_EQ(frames().get("b")->size(), (Size{10, 10}));
  // The reference held above keeps the frame alive but not its name.
  EXPECT_EQ(frames().get("a"), nullptr);
}

TEST_F(PicturesTest, secondNameOutlivesItsSheetWhileSomebodyShowsIt) {
  sheets();
  // The alias is a name of its own for the same frame: removing the sheet takes "a" away but
  // leaves "symbol" to whoever shows it.
  frames().alias("symbol", frames().get("a"));
  Sprite* s = add(Sprite::create("symbol"));
  frames().dropUnused();
  ASSERT_TRUE(frames().get("symbol"));
  frames().removeSheet("one.plist");
  frames().dropUnused();
  EXPECT_TRUE(frames().get("symbol"));
  s->removeFromParent();
  // A frame has to run before the sprite is really let go of; until then its picture still counts
  // as used. The pointer s is not to be touched afterwards.
  h.frames(1);
  frames().dropUnused();
  EXPECT_EQ(frames().get("symbol"), nullptr);
}

TEST_F(PicturesTest, unusedPixelsAreReadAgain) {
  sheets();
  quarters("single.png", 10, 10);
  const Texture* sheet = frames().get("a")->texture();
  ASSERT_TRUE(textures().load("single.png"));
  // One reference is the store's own, which is what makes a picture unused in the eyes of
  // dropUnused().
  EXPECT_EQ(textures().get("single.png")->refCount(), 1);
  Sprite* s = add(Sprite::create("single.png"));
  textures().dropUnused();
  EXPECT_TRUE(textures().get("single.png"));
  s->setPicture("a");
  h.frames(1);
  textures().dropUnused();
  EXPECT_FALSE(textures().get("single.png"));

  s->removeFromParent();
  h.frames(1);
  shoot();
  // Nothing shows the sheet now, yet its frames keep pointing at the same Texture. After the sweep
  // it must still draw: "a" is cut from the lower right quarter, hence white.
  textures().dropUnused();
  s = add(Sprite::create("a"));
  EXPECT_EQ(s->frame()->texture(), sheet);
  s->setPosition({100, 100});
  shoot();
  EXPECT_EQ(at(100, 100), kWhite);
}

TEST_F(PicturesTest, newFrameChangesTheSizeAlone) {
  sheets();
  Sprite* s = add(Sprite::create("whole"));
  s->setPosition({50, 60});
  s->setScale(2);
  s->setAnchor({0, 1});
  // A picture that can't be found leaves the old one in place, size included.
  EXPECT_FALSE(s->setPicture("nowhere.png"));
  EXPECT_EQ(s->size(), (Size{40, 20}));
  EXPECT_TRUE(s->setPicture("a"));
  // "a" is 20 x 10, doubled 40 x 20. Anchor (0, 1) puts the position at the upper left corner, so
  // the box starts at 60 - 20 = 40.
  EXPECT_EQ(s->worldBox(), (Rect{50, 40, 40, 20}));
}

TEST_F(PicturesTest, contentDecidesNotTheName) {
  quarters("photo.jpg", 64, 32);
  put("really_a_photo.png", *files().read("photo.jpg"));
  Texture* t = textures().load("really_a_photo.png");
  ASSERT_TRUE(t);
  EXPECT_EQ(t->size(), (Size{64, 32}));

  LogLines log;
  quarters("good.png", 64, 32);
  const std::string png = *files().read("good.png");
  put("short.png", png.substr(0, png.size() / 2));
  EXPECT_EQ(textures().load("short.png"), nullptr);
  EXPECT_EQ(log.all.size(), 1u);
  // A refused picture must not occupy its name: the next line adds a good one under the same.
  EXPECT_EQ(textures().add("bytes", "GIF89a"), nullptr);
  EXPECT_TRUE(textures().add("bytes", png));
  EXPECT_EQ(textures().load("missing.png"), nullptr);
}

TEST_F(PicturesTest, loadingAheadAnswersInOrderUntilCancelled) {
  std::vector<std::string> seen;
  // The callback runs after this call is over, so it copies the name and refers only to the list,
  // which lives as long as the test.
  const auto note = [&](const std::string& name) {
    return [&seen, name](Texture* t) { seen.push_back(t ? name : "no " + name); };
  };
  // The large picture takes longer to decode but was asked for first, so its answer must still
  // come first. None may come from within loadAsync() itself.
  quarters("large.png", 1500, 1500);
  quarters("small.png", 8, 8);
  textures().loadAsync("large.png", note("large"));
  textures().loadAsync("small.png", note("small"));
  textures().loadAsync("missing.png", note("missing"));
  EXPECT_TRUE(seen.empty());
  EXPECT_TRUE(h.until([&] { return seen.size() == 3; }, 600));
  EXPECT_EQ(seen, (std::vector<std::string>{"large", "small", "no missing"}));
  textures().loadAsync("small.png", note("late"));
  // A cancelled request gets no answer, while one made afterwards for the same picture does.
  textures().cancelAsync();
  textures().loadAsync("small.png", note("last"));
  EXPECT_TRUE(h.until([&] { return seen.size() > 3; }, 600));
  EXPECT_EQ(seen.back(), "last");
}

TEST_F(PicturesTest, digitsDoNotShake) {
  BitmapText* counter = add(BitmapText::create("1,111,111"));
  counter->setPosition({600, 300});
  const Size size = counter->size();
  // The height is 1.2 times the letter size, so this asks for more than half a letter size for
  // each of seven digits, commas aside.
  EXPECT_GT(size.w, 7 * 0.5f * size.h / 1.2f);
  shoot();
  const float left = drawn().x;
  for (const char* number : {"7,777,777", "8,000,888"}) {
    counter->setText(number);
    EXPECT_EQ(counter->size(), size) << number;
  }
  // It starts with a 1 like the first number, for only equal digits have their ink at the same
  // left edge.
  counter->setText("1,888,888");
  shoot();
  EXPECT_EQ(drawn().x, left);
}

TEST_F(PicturesTest, longNumbersStayInTheirRoom) {
  BitmapText* counter = add(BitmapText::create("1,111"));
  counter->setPosition({600, 300});
  const Size usual = counter->size();
  counter->setRoom(usual.w + 1);
  EXPECT_EQ(counter->size(), usual);
  // The text shrinks to the room only when it is too wide, and the shorter number below must get
  // its full size back.
  counter->setText("123,456,789,012");
  EXPECT_NEAR(counter->size().w, usual.w + 1, 0.01f);
  shoot();
  EXPECT_LE(drawn().w, usual.w + 4);
  counter->setText("2,222");
  EXPECT_EQ(counter->size(), usual);
}

TEST_F(PicturesTest, capitalsStandInTheMiddle) {
  for (const char* font : {"", "Lemonada-Bold", "font/NoSuchFont.ttf"}) {
    for (const float scale : {1.0f, 2.5f}) {
      scene()->removeAllChildren();
      Text* t = add(Text::create("HHH", 40, font));
      t->setPosition({600, 300});
      t->setScale(scale);
      t->setOutline({255, 255, 255}, 6);
      shoot();
      const Rect box = drawn();
      // The leeway grows with the scale: 3.5 pixels at 1 and 7.25 at 2.5. The height bounds are 24
      // to 48 and 60 to 120.
      EXPECT_NEAR(box.y + box.h / 2, 300, 1 + 2.5f * scale) << font;  // some capitals have feet
      EXPECT_NEAR(box.x + box.w / 2, 600, 1 + scale) << font;
      EXPECT_GT(box.h, 0.6f * 40 * scale) << font;
      EXPECT_LT(box.h, 1.2f * 40 * scale) << font;
    }
  }
}

TEST_F(PicturesTest, longTextWrapsInsideItsArea) {
  Text* t = add(Text::create("A spin is still running. Do you really want to leave the machine?", 24));
  const float line = t->size().h;
  EXPECT_GT(t->size().w, 500);
  // A height of 0 leaves the height to the lines, while the width becomes exactly 200. Centred on
  // 600 the text starts at 500, give or take a pixel.
  t->setArea({200, 0}, -1);
  EXPECT_EQ(t->size().w, 200);
  EXPECT_GT(t->size().h, 3 * line);
  t->setPosition({600, 300});
  shoot();
  EXPECT_GE(drawn().x, 499);
  EXPECT_LE(drawn().w, 202);
  t->setText("Two\nlines");
  EXPECT_NEAR(t->size().h, 2.2f * line, 0.2f * line);
}

}  // namespace
}  // namespace engine
