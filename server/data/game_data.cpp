#include "server/data/game_data.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "server/json_file.h"
#include "server/rule.h"

namespace server {
namespace {

const jsonw::Value& need(const jsonw::Value* found, const std::string& what) {
  if (!found || (found->IsArray() && found->Empty())) throw std::runtime_error(what + " is missing");
  return *found;
}

}  // namespace

GameData::GameData(const std::string& assets, const std::string& archives, const std::string& home, int64_t firstCoins,
                   const Log& log)
    : vip_(readJson(assets + "/data/vip.json")),
      items_(readJson(assets + "/itemInfo.json")),
      prizes_(readJson(assets + "/data/prizes.json")) {
  need(vip_.IsArray() ? &vip_ : nullptr, "the list of VIP classes");
  const jsonw::Document levels = readJson(assets + "/data/level.json");
  need(levels.IsArray() ? &levels : nullptr, "the list of levels");
  for (const auto& row : levels.GetArray()) {
    const bool whole = row.IsArray() && row.Size() == 4 && row[2].IsInt64() && row[3].IsInt64();
    levels_.push_back(whole ? Level{std::max<int64_t>(row[2].GetInt64(), 1), row[3].GetInt64()} : Level{1, 0});
  }
  readMachines(assets, archives, home, firstCoins, log);
  rules_ = readRules(home + "/server/rules", *this);
}

void GameData::readMachines(const std::string& assets, const std::string& archives, const std::string& home,
                            int64_t firstCoins, const Log& log) {
  const jsonw::Document lobby = readJson(assets + "/data/lobby.json");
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
