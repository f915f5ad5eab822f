/*
 * Completes the list of jobs before anything is built. completeMachines first collects the
 * machines' records, then adds the default recipes that a machine lacks, fills variables into all
 * recipes of these machines and at last hands the records to setMachineRecords. The records share
 * their documents with the jobs, so what is filled in shows in both.
 */
#include "assetc/machine_defaults.h"

#include <map>
#include <set>

#include "assetc/build.h"
#include "assetc/catalogue.h"
#include "assetc/machine.h"
#include "assetc/variables.h"

namespace art {

namespace fs = std::filesystem;

namespace {

// Those that a machine gets; of two recipes with one name the first counts.
std::vector<std::string> defaultsOf(const rapidjson::Value& machine) {
  const auto file = [](const std::string& sort) { return kMachineDefaults + sort + "machine.art"; };
  const auto effects = machine.FindMember("effects");
  if (effects == machine.MemberEnd() || !effects->value.IsString()) return {file("")};
  // Effects of "neon" give per_neon_machine.art, per_animated_machine.art and per_machine.art, the
  // most special first.
  return {file(effects->value.GetString() + std::string("_")), file("animated_"), file("")};
}

}  // namespace

void completeMachines(std::vector<Job>& jobs, std::vector<std::string>& faults) {
  std::set<std::string> own;
  std::map<std::string, std::shared_ptr<rapidjson::Document>> records;
  for (const Job& j : jobs) {
    own.insert(j.name);
    if (j.recipe->HasMember("machine") && catalogueEntry(j.name)) records[j.name] = j.recipe;
  }
  std::map<std::string, Variables> variables;
  for (const auto& [path, record] : records) {
    variables.emplace(path, Variables((*record)["machine"], catalogueEntry(path)->title, Odds(path)));
    Variables::takeWords((*record)["machine"]);
    if (!fs::exists(sourceOf(path + "/model.json"))) continue;
    std::vector<Job> defaults;
    for (const std::string& file : defaultsOf((*record)["machine"]))
      if (fs::exists(sourceOf(file))) readRecord(file, readFile(sourceOf(file)), defaults, faults, path + "/");
    // A name goes into own with the first recipe that bears it, so later defaults of that name
    // fall away, as they do beside a JSON file of that name.
    for (const Job& j : defaults)
      if (own.insert(j.name).second && !fs::exists(sourceOf(j.name + ".json"))) jobs.push_back(j);
  }
  // Runs after the defaults were added, so they are filled in too. A job with a fault is reported
  // and dropped, and the others go on.
  std::erase_if(jobs, [&](const Job& j) {
    try {
      if (const auto its = variables.find(j.machine()); its != variables.end()) its->second.fillIn(*j.recipe);
      return false;
    } catch (const Fault& f) {
      faults.push_back(complaint(j, f.what()));
      return true;
    }
  });
  setMachineRecords(std::move(records));
}

}  // namespace art
