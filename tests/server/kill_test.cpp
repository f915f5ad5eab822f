// The server dies at any moment of play, without a word. What was settled stays settled, once.
#include <gtest/gtest.h>

#include <random>

#include "tests/paths.h"
#include "tests/server/small_world.h"

namespace {

constexpr int64_t kSpin = 30, kDeal = 500;  // coins

enum Protocol { kHttp = 0, kPoker = 60000, kMachine = 60006 };
struct Step {
  Protocol protocol;
  const char* request;
  int kind;
  const char* script;
  int answers;  // over HTTP there is one: the index of the free spin in it
  int64_t charge = 0;
  int pay = 0;  // what a poker answer's "pay" is: 1 won, -1 staked
};
// No two alike in a row: an answer that the dying server could not tick off comes again for the same request.
constexpr Step kSteps[] = {
    {kMachine, "spin", kSocketMachine, "win", 1, kSpin},
    {kMachine, "spin", kChoosingMachine, "freespin:3", 1, kSpin},
    {kMachine, "freegame", kChoosingMachine, "", 3},
    {kMachine, "spin", kSocketMachine, "freespin:2", 3, kSpin},
    {kHttp, "/slot/spin.php", kHttpMachine, "freespin:3", 0, kSpin},
    {kHttp, "/slot/next.php", kHttpMachine, "", 1},
    {kHttp, "/slot/next.php", kHttpMachine, "", 2},
    {kHttp, "/slot/next.php", kHttpMachine, "", 3},
    {kPoker, "deal", 1, "KS,KH,KD,7C,2D", 1, kDeal},
    {kPoker, "draw", 1, "", 5, 0, 1},
    {kPoker, "double", 1, "", 1, 0, -1},
    {kPoker, "hilo", 1, "QH", 1, 0, 1},
    {kPoker, "double", 1, "", 1, 0, -1},
    {kPoker, "hilo", 1, "", 1, 0, 1},  // won or lost
    {kPoker, "collect", 1, "", 1},
};

// Plays three machines in turn, on both channels, with free spins that wait for a choice and some that are asked for
// one by one, then a round of video poker with its gamble. Each step is one request. A step that got no answer is
// repeated after the next start.
class Gambler {
 public:
  explicit Gambler(Player& p) : player_(p) {
    std::ifstream in(sourceDir() + "/assets/data/level.json");
    levels_ = parsed(std::string{std::istreambuf_iterator<char>(in), {}});
  }

  // False: no answer. Else the balance has moved by just what was charged and shown.
  bool step() {
    const Step& s = kSteps[at_];
    if (!(s.protocol == kHttp ? overHttp(s) : overSocket(s))) return false;
    if (!settled_) coins_ += won_ - s.charge;
    EXPECT_EQ(coins_, shown_) << "step " << at_ << (settled_ ? ", repeated" : "");
    bets_ += s.charge > 0 && !settled_;
    settled_ = false;
    at_ = (at_ + 1) % std::size(kSteps);
    ++steps;
    return true;
  }

  // What the server knows after a new start: all that was answered, and the last request or not, but never half of it.
  void compare() {
    const jsonw::Document state = player_.state();
    int64_t sum = 0;
    for (const auto& [what, entry] : state["ledger"].GetObject()) sum += jsonw::GetInt64(entry, "coin");
    const int64_t coins = jsonw::GetInt64(state, "coin");
    const auto paid = [&state](const char* what) {
      return -jsonw::GetInt64(jsonw::getObject(state["ledger"], what), "coin");
    };
    spins_ = paid("bet") / kSpin;
    const int64_t deals = paid("poker bet") / kDeal, bets = spins_ + deals;
    const int64_t before = levels_[static_cast<unsigned>(jsonw::GetInt(state, "level"))][1].GetInt64();
    ASSERT_EQ(coins, sum);
    ASSERT_EQ(paid("bet") / 100 + paid("poker bet") / 1000, before + jsonw::GetInt64(state, "xp"))
        << "a point comes with every hundredth coin, in video poker with every thousandth";
    const bool played = coins != coins_;
    ASSERT_FALSE(played && settled_) << "step " << at_ << " was played twice";
    ASSERT_EQ(bets, bets_ + (played && kSteps[at_].charge > 0)) << "step " << at_;
    settled_ |= played;
    repeats += played;
    coins_ = coins;
    bets_ = bets;
  }

  // The game asks for them in the lobby, where no hand of poker goes on.
  void compareJackpots() {
    if (at_ != 0) return;
    const jsonw::Document info = player_.web("/api/mobile_info.php");
    double grown = 0;
    for (const auto& [kind, jackpot] : info["jackpot"].GetObject())
      grown += jsonw::GetInt64(jackpot, "last_jp") - 500000;
    ASSERT_NEAR(0.01 * static_cast<double>(spins_ * kSpin), grown, 3) << "whole coins of three machines";
  }

