#pragma once

// What the server knows before anyone plays: machines, levels and VIP classes from the game's own data files, our own
// numbers from server/rules/.
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/json.h"
#include "server/odds/machine_file.h"

namespace server {

using Log = std::function<void(const std::string&)>;

struct Machine {
  int kind = 0;
  std::string name, path;
  bool http = false, tutorial = false;
  std::shared_ptr<const odds::MachineFile> file;  // null: shown in the lobby as coming soon
};

struct Level {
  int64_t need = 0, award = 0;  // experience to finish it; coins for having done so
};

class GameData {
 public:
  // Throws std::runtime_error when a file without which nobody can play is missing or broken.
  GameData(const std::string& assets, const std::string& archives, const std::string& home, int64_t firstCoins,
           const Log& log);

  const std::vector<Machine>& machines() const { return machines_; }
  const Machine* machine(int64_t kind) const;  // null: not in the catalogue
  const Level& level(int number) const;
  int lastLevel() const { return static_cast<int>(levels_.size()) - 1; }

  const jsonw::Value& vipClasses() const { return vip_; }
  const jsonw::Value& vipClass(int number) const;
  const jsonw::Value& items() const { return items_; }
  const jsonw::Value& prizes() const { return prizes_; }                  // of wheel and scratch cards
  const void* rule(size_t number) const { return rules_[number].get(); }  // see rule.h

 private:
  void readMachines(const std::string& assets, const std::string& archives, const std::string& home, int64_t firstCoins,
                    const Log& log);

  std::vector<Machine> machines_;
  std::vector<Level> levels_;
  jsonw::Document vip_, items_, prizes_;
  std::vector<std::shared_ptr<const void>> rules_;
};

}  // namespace server
