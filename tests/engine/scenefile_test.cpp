// Scene files: what becomes of the keys, and what of mistakes.
#include "engine/scenefile/scenefile.h"

#include <SDL_image.h>

#include "engine/core/log.h"
#include "engine/gfx/draw.h"
#include "engine/gfx/picture.h"
#include "engine/widgets/views.h"
#include "headless_fixture.h"

namespace engine {
namespace {

// Writes small scene files, builds node trees from them with loadScene() and checks both the
// nodes, looked up by name, and the lines logged on the way. The tests go from plain keys to
// fragments that are laid over each other, and then to mistakes, where the rule is that a bad node
// costs one log line and not the scene. Files that were read are remembered, so a test that writes
// one name again calls dropSceneFile() before loading it. The log is watched through a bare
// pointer to the fixture from constructor to destructor.
class SceneFileTest : public HeadlessTest {
 protected:
  SceneFileTest() {
    watchLog([](void* who, const std::string& line) { static_cast<SceneFileTest*>(who)->log.push_back(line); }, this);
  }
  ~SceneFileTest() override { watchLog(nullptr, nullptr); }
  // A sheet of one picture, 8 x 4, under the given name.
  void sheet(const std::string& name, const std::string& frame) {
    // The frame's name is spliced in between two raw strings. The picture needs no mention, as it
    // is found beside the sheet under the same name.
    put(name + ".plist", R"({"frames": {")" + frame + R"(": [0, 0, 8, 4]}})");
    // The surface is never painted, since only the size and the names matter here.
    SDL_Surface* s = SDL_CreateRGBSurfaceWithFormat(0, 8, 4, 32, SDL_PIXELFORMAT_RGBA32);
    ASSERT_EQ(IMG_SavePNG(s, (folder.path() + "files/" + name + ".png").c_str()), 0);
    SDL_FreeSurface(s);
  }
  std::vector<std::string> log;
};

// One node of each kind, with keys spread over them. "./" stands for the folder of the scene file,
// so "./dot.png" in look/All.json is the frame "look/dot.png", and "./all" is the sheet look/all.
TEST_F(SceneFileTest, BuildsEveryKind) {
  sheet("look/all", "look/dot.png");
  put("look/spark.plist", "{}");
  put("look/All.json", R"({
    "sheets": ["./all"],  // comments and commas too many are allowed
    "kids": {
      "sprite": {"sprite": "./dot.png", "at": [3, 4], "scale": 2, "rot": 90, "z": 5, "tag": 7, "tint": "#102030"},
      "image": {"image": "look/dot.png", "size": [80, 40], "touch": true, "alpha": 100, "flip": true},
      "panel": {"panel": [300, 200], "fill": "#00000080", "clip": true, "hide": true, "scale": [1, 3]},
      "button": {"button": ["./dot.png", "./dot.png"], "title": "GO", "px": 30, "ink": "#ff0000", "off": true, "dim": true},
      "empty": {"button": "", "size": [60, 50]},
      "text": {"text": "Hello", "px": 20, "align": "left", "area": [200, 100], "outline": [2, "#000000"], "data": "x"},
      "digits": {"digits": "123", "px": 40},
      "bar": {"bar": "./dot.png", "percent": 25},
      "check": {"check": ["./dot.png", "./dot.png"], "selected": true},
      "field": {"field": "Name", "max": 4},
      "scroll": {"scroll": [100, 50], "dir": "v", "inner": [100, 400], "kids": {"deep": {}}},
      "list": {"list": [100, 50], "kids": {"a": {"size": [10, 10]}, "b": {"size": [10, 10]}}},
      "pages": {"pages": [100, 50], "kids": {"one": {}, "two": {}}},
      "particle": {"particle": "./spark.plist", "idle": true},
    },
  })");
  // Asked for with the ending .csb, the scene is read from the .json file of the same name.
  const Node* root = add(loadScene("look/All.csb"));
  ASSERT_NE(root, nullptr);
  // Nothing may be logged, so the comments, the spare commas and the empty particle file all have
  // to pass without complaint.
  EXPECT_EQ(log, std::vector<std::string>{});

