// Scene switches: requests that come true at the end of the frame.
#include "engine/headless_fixture.h"

namespace engine {
namespace {

using Log = std::vector<std::string>;

// Each Logged scene writes its name and what happens to it into the shared log, with the scene
// running at that moment. A line without "on:" therefore means that nothing was on stage. turn()
// empties the log first, so a test sees just the events of the frames it asked for.
class StageTest : public HeadlessTest {
 protected:
  struct Logged : Scene {
    bool init(std::string name, Log* l) {
      setName(std::move(name));
      log = l;
      setOnEnter([this] { say("enter"); });
      setOnExit([this] { say("exit"); });
      return Scene::init();
    }
    ~Logged() override { say("gone"); }
    void cleanup() override {
      say("cleanup");
      Scene::cleanup();
    }
    void say(const std::string& what) {
      const Scene* s = stage().running();
      log->push_back(name() + " " + what + (s ? ", on: " + s->name() : ""));
    }
    Log* log = nullptr;
  };
  Scene* logged(const char* name) { return make<Logged>(name, &log); }
  Log turn(int frames = 1) {
    log.clear();
    h.frames(frames);
    return log;
  }
  // Scenes write to the log even from their destructor, and the stage outlives the test. So they
  // are replaced by a plain one, and two frames let go of them while the log still exists.
  ~StageTest() override {  // before the log goes
    stage().popToRoot();
    stage().replace(Scene::create());
    h.frames(2);
  }
  Log log;
};

TEST_F(StageTest, OldSceneIsGoneBeforeTheNewOneEnters) {
  stage().replace(logged("old"));
  h.frames(2);  // the second one lets go of what was just made
  EXPECT_TRUE(stage().replace(logged("new")));
  // replace() only takes the request down; the old scene runs on until the frame ends.
  EXPECT_EQ(scene()->name(), "old");
  EXPECT_EQ(turn(), (Log{"old exit, on: old", "old cleanup", "old gone", "new enter, on: new"}));
}

TEST_F(StageTest, PushedOverSceneComesBack) {
  stage().replace(logged("lobby"));
  h.frames(2);
  int ticks = 0;
  // An interval of 0 ticks once a frame. The frame of the push still belongs to the lobby, hence
  // one tick; under the room its timers rest, and they go on with the first full frame after the
  // return.
  scene()->timers().every("t", 0, [&](float) { ++ticks; });
  stage().push(logged("room"));
  EXPECT_EQ(turn(), (Log{"lobby exit, on: lobby", "room enter, on: room"}));
  EXPECT_EQ(ticks, 1);
  h.frames(5);
  EXPECT_EQ(ticks, 1);
  stage().pop();
  EXPECT_EQ(turn(), (Log{"room exit, on: room", "room cleanup", "room gone", "lobby enter, on: lobby"}));
  h.frames(1);
  EXPECT_EQ(ticks, 2);
  // The timer refers to a local variable and must not outlive it.
  scene()->timers().cancelAll();
  stage().pop();
  EXPECT_EQ(turn(), Log{}) << "the last scene stays";
}

TEST_F(StageTest, RequestsOfOneFrameAddUp) {
  stage().replace(logged("root"));
  h.frames(2);
  stage().push(logged("a"));
  stage().push(logged("b"));
  // Only the last request reaches the stage, but "a" stays in the stack beneath "b" without ever
  // entering.
  EXPECT_EQ(turn(2), (Log{"root exit, on: root", "b enter, on: b"}));
  stage().popToRoot();
  stage().replace(logged("new"));
  // The stack is cleared from the top down, and root goes without entering again, since it was
  // replaced within the same frame.
  EXPECT_EQ(turn(2), (Log{"b exit, on: b", "b cleanup", "b gone", "a cleanup", "a gone", "root cleanup", "root gone",
                          "new enter, on: new"}));
  stage().push(logged("short"));
  stage().pop();
  // Pushed and popped in one frame, a scene gets neither enter nor exit, but is still cleaned up.
  EXPECT_EQ(turn(2), (Log{"short cleanup, on: new", "short gone, on: new"})) << "never on stage";
}

TEST_F(StageTest, RefusesNothingAndWhatIsThereAlready) {
  const Scene* before = scene();
  EXPECT_FALSE(stage().replace(nullptr));
  EXPECT_FALSE(stage().push(nullptr));
  EXPECT_FALSE(stage().push(scene()));
  h.frames(1);
  EXPECT_EQ(scene(), before);
}

TEST_F(StageTest, SwitchAskedForByAHookComesWithTheNextFrame) {
  const RefPtr<Scene> a = Scene::create(), b = Scene::create();
  // The hook runs in the middle of a switch. Its own request waits a frame, so "a" is on stage for
  // one.
  a->setOnEnter([&] { stage().replace(b.get()); });
  stage().replace(a.get());
  h.frames(1);
  EXPECT_EQ(scene(), a.get());
  h.frames(1);
  EXPECT_EQ(scene(), b.get());
}

TEST_F(StageTest, ScenesAndLayersFillTheDesignArea) {
  stage().setDesign({1106, 830});
  EXPECT_EQ(Scene::create()->size(), (Size{1106, 830}));
  EXPECT_EQ(Layer::create()->size(), (Size{1106, 830}));
}

}  // namespace
}  // namespace engine
