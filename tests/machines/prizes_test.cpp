// What a theme finds by its value, on wheels, strips and coins, has its place there for every prize of odds.json.
#include <rapidjson/pointer.h>

#include <cmath>
#include <set>

#include "engine/core/log.h"
#include "server/odds/evaluator.h"
#include "server/odds/simulator.h"
#include "tests/machines/machine_test.h"

namespace {

using List = std::vector<int>;

std::string told(int numWheel, const List& freeWheel) {
  std::string all;
  for (const int n : freeWheel) all += (all.empty() ? "" : ",") + std::to_string(n);
  return "\"numwheel\":" + std::to_string(numWheel) + ",\"freewheel\":[" + all + "]";
}

List behindZeros(size_t zeros, const List& rest) {
  List all(zeros);
  all.insert(all.end(), rest.begin(), rest.end());
  return all;
}

// A wheel onto which the figures are painted: its node, and the recipe of its picture.
struct Painted {
  const char *node, *file, *recipe;
};

struct PrizeList {
  const char *folder, *mechanic, *place, *member;  // the figures: `member` of each item, or the items themselves
  std::function<TestAnswer(int prize)> won;
  std::optional<Painted> wheel{};
};

TestAnswer windmill(int reels, int prize) {
  return {.cells = {{1, 1024}, {6, 1024}, {11, 1024}},
          .pays = {{PayData::SecondBonus, 800, {1, 6, 11}, engine::strf(R"("bucks":%d,"multiply":%d)", reels, prize)}}};
}

TestAnswer fountains(int reel, int prize) {
  List values = {10, 30, 50, 100, 200};
  values[reel] = prize;
  return {.cells = {{5, 1024}, {6, 1024}, {7, 1024}, {8, 1024}, {9, 1024}}, .more = told(5, values)};
}

TestAnswer kegs(const std::vector<int>& keys, int spins) {
  return {.scatters = keys,
          .pays = {{PayData::Scatters, 0, {5}}},
          .freeSpins = spins,
          .more = told(5, {4000, 3000, 2000, 1000, 5, spins})};
}

TestAnswer slate(int kind, int prize) {
  return {.cells = {{0, 16384}, {2, 16384}, {14, 16384}},
          .pays = {{PayData::Scatters, 0, {0, 2, 14}}},
          .freeSpins = 4,
          .more = told(1, behindZeros(15, {kind, prize}))};
}

// The server adds the prize to the spins that the scatters win.
void expectSpins(const std::string& folder, const std::string& mechanic, int all) {
  for (const odds::MachineFolder& machine : odds::machineFolders(sourceDir())) {
    if (machine.name != folder) continue;
    std::string why;
    const auto file = machine.load(why);
    const std::string wish = mechanic + ":" + std::to_string(all);
    odds::Table table;
    odds::Random random(1);
    const odds::Outcome won = odds::spin(*file, {file->bets.front(), file->lineCounts.front(), wish}, table, random);
    if (won.unmet.empty()) {
      EXPECT_EQ(won.results.front().freeSpins, all) << "free spins of " << wish;
    }
  }
}

TestAnswer gulls(int spins, int times) {
  return {.scatters = {0, 2, 4},
          .pays = {{PayData::Scatters, 60, {5, 7, 9}}},
          .freeSpins = spins,
          .more = told(1, {1, 1, 1, 1, times})};
}

TestAnswer hearts(int prize) {
  constexpr int kPicked = 1000000;
  TestAnswer a{.pays = {{PayData::Bonus, 100, {1}}}};
  for (const int reel : {1, 2, 3})
    for (int row = 0; row < 4; ++row) a.cells[row * 5 + reel] = 4096;
  List prizes(20, 20);
  prizes[0] = kPicked + prize, prizes[1] = kPicked;
  a.more = told(1, prizes);
  return a;
}

const std::vector<PrizeList>& prizeLists() {
  static const std::vector<PrizeList> kLists = {
      {"bumperCrop", "wheel", "/wheels/0/prizes", "lineBets", [](int v) { return windmill(0b0010, v); },
       Painted{"wheel/wheel_1", "windmill.art", "wheel/wheel1"}},
      {"bumperCrop", "wheel", "/wheels/1/prizes", "lineBets", [](int v) { return windmill(0b0110, v); },
       Painted{"wheel/wheel_2", "windmill.art", "wheel/wheel2"}},
      {"bumperCrop", "wheel", "/wheels/2/prizes", "lineBets", [](int v) { return windmill(0b1110, v); },
       Painted{"wheel/wheel_3", "windmill.art", "wheel/wheel3"}},
      {"tripleComet", "wheel", "/prizes", "lineBets",
       [](int v) {
         return TestAnswer{.cells = {{8, 256}}, .pays = {{PayData::Bonus, 90, {8}}}, .more = told(3, {1, 1, v})};
       },
       Painted{"wheelDisplayLayer/clipper/wheel", "bonus.art", "wheel_face"}},
      {"lanternPatch", "boxes", "/prizes", "lineBets",
       [](int v) {
         return TestAnswer{.cells = {{6, 8192}, {7, 8192}, {8, 8192}},
                           .pays = {{PayData::Bonus, 600, {6, 7, 8}}},
                           .more = told(1, {4, v, 600})};
       },
       Painted{"bonusWheelGameLayer/bonusWheelLayer/bonusWheel", "bonus.art", "bonusWheel/wheel"}},
      {"lemonSquare", "bonus", "/bonusReels/0/values", "", [](int v) { return fountains(0, v); }},
      {"lemonSquare", "bonus", "/bonusReels/1/values", "", [](int v) { return fountains(1, v); }},
      {"lemonSquare", "bonus", "/bonusReels/2/values", "", [](int v) { return fountains(2, v); }},
      {"lemonSquare", "bonus", "/bonusReels/3/values", "", [](int v) { return fountains(3, v); }},
      {"lemonSquare", "bonus", "/bonusReels/4/values", "", [](int v) { return fountains(4, v); }},
      {"lostCompass", "compass", "/bets", "",
       [](int v) {
         return TestAnswer{.more = told(44, behindZeros(42, {100001, 30 * v}))};
       }},
      {"lostCompass", "compass", "/spins", "",
       [](int v) {
         return TestAnswer{.freeSpins = v, .more = told(44, behindZeros(42, {100002, v}))};
       }},
      {"harborGulls", "spins", "/prizes", "value",
       [](int v) {
         expectSpins("harborGulls", "spins", v);
         return gulls(v, 2);
       }},
      {"harborGulls", "multiplier", "/prizes", "seriesTimes", [](int v) { return gulls(8, v); }},
      {"festivalAvenue", "wheel", "/cabins", "",
       [](int v) {
         return TestAnswer{.scatters = {0, 1, 2, 3, 4}, .freeSpins = 6, .more = told(1, {v})};
       }},
      {"pandaGrove", "wheel", "/prizes", "lineBets",
       [](int v) {
         return TestAnswer{
             .pays = {{PayData::Scatters, 0, {0}, R"("freegame":5)"}}, .freeSpins = 5, .more = told(1, {v})};
       }},
      {"amberCellar", "wheel", "/rows/0/spins", "",
       [](int v) {
         return kegs({0, 1, 2}, v);
       }},
      {"amberCellar", "wheel", "/rows/1/spins", "",
       [](int v) {
         return kegs({0, 1, 2, 3}, v);
       }},
      {"amberCellar", "wheel", "/rows/2/spins", "",
       [](int v) {
         return kegs({0, 1, 2, 3, 4}, v);
       }},
      {"donutDiner", "coins", "/prizes", "lineBets",
       [](int v) {
         List values(15);
         values[0] = v, values[1] = values[2] = 10;
         return TestAnswer{.cells = {{0, 4096}, {1, 4096}, {2, 4096}}, .more = told(1, values)};
       }},
      {"heartLetters", "hearts", "/lineBets", "", hearts},
      {"stormThrone", "board", "/prizes", "spins", [](int v) { return slate(61440, v); }},
      {"stormThrone", "board", "/prizes", "times", [](int v) { return slate(61441, v); }},
      {"stormThrone", "board", "/prizes", "bets", [](int v) { return slate(61442, v); }}};
  return kLists;
}

class PrizesByValue : public ThemeTest, public testing::WithParamInterface<std::string> {
 protected:
  PrizesByValue() {
    engine::watchErrors([this](const std::string& line) {
      if (line.find("sound") == line.npos) complaints_.insert(line);  // there are none without a room
    });
    engine::watchLog(
        [](void* all, const std::string& line) {
          if (line.find("has no place for") != line.npos) static_cast<std::set<std::string>*>(all)->insert(line);
        },
        &complaints_);
  }
  ~PrizesByValue() override {
    engine::watchErrors(nullptr);
    engine::watchLog(nullptr, nullptr);
  }

