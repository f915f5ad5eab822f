#include "server/data/sign_ins.h"

#include "server/data/tables.h"

namespace server::sign_ins {
namespace {

// A social account may be signed in on several devices.
const Tables kTables{"sign-ins",
                     {R"sql(
CREATE TABLE sign_in(user INTEGER PRIMARY KEY, device TEXT NOT NULL UNIQUE, gone INTEGER NOT NULL);
)sql",
                      R"sql(
CREATE TABLE signed_in(device TEXT PRIMARY KEY, user INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX signed_in_user ON signed_in(user);
INSERT INTO signed_in SELECT device, user FROM sign_in;
DROP TABLE sign_in;
)sql"}};

}  // namespace

void begin(Database& database, const Account& a) {
  database.run("INSERT OR REPLACE INTO signed_in VALUES(?, ?)", a.device, a.id);
}

bool holds(Database& database, int64_t user) {
  return database.select("SELECT 1 FROM signed_in WHERE user = ?", user).next();
}

void endAll(Database& database) {
  database.run("DELETE FROM signed_in");
}

}  // namespace server::sign_ins
