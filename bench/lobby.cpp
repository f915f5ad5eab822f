// What a frame costs, drawn without a graphics card, while the lobby scrolls past all its machines and back. At 60
// frames a second one may take 16 ms.
#include <SDL.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <vector>

#include "app/script/player.h"
#include "engine/widgets/views.h"

namespace {

constexpr float kWay = 4;  // seconds from end to end: a fast hand
constexpr int kFrames = 60 * static_cast<int>(kWay), kPasses = 3;

// Of this program alone: a busy machine does not count.
double processorTime() {
  timespec t{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &t);
  return static_cast<double>(t.tv_sec) * 1e3 + static_cast<double>(t.tv_nsec) * 1e-6;
}

double millisecondsOf(const std::function<void()>& f) {
  const double start = processorTime();
  f();
  return processorTime() - start;
}

// A shot also writes the picture to a file, which no player waits for.
double savingOf(const std::string& picture) {
  SDL_Surface* loaded = SDL_LoadBMP(picture.c_str());
  double least = 1e9;
  for (int i = 0; loaded && i < 20; ++i) {
    least = std::min(least, millisecondsOf([&] { SDL_SaveBMP(loaded, picture.c_str()); }));
  }
  SDL_FreeSurface(loaded);
  return loaded ? least : 0;
}

}  // namespace

int main() {
  const std::filesystem::path memory = "/dev/shm";  // no waiting for a disk
  const std::string out = std::filesystem::is_directory(memory) ? memory : std::filesystem::temp_directory_path();
  const std::string picture = out + "/quillora-bench.bmp";
  play::PrivateGame game(1, false, out);
  play::Player player(game, out);
  game.game().shot(picture);  // from here on pictures are decoded when they are loaded, as with a window
  for (const play::Words& line : {play::Words{"tap", "laterBtn"}, {"scene", "lobby"}, {"idle", "2"}}) {
    if (const play::Fault fault = player.run(line); !fault.empty()) return std::printf("%s\n", fault.c_str()), 1;
  }
  auto* machines = dynamic_cast<engine::ScrollView*>(player.find("slots"));
  if (!machines) return std::printf("no machines\n"), 1;

  game.game().shot(picture);
  const double saving = savingOf(picture);
  bool holds = true;
  for (const bool there : {true, false}) {
    std::vector<double> frames(kFrames, 1e9);
    for (int pass = 0; pass < kPasses; ++pass) {  // the least of each frame: what disturbs the others does not count
      machines->scroll(there ? 0 : 100, 0, false);
      game.game().frames(5);
      machines->scroll(there ? 100 : 0, kWay, false);
      for (double& frame : frames) {
        const double took = millisecondsOf([&] { game.game().frames(1), game.game().shot(picture); });
        frame = std::min(frame, took - saving);
      }
    }
    std::ranges::sort(frames);
    std::printf("lobby scrolls %s: %.1f ms a frame, slowest %.1f ms (below 16)\n", there ? "there" : "back",
                frames[kFrames / 2], frames.back());
    holds &= frames.back() < 16;
  }
  std::filesystem::remove(picture);
  return holds ? 0 : 1;
}
