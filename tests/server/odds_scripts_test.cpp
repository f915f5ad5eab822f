// The machines that ship with the game: fair to play, and every result can be asked for by its name.
#include <cmath>
#include <numeric>

#include "base/json.h"
#include "tests/server/odds_machine.h"

namespace {

using odds::Outcome;

std::vector<MachinePtr> shipped() {
  std::ifstream in(SOURCE_DIR "/assets/data/lobby.json");
  jsonw::Document lobby;
  jsonw::parse(lobby, std::string{std::istreambuf_iterator<char>(in), {}});
  std::vector<MachinePtr> all;
  for (const auto& entry : lobby["slots"].GetArray()) {
    const int kind = jsonw::GetInt(entry, "kind");
    const std::string rules = SOURCE_DIR "/server/machines/" + std::to_string(kind) + ".json";
    if (!std::filesystem::exists(rules)) continue;
    const std::string model = SOURCE_DIR "/assets/" + jsonw::GetString(entry, "path") + "/model.json";
    std::string why;
    all.push_back(odds::MachineFile::load(kind, model, rules, why));
    EXPECT_TRUE(all.back()) << kind << ": " << why;
  }
  EXPECT_GE(all.size(), 4u);
  return all;
}

int64_t winOf(const Outcome& all) {
  return std::accumulate(all.results.begin(), all.results.end(), int64_t{0},
                         [](int64_t sum, const odds::Result& r) { return sum + r.win; });
}

class Scripts : public testing::Test {
 protected:
  Outcome play(const odds::MachineFile& m, int64_t bet, const std::string& script) {
    Outcome all = odds::spin(m, {bet, m.lineCounts.front(), script}, table_, random_);
    EXPECT_FALSE(all.results.empty());
    for (const odds::Result& r : all.results) EXPECT_EQ("", odds::faultOf(m, r));
    return all;
  }
  odds::Table table_;
  odds::Random random_{5};
};

TEST_F(Scripts, GiveWhatTheirNamesSay) {
  struct Band {
    const char* name;
    int64_t from, below;  // charges
  };
  constexpr Band kBands[] = {{"win", 0, 6}, {"lucky", 6, 10}, {"bigwin", 10, 30}, {"megawin", 30, 50}};
  for (const MachinePtr& m : shipped()) {
    for (const int64_t bet : {m->bets.front(), m->bets.back()}) {
      SCOPED_TRACE("machine " + std::to_string(m->kind) + ", bet " + std::to_string(bet));
      table_ = {};
      const int64_t charge = bet * m->lineCounts.front();
      EXPECT_EQ(0, winOf(play(*m, bet, "lose")));
      for (const Band& band : kBands) {
        const int64_t win = winOf(play(*m, bet, band.name));
        EXPECT_GT(win, 0) << band.name;
        EXPECT_GE(win, band.from * charge) << band.name;
        EXPECT_LT(win, band.below * charge) << band.name;
      }
      EXPECT_GE(winOf(play(*m, bet, "hugewin")), 50 * charge);

      const Outcome line = play(*m, bet, "win:2");
      ASSERT_EQ(1u, line.results[0].pays.size());
      EXPECT_EQ(2, line.results[0].pays[0].line);

      const Outcome series = play(*m, bet, "freespin:3");
      ASSERT_EQ(4u, series.results.size());
      EXPECT_EQ(3, series.results[3].freeIndex);
      EXPECT_EQ(0, winOf(play(*m, bet, "nowin:4")));
      const Outcome longer = play(*m, bet, "extra:5");
      EXPECT_EQ(longer.results[1].freeSpins + 5, longer.results[2].freeSpins);

      const int64_t value = std::llround(std::floor(table_.jackpots[0] + m->jackpots[0].rate * charge));
      const Outcome jackpot = play(*m, bet, "jackpot");
      EXPECT_EQ(value, winOf(jackpot));
      EXPECT_EQ(-2, jackpot.results[0].pays.back().line);
      EXPECT_EQ(m->jackpots[0].start, jackpot.results[0].jackpots[0]) << "starts again";
      for (const std::string& name : m->scriptNames()) play(*m, bet, name);
    }
  }
}

TEST_F(Scripts, MachinesGiveBackMostOfTheCoins) {
  constexpr int kSpins = 200000;
  for (const MachinePtr& m : shipped()) {
    SCOPED_TRACE("machine " + std::to_string(m->kind));
    table_ = {};
    const int64_t bet = 1000, charge = bet * m->lineCounts.front();
    double paid = 0, hits = 0;
    for (int i = 0; i < kSpins; ++i) {
      const Outcome all = odds::spin(*m, {bet, m->lineCounts.front(), ""}, table_, random_);
      paid += static_cast<double>(winOf(all)), hits += all.results[0].win > 0;
    }
    EXPECT_NEAR(0.94, paid / kSpins / static_cast<double>(charge), 0.07);  // so few spins say no more
    EXPECT_NEAR(0.31, hits / kSpins, 0.06);
  }
}

}  // namespace
