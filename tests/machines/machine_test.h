#pragma once

// A machine as it is shipped, on an empty stage: real model, scene and theme. A room writes down what it is asked,
// answers are given by hand and frames go by hand (`h.frames(n)`, `h.tap(node)`). The bet is 10 coins on each of 3
// lines.
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "base/strings.h"
#include "engine/core/log.h"
#include "engine/headless_fixture.h"
#include "slot/core/machine/slot_machine_factory.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/reels/reel_view.h"
#include "slot/themes/kinds.h"
#include "tests/paths.h"
#include "tests/slot/core/small_machine.h"

struct TestPay {
  int line = 0;
  uint64_t coins = 0;
  std::vector<int> cells{};
  std::string more{};  // other members: R"("bucks":2)"
};

struct TestAnswer {
  std::vector<int> symbols{};   // row by row; empty: plain ones
  std::map<int, int> cells{};   // cell -> id, over those
  std::vector<int> scatters{};  // reels with one in their middle row
  std::vector<TestPay> pays{};
  int freeSpins = 0, freeIndex = 0;  // the series has so many; this is the nth of them, 0 for the spin that wins it
  std::string more{};                // other members, which hold over all the rest: R"("freewheel":[1,2],"jackpot":1)"
};

class ThemeTest : public engine::HeadlessTest {
 protected:
  static constexpr uint64_t kCoins = 100000, kLineBet = 10, kBet = 30;

  ThemeTest() {
    engine::files().addSearchPath(assetsDir() + "/../archives");  // machines that players download
    addThemes();
  }
  ~ThemeTest() override {
    SlotModel::getInstance()->clear();
    SlotMachineFactory::destroyInstance();
  }

  // Null: the model or the machine was refused. `more`: members of the server's answer to entering.
  SlotMachine* enter(const std::string& folder, const std::string& more = "") {
    scene()->removeAllChildren();
    room = {};
    room.stage = scene();
    machine = nullptr;
    states.clear();
    std::stringstream record;
    record << std::ifstream(sourceDir() + "/machines/" + folder + "/machine.json").rdbuf();
    const int kind = jsonw::GetInt(parse(record.str()), "kind");
    const bool http = jsonw::GetString(parsed_, "channel") == "http";
    model().setKind(kind);
    model().setHttp(http);
    if (!model().loadSlotModel(folder.c_str()) || !setLines(more)) return nullptr;
    GameUser::getInstance()->setCoin(balance = kCoins);
    GameUser::getInstance()->setLevel(1);
    machine = SlotMachineFactory::getInstance()->createSlotMachine(kind, folder + "/MainLayer.csb", &room, http);
    if (!machine) return nullptr;
    scene()->add(machine);
    machine->on(StepEngine::kStateEvent,
                [this](engine::Event& e) { states.push_back(e.data<SlotSpinData>()->getState()); });
    return machine;
  }

  // Queues a result, which the next frame begins to show. `balance` pays the bet, unless it is a free spin, and takes
  // the pays.
  SlotSpinData* answer(const TestAnswer& a = {}) {
    if (a.freeIndex == 0) balance -= kBet;
    std::string pays;
    for (const TestPay& pay : a.pays) {
      balance += pay.coins;
      pays += (pays.empty() ? "" : ",") + json(pay);
    }
    const std::string text = "{" + before(a.more) + number("freespin", a.freeSpins) + number("freeindx", a.freeIndex) +
                             R"("respin":0,"coin":")" + std::to_string(balance) + R"(","pays":[)" + pays + "],";
    states.clear();
    if (model().isHttp())
      return model().setHttpJsonSpinData(&parse(text + number("kind", model().getKind()) +
                                                number("freegame", a.freeSpins > 0) + R"("bet":10,"line":3,"syms":)" +
                                                json(symbols(a)) + "}"));
    return model().setJsonSpinData(
        &parse(text + R"("rep":"spin","retcode":1,"progressive":0,"userlevel":1,"userxp":0,"symbols":)" +
               json(symbols(a)) + "}"));
  }

