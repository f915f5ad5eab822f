#include "server/odds/machine_file.h"

#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

#include "server/odds/general_scripts.h"
#include "server/odds/rules.h"

namespace odds {
namespace {

using jsonw::Value;

constexpr int kMostCells = 64;  // a pay tells its cells as bits
constexpr size_t kMostSymbols = 255;

[[noreturn]] void fail(const std::string& why) {
  throw std::invalid_argument(why);
}

jsonw::Document read(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  if (!in) fail("no file " + file);
  std::stringstream text;
  text << in.rdbuf();
  jsonw::Document doc;
  jsonw::parse(doc, text.str());
  if (!doc.IsObject()) fail(file + " holds no JSON object");
  return doc;
}

template <class Number>
std::vector<Number> numbers(const Value* list, const std::string& name) {
  std::vector<Number> all;
  if (!list) return all;
  if (!list->IsArray()) fail(name + " is no list");
  for (const Value& v : list->GetArray()) {
    if (!v.IsInt64()) fail(name + " holds something else than whole numbers");
    all.push_back(static_cast<Number>(v.GetInt64()));
  }
  return all;
}

template <class Number>
std::vector<Number> numbersIn(jsonw::From object, const std::string& name) {
  return numbers<Number>(jsonw::getValue(object, name), name);
}

std::vector<std::string> texts(jsonw::From object, const std::string& name) {
  std::vector<std::string> all;
  if (const Value* list = jsonw::getArray(object, name)) {
    for (const Value& v : list->GetArray()) all.push_back(v.IsString() ? v.GetString() : "");
  }
  return all;
}

// Fills machine and rules from the two files; throws std::invalid_argument with what is wrong.
class Reader {
 public:
  Reader(MachineFile& m, MachineFile::Rules& r) : m_(m), r_(r) { r_.symbols.emplace_back(); }

  void model(const Value& model) {
    m_.reels = jsonw::GetInt(model, "reelCount");
    m_.rows = jsonw::GetInt(model, "rowCount");
    if (m_.reels < 1 || m_.rows < 1 || m_.reels * m_.rows > kMostCells) fail("the reels make no grid");
    symbols(jsonw::getObject(model, "symbol"));
    const Value* reel = jsonw::getObject(model, "reel");
    r_.strips = strips(reel, "reelArray");
    r_.freeStrips = strips(reel, "freeArray");
    if (r_.strips.empty()) fail("reelArray is missing");

    const Value* progressive = jsonw::getObject(model, "progressive");
    m_.jackpotNames = texts(progressive, "betchange");
    r_.jackpotPlaces = numbersIn<int>(progressive, "spin");
    for (const int place : r_.jackpotPlaces) {
      if (place < 0 || place >= kMostCells) fail("a jackpot has no place in a result");
    }
    const Value* free = jsonw::getObject(model, "freespin");
    r_.announcesFreeSpins = jsonw::getObject(free, "notice");
    m_.asksForFreeGames = jsonw::GetBool(free, "request");
  }

  void server(jsonw::Document file) {
    lines(file);
    const std::vector<int> rows = numbersIn<int>(file, "rows");
    r_.firstRow = rows.size() == 2 ? rows[0] : 0;
    r_.lastRow = rows.size() == 2 ? rows[1] : m_.rows - 1;
    if (r_.firstRow < 0 || r_.firstRow > r_.lastRow || r_.lastRow >= m_.rows) fail("rows lie outside the grid");
    pays(jsonw::getObject(file, "pay"));

    const Value* scatter = jsonw::getObject(file, "scatter");
    r_.scatterPay = numbersIn<int64_t>(scatter, "pay");
    r_.scatterFree = numbersIn<int>(scatter, "free");
    r_.scatterLine = jsonw::GetInt(scatter, "line", -1);
    jackpots(file);
    random(file);
    if (const Value* scripts = jsonw::getObject(file, "scripts")) scriptSymbols(*scripts);
    r_.file = std::move(file);
  }

 private:
  uint8_t know(int64_t id) {
    if (const uint8_t known = r_.place(id)) return known;
    if (r_.symbols.size() >= kMostSymbols) fail("too many symbols");
    r_.symbols.push_back({id, {}});
    return static_cast<uint8_t>(r_.symbols.size() - 1);
  }

  void symbols(const Value* symbol) {
    const std::vector<int64_t> keys = numbersIn<int64_t>(symbol, "key");
    const Value* list = jsonw::getArray(symbol, "list");
    if (!list || list->Empty() || list->Size() > 31) fail("symbol.list must name 1 to 31 symbols");
    const bool ownIds = m_.kind == 1 || m_.kind == 89;
    if (ownIds && keys.size() < list->Size()) fail("symbol.key is shorter than symbol.list");
    for (unsigned i = 0; i < list->Size(); ++i) know(ownIds ? keys[i] : int64_t{1} << i);
    for (const int64_t id : numbersIn<int64_t>(symbol, "wild")) r_.symbols[know(id)].wild = true;
    for (const int64_t id : numbersIn<int64_t>(symbol, "scatter")) r_.symbols[know(id)].scatter = true;
    for (const int64_t id : numbersIn<int64_t>(symbol, "bonus")) r_.symbols[know(id)].bonus = true;
  }

