// What the real machines cost: a frame of a spin without and with drawing, the time from the tap to the room, and
// memory. `bench_machines [FOLDER]`: one machine or all, each in a process of its own, beside the plain machine.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <numeric>

#include "app/script/player.h"
#include "tests/machines/open_machines.h"

namespace {

constexpr char kPlain[] = "starVoyage";

struct Cost {
  double frame = 0, drawn = 0, slowest = 0, room = 0, memory = 0;  // milliseconds, and megabytes
};

double millisecondsOf(const std::function<void()>& f) {
  const auto start = std::chrono::steady_clock::now();
  f();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double residentMegabytes() {
  double all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return resident * 4096 / 1e6;
}

Cost measure(const std::string& folder) {
  constexpr size_t kFrames = 40, kDrawn = 10;  // all while the reels turn
  const std::string out = std::filesystem::temp_directory_path(), kind = std::to_string(kindOfMachine(folder));
  play::PrivateGame game(1, false, out);
  play::Player player(game, out);
  const auto run = [&](const play::Words& line) {
    const play::Fault fault = game.fault().empty() ? player.run(line) : game.fault();
    if (!fault.empty()) throw std::runtime_error(folder + ", " + line[0] + ": " + fault);
  };
  const auto draw = [&] { run({"shot", "quillora-bench.bmp"}); };
  Cost cost;
  run({"enter", kind});  // with its download
  run({"restart"});
  run({"scene", "lobby"});
  cost.room = millisecondsOf([&] { run({"enter", kind}); });
  draw();
  run({"idle", "4"});  // the greeting is over
  run({"spin", "lose", "until", "stopBtn"});
  run({"idle", "0.3"});
  std::array<double, kFrames> frames;
  for (double& one : frames) one = millisecondsOf([&] { game.game().frames(1); });
  std::ranges::sort(frames);
  cost.frame = std::accumulate(frames.begin(), frames.end() - 1, 0.0) / (kFrames - 1);  // one may decode a tune
  std::array<double, kDrawn> drawn;
  for (double& one : drawn) one = millisecondsOf([&] { game.game().frames(1), draw(); });
  std::ranges::sort(drawn);
  cost.drawn = drawn[kDrawn / 2];
  cost.slowest = drawn.back();
  cost.memory = residentMegabytes();
  return cost;
}

Cost measureApart(const std::string& folder) {  // all zero: it has failed
  Cost cost;
  int ends[2];
  if (pipe(ends) != 0) return cost;
  if (fork() == 0) {
    try {
      cost = measure(folder);
    } catch (const std::runtime_error& e) {
      dprintf(STDOUT_FILENO, "%s\n", e.what());
    }
    _exit(write(ends[1], &cost, sizeof cost) != sizeof cost);
  }
  close(ends[1]);
  if (read(ends[0], &cost, sizeof cost) != sizeof cost) cost = {};
  close(ends[0]);
  wait(nullptr);
  return cost;
}

}  // namespace

int main(int argc, char** argv) {
  Cost plain = measureApart(kPlain);
  std::printf("%-18s %12s %22s %12s %12s %9s\n", "(bar)", "frame (0.2)", "drawn (1.5 x plain)", "room (500)",
              "memory (150)", "slowest");
  bool allHold = true;
  for (const std::string& folder : argc > 1 ? std::vector<std::string>{argv[1]} : openMachines()) {
    Cost c;
    double ratio = 0;
    bool holds = false;
    for (int tries = 0; !holds && tries < 3; ++tries) {  // the computer may have been busy, or idle for the plain one
      if (tries > 0) plain = measureApart(kPlain);
      c = measureApart(folder);
      ratio = c.drawn / plain.drawn;
      holds = c.memory > 0 && c.frame < 0.2 && ratio <= 1.5 && c.room < 500 && c.memory < 150;
    }
    std::printf("%-18s %9.3f ms %9.1f ms = %4.2f x %10.0f ms %9.0f MB %6.0f ms %s\n", folder.c_str(), c.frame, c.drawn,
                ratio, c.room, c.memory, c.slowest, holds ? "" : "MISSED");
    allHold &= holds;
  }
  return allHold ? 0 : 1;
}
