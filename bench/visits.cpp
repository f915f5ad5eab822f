// How long the game needs from its start to the lobby, server included, and what a hundred visits to a machine leave in
// memory.
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "app/script/player.h"
#include "app/script/private_game.h"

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
  const int visits = argc > 1 ? std::atoi(argv[1]) : 100;
  const std::string logs = std::filesystem::temp_directory_path();
  const double start = milliseconds();
  play::PrivateGame game(1, false, logs);
  if (!game.fault().empty()) return std::printf("%s\n", game.fault().c_str()), 1;
  play::Player player(game, logs);
  if (!perform(player, {{"tap", "laterBtn"}, {"scene", "lobby"}})) return 1;
  std::printf("start to lobby, server included: %.0f ms (below 300)\n", milliseconds() - start);

  double early = 0;
  for (int i = 1; i <= visits; ++i) {
    if (!perform(player, {{"slot", "8"}, {"scene", "room"}, {"spin"}, {"tap", "toLobbyBtn"}, {"scene", "lobby"}}))
      return 1;
    if (i == visits / 10) early = megabytes();
  }
  std::printf("memory after %d visits: %.0f MB, after %d: %.0f MB (below 150)\n", visits / 10, early, visits,
              megabytes());
}
