// A thousand players spin at once, again and again, over real connections to one server process. Prints how long an
// answer takes; any missing or wrong one ends the run with 1.
#include <poll.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "tests/server/small_world.h"

namespace {

using Clock = std::chrono::steady_clock;
constexpr int kPlayers = 1000, kRounds = 20;

double ms(Clock::duration d) {
  return std::chrono::duration<double, std::milli>(d).count();
}

// All ask in the same moment; the times until each has its answer.
bool playRound(std::vector<std::unique_ptr<Player>>& players, std::vector<double>& times) {
  const Json spin = object({{"req", "spin"}, {"kind", kSocketMachine}, {"bet", 10}, {"line", 3}, {"debug", "lose"}});
  std::vector<pollfd> waiting;
  const auto begin = Clock::now();
  for (auto& p : players) {
    p->link->sendJson(60006, spin);
    waiting.push_back({p->link->fd(), POLLIN, 0});
  }
  for (int left = kPlayers; left > 0;) {
    if (poll(waiting.data(), waiting.size(), 10000) <= 0) return false;
    for (size_t i = 0; i < waiting.size(); ++i) {
      if (!waiting[i].revents) continue;
      if (jsonw::GetInt(players[i]->link->receiveJson(), "retcode") != 1) return false;
      times.push_back(ms(Clock::now() - begin));
      waiting[i].fd = -1;
      --left;
    }
  }
  return true;
}

}  // namespace

int main() {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);

  SmallWorld world;
  const ServerProcess server(world);
  std::vector<std::unique_ptr<Player>> players;
  bool good = true;
  for (int i = 0; i < kPlayers && good; ++i) {
    players.push_back(
        std::make_unique<Player>(world.config, server.webPort(), server.gamePort(), "device" + std::to_string(i)));
    good = players.back()->signIn() && players.back()->connect() == 1;
  }
  std::vector<double> times;
  const auto begin = Clock::now();
  for (int round = 0; round < kRounds && good; ++round) good = playRound(players, times);
  const double seconds = ms(Clock::now() - begin) / 1000;
  if (!good) {
    std::printf("a player got no answer\n");
    return 1;
  }
  std::sort(times.begin(), times.end());
  std::printf("%d players at once: median %.1f ms, slowest %.1f ms, %.0f spins a second\n", kPlayers,
              times[times.size() / 2], times.back(), static_cast<double>(times.size()) / seconds);
  return 0;
}
