#include "server/data/tables.h"

#include <map>
#include <vector>

#include "server/data/database.h"

namespace server {
namespace {

std::map<std::string, std::vector<const char*>>& allTopics() {
  static std::map<std::string, std::vector<const char*>> topics;
  return topics;
}

size_t versionOf(Database& database, const std::string& topic) {
  auto r = database.select("SELECT steps FROM version WHERE topic = ?", topic);
  return r.next() ? static_cast<size_t>(r.number(0)) : 0;
}

}  // namespace

Tables::Tables(std::string_view topic, std::initializer_list<const char*> steps) {
  if (!allTopics().emplace(topic, steps).second) throw std::logic_error("two topics called " + std::string(topic));
}

// The oldest saves have tables but no versions, which is why the oldest steps say IF NOT EXISTS.
void Tables::migrate(Database& database) {
  Transaction whole(database);
  database.run("CREATE TABLE IF NOT EXISTS version(topic TEXT PRIMARY KEY, steps INTEGER NOT NULL) WITHOUT ROWID");
  for (const auto& [topic, steps] : allTopics()) {
    const size_t done = versionOf(database, topic);
    if (done > steps.size()) throw DatabaseError("saved by a newer version of the game (" + topic + ")");
    for (size_t step = done; step < steps.size(); ++step) {
      try {
        database.runScript(steps[step]);
      } catch (const DatabaseError& e) {
        throw DatabaseError(topic + ", step " + std::to_string(step + 1) + ": " + e.what());
      }
      database.run("INSERT OR REPLACE INTO version VALUES(?, ?)", topic, step + 1);
    }
  }
  whole.commit();
}

}  // namespace server