  std::string source(const std::string& file) {
    std::stringstream all;
    all << std::ifstream(sourceDir() + "/machines/" + GetParam() + "/" + file).rdbuf();
    return all.str();
  }

  std::set<int> figures(const PrizeList& list) {
    std::set<int> all;
    const jsonw::Document& odds = parse(source("odds.json"));
    for (const jsonw::Value& mechanic : odds["mechanics"].GetArray()) {
      if (jsonw::GetString(mechanic, "name") != list.mechanic) continue;
      for (const jsonw::Value& item : rapidjson::Pointer(list.place).Get(mechanic)->GetArray())
        all.insert(*list.member ? jsonw::GetInt(item, list.member) : item.GetInt());
    }
    all.erase(all.begin(), all.upper_bound(0));  // jackpots and the like
    return all;
  }

  // "": the theme has shown it. Else what was wrong.
  std::string faultOf(const PrizeList& list, int prize) {
    if (!enter(GetParam())) return "cannot be entered";
    complaints_.clear();
    answer(list.won(prize));
    const engine::Node* wheel = list.wheel ? part(list.wheel->node) : nullptr;
    std::optional<float> stopped;
    float last = 0;
    const auto over = [&, frame = 0, still = 0, turned = false]() mutable {
      if (++frame % 30 == 0) pressStop();
      const float now = wheel ? wheel->rotation() : 0;
      turned |= now != last;
      still = now == last ? still + 1 : 0;
      last = now;
      if (turned && still == 20 && !stopped) stopped = now;
      return !model().hasMoreSpinData();
    };
    if (!h.until(over, 170 * 60)) return "never ends";
    if (!list.wheel) return complaints_.empty() ? "" : *complaints_.begin();
    const std::string shown = paintedAt(*list.wheel, stopped.value_or(0));
    return shown == std::to_string(prize) ? "" : "the wheel stops on " + shown;
  }