  const auto* sprite = root->child<Sprite>("sprite");
  ASSERT_NE(sprite, nullptr);
  EXPECT_EQ(sprite->size(), (Size{8, 4}));
  EXPECT_EQ(sprite->position(), (Vec2{3, 4}));
  // A single number scales both axes; the panel shows the form with one number for each.
  EXPECT_EQ(sprite->scale(), (Vec2{2, 2}));
  EXPECT_EQ(sprite->rotation(), 90);
  // The hex pairs 10, 20 and 30 are 16, 32 and 48.
  EXPECT_EQ(sprite->color(), (Color{16, 32, 48}));
  EXPECT_EQ(root->child(7), sprite);
  const auto* image = root->child<ImageView>("image");
  ASSERT_NE(image, nullptr);
  EXPECT_EQ(image->size(), (Size{80, 40}));
  EXPECT_TRUE(image->touchable());
  EXPECT_EQ(image->opacity(), 100);
  EXPECT_FALSE(root->child<Layout>("panel")->visible());
  EXPECT_EQ(root->child<Layout>("panel")->anchor(), (Vec2{0, 0}));
  EXPECT_FALSE(root->child<Button>("button")->enabled());
  EXPECT_FALSE(root->child<Button>("button")->bright());
  EXPECT_EQ(root->child<Button>("empty")->size(), (Size{60, 50}));
  EXPECT_EQ(root->child<Text>("text")->text(), "Hello");
  EXPECT_EQ(root->child("text")->custom(), "x");
  EXPECT_EQ(root->child<BitmapText>("digits")->text(), "123");
  EXPECT_EQ(root->child<LoadingBar>("bar")->percent(), 25);
  EXPECT_TRUE(root->child<CheckBox>("check")->selected());
  EXPECT_NE(root->child<TextField>("field"), nullptr);
  const auto* scroll = root->child<ScrollView>("scroll");
  ASSERT_NE(scroll, nullptr);
  // The view finds its kid by name itself, so callers need not go through inner().
  EXPECT_NE(scroll->child("deep"), nullptr);
  // The view is 50 high and the inside 400, with y pointing up: 50 - 400 = -350 brings the upper
  // edges together.
  EXPECT_EQ(scroll->inner()->position().y, -350);  // the top end shows
  EXPECT_EQ(root->child<ListView>("list")->children().size(), 2u);
  EXPECT_EQ(root->child<PageView>("pages")->pageCount(), 2);
  EXPECT_NE(root->child<ParticleSystem>("particle"), nullptr);
  // Two frames are run so that all kinds are also updated together and not just built.
  h.frames(2);
}

// A file or node with "use" takes over the other's keys and lays its own on top, kids included,
// and null takes something away. Names with ranges stand for a row or a grid of nodes.
TEST_F(SceneFileTest, FragmentsAndRanges) {
  // The sheet named here does not exist, which gives the one complaint counted at the end.
  put("common/parts.json", R"({"sheets": ["./none"], "parts": {
    "close": {"button": "", "at": [300, 200], "data": "0", "kids": {"a": {"tag": 1}, "b": {"tag": 2}}},
    "cell": {"text": "cell {i}.{j}", "kids": {"star": {"data": "{i}"}}}
  }})");
  put("shop/Base.json", R"({"size": [50, 60], "kids": {"one": {"at": [1, 1]}, "two": {}},
                            "timeline": {"frames": 30, "tracks": {}}})");
  // "close" goes through close2 to the part in common/parts.json, and the nearest key wins: [5, 5]
  // hides [300, 200], null clears the data and removes "a", while "b" keeps its tag 2 and gains a
  // z of 3.
  put("shop/Shop.json", R"({"use": "./Base", "parts": {"close2": {"use": "common/parts#close", "at": [5, 5]}}, "kids": {
    "one": {"tag": 9}, "two": null,
    "close": {"use": "close2", "data": null, "kids": {"c": {}, "a": null, "b": {"z": 3}}},
    "reel{0-4}": {"panel": [10, 10], "at": [93, 190], "step": [185, 0]},
    "reel3": {"hide": true},
    "pay_{1-2}_{0-2}": {"use": "common/parts#cell", "at": [10, 20], "step": [100, 0], "step2": [1, -30]},
    "embedded": {"use": "shop/Base", "at": [7, 7]}
  }})");
  const Node* root = loadScene("shop/Shop");
  ASSERT_NE(root, nullptr);
  EXPECT_EQ(root->size(), (Size{50, 60}));
  EXPECT_EQ(root->child("one")->position(), (Vec2{1, 1}));
  EXPECT_EQ(root->child("one")->tag(), 9);
  EXPECT_EQ(root->child("two"), nullptr);
  const Node* close = root->child<Button>("close");
  ASSERT_NE(close, nullptr);
  EXPECT_EQ(close->position(), (Vec2{5, 5}));
  EXPECT_EQ(close->custom(), "");
  EXPECT_EQ(close->child("a"), nullptr);
  EXPECT_EQ(close->child("b")->tag(), 2);
  EXPECT_EQ(close->child("b")->z(), 3);
  EXPECT_NE(close->child("c"), nullptr);
  // Each reel stands one step further than the one before, so reel4 is at 93 + 4 * 185 = 833.
  EXPECT_EQ(root->child("reel4")->position(), (Vec2{93 + 4 * 185, 190}));
  EXPECT_TRUE(root->child("reel2")->visible());
  // A key that names one node of a range changes that one alone, as reel2 shows.
  EXPECT_FALSE(root->child("reel3")->visible());
  EXPECT_EQ(root->child<Text>("pay_2_1")->text(), "cell 2.1");
  // Steps count from the start of each range, not from zero: 2 is one step into {1-2} and 1 is one
  // step into {0-2}. That gives 10 + 100 + 1 = 111 and 20 - 30 = -10, while the text shows the
  // numbers themselves.
  EXPECT_EQ(root->child("pay_2_1")->position(), (Vec2{111, -10}));
  // {i} and {j} are filled in below the node as well, here in the data of a kid.
  EXPECT_EQ(root->find("pay_1_2/star")->custom(), "1");
  EXPECT_EQ(root->find("embedded/one")->position(), (Vec2{1, 1}));
  EXPECT_EQ(root->children().back()->name(), "embedded");
  // The timeline stands only in Base.json and comes along with "use".
  EXPECT_EQ(Timeline::create("shop/Shop.csb")->frames(), 30);
  // Each call builds a new tree. The first root was never added to a scene, but no frame has run
  // since, so it is still there to compare with.
  EXPECT_NE(loadScene("shop/Shop"), root);
  EXPECT_EQ(std::count_if(log.begin(), log.end(), [](auto& l) { return l.find("shop/Shop.json") != l.npos; }), 1)
      << "the missing sheet, once for all trees";
}

