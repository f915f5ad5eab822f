#include "server/data/game_data.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace server {
namespace {

jsonw::Document read(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  jsonw::Document doc;
  jsonw::parse(doc, std::string{std::istreambuf_iterator<char>(in), {}});
  if (doc.IsNull()) throw std::runtime_error(file + " is missing or broken");
  return doc;
}

const jsonw::Value& need(const jsonw::Value* found, const std::string& what) {
  if (!found || (found->IsArray() && found->Empty())) throw std::runtime_error(what + " is missing");
  return *found;
}

// One file a topic; their members stand side by side.
jsonw::Document readRules(const std::string& folder) {
  jsonw::Document all(rapidjson::kObjectType);
  auto& memory = all.GetAllocator();
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    const jsonw::Document topic = read(file.path());
    for (const auto& rule :
         need(topic.IsObject() ? &topic : nullptr, file.path().string() + ": the object").GetObject()) {
      if (all.HasMember(rule.name))
        throw std::runtime_error(file.path().string() + " repeats " + rule.name.GetString());
      all.AddMember(jsonw::Value(rule.name, memory), jsonw::Value(rule.value, memory), memory);
    }
  }
  return all;
}

// The game's wheel can only stop on what stands on it.
void checkWheel(const jsonw::Value& rules, const jsonw::Value& wheel) {
  for (const auto& pay : need(jsonw::getArray(rules, "pays"), "what the daily wheel pays").GetArray()) {
    const auto segments = wheel.GetArray();
    if (std::find(segments.begin(), segments.end(), pay[0]) == segments.end())
      throw std::runtime_error("the daily wheel has no segment of " + std::to_string(pay[0].GetInt64()));
  }
}

}  // namespace

GameData::GameData(const std::string& assets, const std::string& archives, const std::string& home, int64_t firstCoins,
                   const Log& log)
    : vip_(read(assets + "/data/vip.json")),
      items_(read(assets + "/itemInfo.json")),
      prizes_(read(assets + "/data/prizes.json")),
      rules_(readRules(home + "/server/rules")) {
  for (const char* list : {"vaults", "ads", "bonus", "wheel", "timeBonus", "shop"}) {
    need(jsonw::getValue(rules_, list), home + "/server/rules: " + list);
  }
  checkWheel(*jsonw::getValue(rules_, "wheel"), need(jsonw::getArray(prizes_, "wheel"), "the daily wheel"));
  need(vip_.IsArray() ? &vip_ : nullptr, "the list of VIP classes");
  const jsonw::Document levels = read(assets + "/data/level.json");
  need(levels.IsArray() ? &levels : nullptr, "the list of levels");
  for (const auto& row : levels.GetArray()) {
    const bool whole = row.IsArray() && row.Size() == 4 && row[2].IsInt64() && row[3].IsInt64();
    levels_.push_back(whole ? Level{std::max<int64_t>(row[2].GetInt64(), 1), row[3].GetInt64()} : Level{1, 0});
  }
  readMachines(assets, archives, home, firstCoins, log);
}

void GameData::readMachines(const std::string& assets, const std::string& archives, const std::string& home,
                            int64_t firstCoins, const Log& log) {
  const jsonw::Document lobby = read(assets + "/data/lobby.json");
  for (const auto& entry : need(jsonw::getArray(lobby, "slots"), "the list of machines").GetArray()) {
    Machine m{jsonw::GetInt(entry, "kind"),  jsonw::GetString(entry, "name"),   jsonw::GetString(entry, "path"),
              jsonw::GetBool(entry, "http"), jsonw::GetBool(entry, "tutorial"), {}};
    const std::string rules = home + "/machines/" + m.path + "/odds.json";
    if (std::filesystem::exists(rules)) {
      std::string why;
      const std::string model = "/" + m.path + "/model.json";
      const bool shipped = std::filesystem::exists(assets + model);  // else players download it
      m.file = odds::MachineFile::load(m.kind, (shipped ? assets : archives) + model, rules, why);
      if (!m.file) throw std::runtime_error(why);
    }
    // A player enters with a bet of at most a seventieth of the coins.
    if (m.file &&
        *std::min_element(m.file->bets.begin(), m.file->bets.end()) * m.file->lineCounts.front() > firstCoins / 70) {
      log("machine " + std::to_string(m.kind) + " is too dear for a new player");
    }
    machines_.push_back(std::move(m));
  }
}

const Machine* GameData::machine(int64_t kind) const {
  const auto found = std::find_if(machines_.begin(), machines_.end(), [&](const Machine& m) { return m.kind == kind; });
  return found == machines_.end() ? nullptr : &*found;
}

const Level& GameData::level(int number) const {
  return levels_[static_cast<size_t>(std::clamp(number, 0, lastLevel()))];
}

const jsonw::Value& GameData::vipClass(int number) const {
  for (const auto& entry : vip_.GetArray()) {
    if (jsonw::GetInt(entry, "vip_class") == number) return entry;
  }
  return vip_[0];
}

}  // namespace server