  int steps = 0, repeats = 0;

 private:
  void read(const jsonw::Document& answer, int64_t won) {
    won_ += won;
    shown_ = jsonw::GetInt64(answer, "coin");
  }

  bool overSocket(const Step& s) {
    won_ = 0;
    Json request = object({{"req", s.request}, {"kind", s.kind}, {"debug", s.script}});
    if (s.protocol == kMachine) request.add("bet", 10).add("line", 3);
    if (s.protocol == kPoker) request.add("bet", 100).add("level", 1).add("hand", 5).add("hold", 7).add("choice", 1);
    player_.link->sendJson(s.protocol, request);
    for (int i = 0; i < s.answers; ++i) {
      const jsonw::Document answer = player_.link->receiveJson();
      if (!answer.IsObject()) return false;
      EXPECT_EQ(1, jsonw::GetInt(answer, "retcode")) << "step " << at_;
      read(answer, paysOf(answer) + s.pay * jsonw::GetInt64(answer, "pay") + jsonw::GetInt64(answer, "award"));
    }
    return true;
  }

  bool overHttp(const Step& s) {
    won_ = 0;
    if (s.charge > 0) player_.control("next?user=" + player_.id + "&script=" + s.script);
    Json request = object({{"kind", s.kind}, {"chan", 0}, {"bet", 10}, {"line", 3}});
    if (s.charge == 0) request.add("next", s.answers - 1);
    const jsonw::Document answer = player_.slot(s.request, s.charge > 0 ? "spin" : "next", request);
    if (!answer.IsObject()) return false;
    EXPECT_EQ("ok", jsonw::GetString(answer, "is_valid")) << "step " << at_;
    EXPECT_EQ(s.answers, jsonw::GetInt(answer, "freeindx")) << "the series goes on where it was";
    read(answer, paysOf(answer) + jsonw::GetInt64(jsonw::getObject(answer, "level_info"), "reward"));
    return true;
  }

  Player& player_;
  jsonw::Document levels_;
  size_t at_ = 0;
  int64_t coins_ = 1000000, bets_ = 0;  // as last answered
  int64_t spins_ = 0;                   // of the bets, at the last start
  int64_t won_ = 0, shown_ = 0;         // by the answer to this step
  bool settled_ = false;                // a server had played this step before it died
};

void dieOften(int kills, unsigned seed) {
  signal(SIGPIPE, SIG_IGN);  // the HTTP library may be writing when the server dies
  SmallWorld world;
  std::mt19937 random(seed);
  Player p(world.config, 0, 0, "phone");
  Gambler gambler(p);
  for (int death = 0; death <= kills; ++death) {
    world.seed = random();
    const ServerProcess server(world);
    p.moveTo(server.webPort(), server.gamePort());
    if (death == 0) {
      ASSERT_TRUE(p.signIn());
      p.slot("/login/login.php", "login");
    }
    ASSERT_NO_FATAL_FAILURE(gambler.compare());
    ASSERT_NO_FATAL_FAILURE(gambler.compareJackpots());
    ASSERT_EQ(1, p.connect()) << "the token of the last login still holds";
    for (auto before = random() % 8; before > 0 && gambler.step(); --before) continue;
    if (random() % 3 == 0) p.control("fault?kind=late&ms=60000");  // booked, but the answer never leaves
    std::thread end([&, wait = std::chrono::microseconds(random() % 400)] {
      std::this_thread::sleep_for(wait);
      server.kill();
    });
    while (gambler.step() && !testing::Test::HasFailure()) continue;
    end.join();
    ASSERT_FALSE(testing::Test::HasFailure()) << "life " << death;
  }
  EXPECT_GT(gambler.steps, kills);
  EXPECT_GT(gambler.repeats, 0) << "no kill fell between a bet and its answer";
}

// Such a name comes first: after a look-up of a host, a fork would wait for ever for the thread that looks up.
TEST(KillDeathTest, NothingIsLostAndNothingPaidTwice) {
  std::vector<pid_t> worlds;
  for (unsigned seed = 1; seed <= 4; ++seed) {  // side by side: most of the time a process waits for its server
    worlds.push_back(fork());
    if (worlds.back() != 0) continue;
    dieOften(75, seed);
    std::fflush(stdout);
    _exit(HasFailure());
  }
  for (const pid_t world : worlds) {
    int result = -1;
    waitpid(world, &result, 0);
    EXPECT_EQ(0, result);
  }
}

}  // namespace
