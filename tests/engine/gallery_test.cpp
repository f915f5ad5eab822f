// Draws the gallery as gallery.png beside the made assets, and looks whether everything on it can be seen.
#include "engine/gallery.h"

#include <SDL_image.h>

#include <cstring>
#include <memory>

#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "tests/paths.h"

namespace engine {
namespace {

// Gathers the log lines written from the end of its constructor on. The watcher holds a bare
// pointer to the string, so the destructor takes it back before the string is gone.
class GalleryTest : public HeadlessTest {
 protected:
  GalleryTest() {
    files().addSearchPath(sourceDir() + "/tests/engine");
    watchLog([](void* who, const std::string& line) { *static_cast<std::string*>(who) += line + "\n"; }, &log);
  }
  ~GalleryTest() override { watchLog(nullptr, nullptr); }
  std::string log;
};

using Picture = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

// A file that cannot be loaded gives an empty Picture, which the caller must check.
Picture read(const char* file) {
  SDL_Surface* s = IMG_Load(file);
  SDL_Surface* plain = s ? SDL_ConvertSurfaceFormat(s, SDL_PIXELFORMAT_ARGB8888, 0) : nullptr;
  SDL_FreeSurface(s);
  return {plain, SDL_FreeSurface};
}

// How many pixels differ within a box of the screen.
int changed(const SDL_Surface& a, const SDL_Surface& b, Rect r) {
  int n = 0;
  // Boxes count from the bottom, rows from the top: in a picture 750 high, a box at y 70 with
  // height 86 covers rows 594 to 679. Parts off the picture are cut away.
  for (int y = std::max(0, static_cast<int>(a.h - r.y - r.h)); y < std::min<int>(a.h, static_cast<int>(a.h - r.y)); ++y)
    for (int x = std::max(0, static_cast<int>(r.x)); x < std::min<int>(a.w, static_cast<int>(r.x + r.w)); ++x) {
      // The offset is worked out from a and used for b too, so both pictures must have the same
      // size and format.
      const ptrdiff_t at = y * a.pitch + x * 4;
      n += std::memcmp(static_cast<char*>(a.pixels) + at, static_cast<char*>(b.pixels) + at, 4) != 0;
    }
  return n;
}

TEST_F(GalleryTest, EverythingIsSeen) {
  ASSERT_TRUE(files().exists("common")) << "build the target \"assets\" first";
  Node* g = add(makeGallery());
  ASSERT_TRUE(g);
  h.frames(90);
  const std::string picture = assetsDir() + "/../gallery.png";
  const std::string ground = folder.path() + "ground.png";
  ASSERT_TRUE(h.shot(picture));
  EXPECT_EQ(log, "") << "something is missing";

  // The second picture shows the sky alone, so whatever differs from the first was drawn by the
  // other nodes.
  for (const auto& n : g->children()) n->setVisible(n->name() == "sky");
  ASSERT_TRUE(h.shot(ground));
  const Picture full = read(picture.c_str()), empty = read(ground.c_str());
  ASSERT_TRUE(full && empty);
  for (const auto& n : g->children()) {
    Rect box = n->worldBox();
    if (box.w == 0) box = {box.x - 50, box.y - 50, 100, 100};  // draws round its position
    // The sky is in both pictures and has nothing of its own to compare.
    if (n->name() != "sky") {
      EXPECT_GT(changed(*full, *empty, box), 100) << n->name();
    }
  }
}

}  // namespace
}  // namespace engine
