// How long the game needs from its start to the lobby, server included, and what visits to every machine leave in
// memory.
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "app/script/player.h"
#include "app/script/private_game.h"
#include "tests/machines/open_machines.h"

namespace {

double milliseconds() {
  using namespace std::chrono;
  return duration<double, std::milli>(steady_clock::now().time_since_epoch()).count();
}

double megabytes() {  // resident
  std::ifstream status("/proc/self/statm");
  double all = 0, resident = 0;
  status >> all >> resident;
  return resident * 4096 / 1e6;
}

bool perform(play::Player& player, std::initializer_list<play::Player::Words> lines) {
  for (const auto& line : lines) {
    const std::string fault = player.run(line);
    if (fault.empty()) continue;
    player.run({"shot", "visits-failed.png"});
    std::printf("%s: %s, see visits-failed.png\n", line.front().c_str(), fault.c_str());
    return false;
  }
  return true;
}

}  // namespace

int main(int argc, char** argv) {
  const int rounds = argc > 1 ? std::atoi(argv[1]) : 3;
  const std::string logs = std::filesystem::temp_directory_path();
  const double start = milliseconds();
  play::PrivateGame game(1, false, logs);
  if (!game.fault().empty()) return std::printf("%s\n", game.fault().c_str()), 1;
  play::Player player(game, logs);
  if (!perform(player, {{"tap", "laterBtn"}, {"scene", "lobby"}})) return 1;
  std::printf("start to lobby, server included: %.0f ms (below 300)\n", milliseconds() - start);

  for (int round = 1; round <= rounds; ++round) {
    for (const std::string& folder : openMachines()) {
      const std::string kind = std::to_string(kindOfMachine(folder));
      if (!perform(player, {{"enter", kind}, {"spin"}, {"tap", "toLobbyBtn"}, {"scene", "lobby"}})) return 1;
    }
    std::printf("memory after visit %d to every machine: %.0f MB (below 150)\n", round, megabytes());
  }
}