  // The first figure stands at the top, under the pointer, the others follow clockwise.
  std::string paintedAt(const Painted& wheel, float rotation) {
    const std::string records = source(std::string("assets/") + wheel.file);
    const size_t recipe = records.find("\"" + std::string(wheel.recipe) + "\":"),
                 from = records.find('[', records.find("\"prizes\":", recipe));
    const jsonw::Document& figures = parse(records.substr(from, records.find(']', from) + 1 - from));
    const int count = static_cast<int>(figures.Size());
    const auto passed = std::lround(-rotation * static_cast<float>(count) / 360);
    return figures[((passed % count) + count) % count].GetString();
  }

 private:
  std::set<std::string> complaints_;
};

TEST_P(PrizesByValue, AreFoundByTheTheme) {
  constexpr int kNoPrize = 7;
  for (const PrizeList& list : prizeLists()) {
    if (list.folder != GetParam()) continue;
    const std::string name = std::string(list.mechanic) + list.place + "/" + list.member;
    const std::set<int> prizes = figures(list);
    EXPECT_FALSE(prizes.empty()) << name;
    for (const int prize : prizes) EXPECT_EQ(faultOf(list, prize), "") << "odds.json: " << name << " " << prize;
    EXPECT_NE(faultOf(list, kNoPrize), "") << name;
  }
}

std::set<std::string> machinesWithPrizes() {
  std::set<std::string> folders;
  for (const PrizeList& list : prizeLists()) folders.insert(list.folder);
  return folders;
}

INSTANTIATE_TEST_SUITE_P(Machines, PrizesByValue, ::testing::ValuesIn(machinesWithPrizes()),
                         [](const auto& info) { return info.param; });

}  // namespace