  std::vector<MachineFile::Rules::Strip> strips(const Value* reel, const std::string& name) {
    std::vector<MachineFile::Rules::Strip> all;
    const Value* list = jsonw::getArray(reel, name);
    if (!list) return all;
    for (const Value& strip : list->GetArray()) {
      all.emplace_back();
      for (const int64_t id : numbers<int64_t>(&strip, name)) all.back().push_back(know(id));
      if (all.back().empty()) fail(name + " has an empty strip");
    }
    if (static_cast<int>(all.size()) != m_.reels) fail(name + " does not have one strip per reel");
    return all;
  }

  void lines(const Value& file) {
    const Value* list = jsonw::getArray(file, "lines");
    if (!list || list->Empty()) fail("lines are missing");
    for (const Value& line : list->GetArray()) {
      m_.lines.push_back(numbers<int>(&line, "lines"));
      if (m_.lines.back().empty()) fail("a line has no cells");
      for (const int cell : m_.lines.back()) {
        if (cell < 0 || cell >= m_.reels * m_.rows) fail("a line leaves the grid");
      }
    }
    m_.lineCounts = numbersIn<int>(file, "line");
    if (m_.lineCounts.empty()) m_.lineCounts = {static_cast<int>(m_.lines.size())};
    m_.bets = numbersIn<int64_t>(file, "linebet");
    if (m_.bets.empty()) fail("linebet is missing");
    const auto bad = [](int64_t n) { return n < 1; };
    if (std::any_of(m_.bets.begin(), m_.bets.end(), bad)) fail("linebet must be above 0");
    if (std::any_of(m_.lineCounts.begin(), m_.lineCounts.end(), bad)) fail("line must be above 0");
  }

  void pays(const Value* pay) {
    if (!pay) fail("pay is missing");
    for (const auto& row : pay->GetObject()) {
      const std::string id = row.name.GetString();
      const uint8_t place = r_.place(std::atoll(id.c_str()));
      if (place == 0) fail("pay names symbol " + id + ", which no reel has");
      r_.symbols[place].pay = numbers<int64_t>(&row.value, "pay");
    }
  }

  void jackpots(const Value& file) {
    if (const Value* list = jsonw::getArray(file, "jackpots")) {
      for (const Value& row : list->GetArray()) {
        m_.jackpots.push_back({jsonw::GetInt64(row, "start"), jsonw::GetDouble(row, "rate")});
      }
    }
    if (m_.jackpotNames.size() > m_.jackpots.size()) fail("the model shows more jackpots than there are");
    if (r_.jackpotPlaces.size() > m_.jackpots.size()) fail("a result has places for more jackpots than there are");
  }

  void random(const Value& file) {
    const Value* list = jsonw::getArray(file, "random");
    if (!list) return;
    for (const Value& row : list->GetArray()) {
      r_.random.push_back(
          {jsonw::GetString(row, "script"), jsonw::GetInt64(row, "oneIn"), jsonw::GetInt64(row, "oneInCoins")});
    }
  }

  // Themes show symbols that no strip has.
  void scriptSymbols(const Value& v) {
    if (v.IsArray()) {
      for (const Value& item : v.GetArray()) scriptSymbols(item);
    } else if (v.IsObject()) {
      for (const auto& member : v.GetObject()) {
        if (std::string_view(member.name.GetString()) != "symbols") {
          scriptSymbols(member.value);
        } else if (member.value.IsObject()) {
          for (const auto& cell : member.value.GetObject()) {
            if (cell.value.IsInt64()) know(cell.value.GetInt64());
          }
        } else {
          for (const int64_t id : numbers<int64_t>(&member.value, "symbols")) know(id);
        }
      }
    }
  }

  MachineFile& m_;
  MachineFile::Rules& r_;
};

}  // namespace

std::shared_ptr<const MachineFile> MachineFile::load(int kind, const std::string& modelFile,
                                                     const std::string& serverFile, std::string& why) try {
  auto machine = std::make_shared<MachineFile>();
  auto rules = std::make_shared<Rules>();
  machine->kind = kind;
  machine->rules_ = rules;
  Reader reader(*machine, *rules);
  reader.model(read(modelFile));
  reader.server(read(serverFile));
  return machine;
} catch (const std::invalid_argument& e) {
  why = e.what();
  return nullptr;
}

bool MachineFile::takes(int64_t bet, int line) const {
  return std::count(bets.begin(), bets.end(), bet) > 0 && std::count(lineCounts.begin(), lineCounts.end(), line) > 0;
}

std::vector<std::string> MachineFile::scriptNames() const {
  std::vector<std::string> names = generalScripts(*this);
  if (const Value* own = jsonw::getObject(rules().file, "scripts")) {
    for (const auto& script : own->GetObject()) {
      if (std::count(names.begin(), names.end(), script.name.GetString()) == 0)
        names.push_back(script.name.GetString());
    }
  }
  return names;
}

}  // namespace odds
