#include "server/data/sign_ins.h"

#include "server/data/tables.h"

namespace server::sign_ins {
namespace {

constexpr int64_t kGrace = 3600;

// `gone`: since when nothing has been heard of the game; 0 until its link closes.
const Tables kTables{"sign-ins", {R"sql(
CREATE TABLE sign_in(user INTEGER PRIMARY KEY, device TEXT NOT NULL UNIQUE, gone INTEGER NOT NULL);
)sql"}};

}  // namespace

void begin(Database& database, const Account& a) {
  database.run("INSERT OR REPLACE INTO sign_in VALUES(?, ?, 0)", a.id, a.device);
}

void linked(Database& database, int64_t user) {
  database.run("UPDATE sign_in SET gone = 0 WHERE user = ? AND gone != 0", user);
}

void unlinked(Database& database, int64_t user, int64_t now) {
  database.run("UPDATE sign_in SET gone = ? WHERE user = ?", now, user);
}

void allUnlinked(Database& database, int64_t now) {
  database.run("UPDATE sign_in SET gone = ? WHERE gone = 0", now);
}

bool holds(Database& database, int64_t user, int64_t now) {
  return database.select("SELECT 1 FROM sign_in WHERE user = ? AND (gone = 0 OR gone > ?)", user, now - kGrace).next();
}

void heardFrom(Database& database, int64_t user, int64_t now) {
  database.run("UPDATE sign_in SET gone = ? WHERE user = ? AND gone != 0", now, user);
}

}  // namespace server::sign_ins