  // Frames until the spin on show is in that state, or has passed it since the last answer. False: not within 170 s.
  bool reach(int state) {
    return h.until([&] { return std::ranges::count(states, state) > 0; }, kTimeout);
  }
  bool finish() { return reach(Step::Finished); }
  // Until nothing is left to show, closing display included; stop is pressed twice a second, or once in `every` frames.
  bool hurry(int every = 30) {
    int frame = 0;
    return h.until(
        [&] {
          if (++frame % every == 0) pressStop();
          return !model().hasMoreSpinData();
        },
        kTimeout);
  }
  void seconds(float s) { h.frames(static_cast<int>(s * 60 + 0.5f)); }
  void pressStop() { machine->pressStop(); }

  static SlotModel& model() { return *SlotModel::getInstance(); }
  static uint64_t coins() { return GameUser::getInstance()->getCoin(); }  // as the top bar will show them
  engine::Node* part(std::string_view path) const { return machine->part(path); }
  bool visible(std::string_view path) const { return part(path) && part(path)->visible(); }
  std::string text(std::string_view path) const {
    const auto* label = dynamic_cast<engine::Label*>(part(path));
    return label ? std::string(label->text()) : "(no such text)";
  }
  int shown(int cell) const {  // whose picture a classic reel has there; -1: nobody's
    const engine::Node* symbol = machine->symbolNode(cell);
    const SymbolData* data = symbol ? symbol->userObject<SymbolData>() : nullptr;
    return data ? data->shown : -1;
  }
  jsonw::Document& parse(const std::string& text) {
    jsonw::parse(parsed_, text);
    return parsed_;
  }

  TestRoom room;
  SlotMachine* machine = nullptr;  // the one entered last
  std::vector<int> states;         // walked through since the last answer
  uint64_t balance = kCoins;       // what the server would hold

 private:
  static constexpr int kTimeout = 170 * 60;  // frames

  static std::string before(const std::string& members) { return members.empty() ? "" : members + ","; }
  static std::string number(const char* name, long long n) { return engine::strf("\"%s\":%lld,", name, n); }
  static std::string json(const std::vector<int>& list) {
    std::string text;
    for (const int n : list) text += (text.empty() ? "" : ",") + std::to_string(n);
    return "[" + text + "]";
  }
  static std::string json(const TestPay& pay) {
    long long mask = 0;
    for (const int cell : pay.cells) mask |= 1LL << cell;
    const auto coins = static_cast<long long>(pay.coins);
    return "{" + before(pay.more) + number("pos", mask) + number("pay", coins) + number("oripay", coins) +
           "\"line\":" + std::to_string(pay.line) + "}";
  }

  static std::vector<int> symbols(const TestAnswer& a) {
    const int reels = model().getReelCount();
    std::vector<int> plain, ids = a.symbols;
    for (const auto& [id, name] : model().getSymbols())
      if (plain.size() < 4 && id > 0 && !name.empty() && !model().isScatterSymbol(id) && !model().isWildSymbol(id) &&
          !model().isBonusSymbol(id))
        plain.push_back(id);
    for (int cell = 0; a.symbols.empty() && cell < reels * model().getRowCount(); ++cell)
      ids.push_back(plain.empty() ? 1 : plain[(cell % reels + cell / reels) % plain.size()]);
    for (const int reel : a.scatters)
      ids.at(model().getRowCount(reel) / 2 * reels + reel) = model().getScatterSymbols().at(0);
    for (const auto& [cell, id] : a.cells) ids.at(cell) = id;
    return ids;
  }

  // Straight lines: through the middle row, the one above it and the one below.
  bool setLines(const std::string& more) {
    std::string lines;
    for (const int step : {0, -1, 1}) {
      std::vector<int> cells;
      for (int reel = 0, reels = model().getReelCount(); reel < reels; ++reel) {
        const int rows = model().getRowCount(reel);
        cells.push_back(std::clamp(rows / 2 + step, 0, rows - 1) * reels + reel);
      }
      lines += (lines.empty() ? "" : ",") + json(cells);
    }
    const std::string text = "{" + before(more) + number("kind", model().getKind());
    if (model().isHttp())
      return model().setHttpSlotEnterJson(parse(text + R"("payline":3,"betchans":[[10]],"paylines":[)" + lines + "]}"));
    return model().setJsonPayLine(
        &parse(text + R"("rep":"paylines","retcode":1,"lines":3,"linebet":[10],"linedata":[)" + lines + "]}"));
  }

  jsonw::Document parsed_;
};
