#include "server/rule.h"

#include <filesystem>
#include <stdexcept>

#include "server/json_file.h"

namespace server {
namespace {

struct ListedRule {
  std::string file;
  RuleReader read;
};
std::vector<ListedRule>& allRules() {
  static std::vector<ListedRule> rules;
  return rules;
}

}  // namespace

size_t listRule(const char* file, RuleReader read) {
  allRules().push_back({file, std::move(read)});
  return allRules().size() - 1;
}

std::vector<std::shared_ptr<const void>> readRules(const std::string& folder, const GameData& data) {
  std::map<std::string, jsonw::Document> files;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    const jsonw::Document& topic = files[file.path().stem()] = readJson(file.path());
    if (!topic.IsObject()) throw std::runtime_error(file.path().string() + " holds no JSON object");
  }
  odds::MachineFile none;  // rules are no machine's
  Figures::Reading reading{none};
  std::string path;
  const auto open = [&](const std::string& name) {
    path = folder + "/" + name + ".json";
    if (!files.contains(name)) throw std::runtime_error(path + " is missing");
    return Figures(&files.at(name), "", reading);
  };
  std::vector<std::shared_ptr<const void>> rules;
  try {
    for (const ListedRule& rule : allRules()) rules.push_back(rule.read(open(rule.file), data));
    for (const auto& [name, topic] : files) open(name).refuseUnasked();
  } catch (const std::invalid_argument& e) {
    throw std::runtime_error(path + ": " + e.what());
  }
  return rules;
}

}  // namespace server
