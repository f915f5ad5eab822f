// The server dies at any moment of play, without a word. What was settled stays settled.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>

#include <random>

#include "tests/server/small_world.h"

namespace {

struct Child {
  pid_t process = 0;
  int webPort = 0, gamePort = 0;

  explicit Child(SmallWorld& world) {
    int ports[2];
    if (pipe(ports) != 0) std::abort();
    process = fork();
    if (process == 0) {
      server::GameServer game(world.setup());
      server::Host host(game, {0}, {0});
      const int numbers[] = {host.webPort(), host.gamePort()};
      if (write(ports[1], numbers, sizeof numbers) > 0) host.run();
      _exit(0);
    }
    int numbers[2] = {};
    EXPECT_EQ(static_cast<ssize_t>(sizeof numbers), read(ports[0], numbers, sizeof numbers));
    webPort = numbers[0];
    gamePort = numbers[1];
    for (const int end : ports) close(end);
  }
  void kill() const {
    ::kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
  }
};

TEST(Kill, TheLedgerAlwaysAddsUp) {
  SmallWorld world;
  std::mt19937 random(3);
  int64_t seen = 0, spins = 0;
  const int kills = 300;
  const Json spin = object({{"req", "spin"}, {"kind", kSocketMachine}, {"bet", 10}, {"line", 3}});
  for (int death = 0; death < kills; ++death) {
    const Child server(world);
    Player p(world.config, server.webPort, server.gamePort, "phone");
    ASSERT_TRUE(p.signIn());
    const jsonw::Document state = p.state();
    int64_t sum = 0;
    for (const auto& [what, entry] : state["ledger"].GetObject()) sum += jsonw::GetInt64(entry, "coin");
    const int64_t coins = jsonw::GetInt64(state, "coin");
    ASSERT_EQ(sum, coins);
    const int64_t bets = -jsonw::GetInt64(jsonw::getObject(state["ledger"], "bet"), "coin") / 30;
    ASSERT_GE(bets, spins - death) << "an answered spin was forgotten";
    ASSERT_LE(bets, spins + 1) << "a spin was charged twice";
    ASSERT_EQ(1, p.connect());
    ASSERT_EQ(static_cast<uint64_t>(coins), p.answeredCoins);

    std::thread end([&, wait = std::chrono::microseconds(random() % 8000)] {
      std::this_thread::sleep_for(wait);
      server.kill();
    });
    for (;;) {
      const jsonw::Document answer = p.ask(spin);
      if (!answer.IsObject()) break;
      seen = jsonw::GetInt64(answer, "coin");
      ++spins;
      for (int left = jsonw::GetInt(answer, "freespin"); left > 0; --left) p.link->receive();
    }
    end.join();
  }
  EXPECT_GT(spins, kills);
  EXPECT_GT(seen, 0);
}

}  // namespace