TEST_F(SceneFileTest, MistakesAreNamedAndPassedOver) {
  // Each case is the text of one node and a piece of the complaint it must cause.
  const struct {
    const char *node, *says;
  } cases[] = {
      {R"({"tilt": 3})", "unknown key \"tilt\""},
      {R"({"at": "left"})", "\"at\""},
      {R"({"at": [1, 2, 3]})", "\"at\""},
      {R"({"sprite": "", "title": "x"})", "\"title\""},
      {R"({"sprite": "", "image": ""})", "more than one kind"},
      {R"({"sprite": "nowhere.png"})", "nowhere.png"},
      {R"({"button": ["", "nowhere2.png"]})", "nowhere2.png"},
      {R"({"particle": "nowhere.plist"})", "no particles"},
      {R"({"tint": "red"})", "\"tint\""},
      {R"({"use": "nothing"})", "nothing to use"},
      {R"({"use": "bad/File#part"})", "nothing to use"},
      {R"({"use": "round"})", "circle"},
      {R"({"use": "bad/Scene"})", "circle"},
      {R"({"step": [1, 1]})", "step"},
      {R"({"kids": {"a/b": {}}})", "no name"},
      {R"({"kids": {"x{0-99999}": {}}})", "no name"},
      {R"({"use": "swell"})", "too many nodes"},
      {"[]", "object of keys"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.node);
    // Around the node under test stand the parts that some cases need: round and round2 use each
    // other, and swell asks for 100 * 100 * 100 nodes at the bottom alone. "other" is a sound
    // neighbour that must come out unharmed.
    put("bad/Scene.json", R"({"parts": {
      "round": {"kids": {"x": {"use": "round2"}}}, "round2": {"use": "round"},
      "swell": {"kids": {"a{0-99}": {"kids": {"b{0-99}": {"kids": {"c{0-99}": {}}}}}}}
    }, "kids": {"other": {"at": [1, 1]}, "it": )" +
                              std::string(c.node) + "}}");
    // Without this the next load could answer from the file of the case before.
    dropSceneFile("bad/Scene.csb");
    log.clear();
    const Node* root = loadScene("bad/Scene.csb");
    ASSERT_NE(root, nullptr);
    // The faulty node is still built, so code that looks it up by name finds something.
    EXPECT_NE(root->child("it"), nullptr);
    EXPECT_EQ(root->child("other")->position(), (Vec2{1, 1}));
    int lines = 0;
    for (const std::string& line : log) {
      // A complaint counts only if it names the file and the node as well as the mistake, and
      // there must be exactly one.
      if (line.find("bad/Scene.json") != line.npos && line.find("it") != line.npos)
        lines += line.find(c.says) != line.npos;
    }
    EXPECT_EQ(lines, 1) << ::testing::PrintToString(log);
  }

  // However often it is built, bad input takes one line of the log.
  put("bad/half.png", "\x89PNG\r\n\x1a\n and no more");
  // One case for each way to go wrong again at every build: a key, a picture that is not there, a
  // circle and a picture that can't be decoded.
  for (const char* node : {R"({"tilt": 3})", R"({"sprite": "bad/gone.png"})", R"({"use": "round"})",
                           R"({"image": "bad/half.png", "size": [40, 30]})"}) {
    put("bad/Once.json", R"({"parts": {"round": {"use": "round"}}, "kids": {"it": )" + std::string(node) + "}}");
    dropSceneFile("bad/Once.csb");
    log.clear();
    // Three trees come from one reading of the file, and each must have its node.
    for (int i = 0; i < 3; ++i) EXPECT_NE(loadScene("bad/Once.csb")->child("it"), nullptr);
    EXPECT_EQ(log.size(), 1u) << ::testing::PrintToString(log);
  }

  put("bad/Box.json", R"({"kids": {"a": {"sprite": "gone.png", "size": [70, 30]}, "b": {"image": "gone.png"}}})");
  const Node* root = add(loadScene("bad/Box"));
  // The size given in the file holds even when the picture is missing, so the layout keeps its
  // shape.
  EXPECT_EQ(root->child<Sprite>("a")->size(), (Size{70, 30}));
  EXPECT_NE(root->child<ImageView>("b"), nullptr);

  put("bad/Version.json", R"({"v": 2, "sheets": ["look/all"]})");
  put("bad/Broken.json", R"({"kids": {)");
  // A fault of the file as a whole is another matter than a bad node: there is neither a tree nor
  // a timeline, and the log must say something.
  for (const char* file : {"bad/Version.csb", "bad/Broken.csb", "bad/Missing.csb", ""}) {
    log.clear();
    EXPECT_EQ(loadScene(file), nullptr);
    EXPECT_EQ(Timeline::create(file), nullptr);
    EXPECT_FALSE(log.empty());
  }
}

}  // namespace
}  // namespace engine
