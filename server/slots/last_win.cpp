#include "server/slots/last_win.h"

#include "server/data/tables.h"

namespace server::last_win {
namespace {

const Tables kTables{"last_win",
                     {"CREATE TABLE last_win(user INTEGER PRIMARY KEY, spin INTEGER NOT NULL, coin INTEGER NOT NULL)",
                      "ALTER TABLE last_win ADD COLUMN award INTEGER NOT NULL DEFAULT 0"}};

int64_t sumOf(const std::vector<odds::Result>& results) {
  int64_t sum = 0;
  for (const odds::Result& r : results) sum += r.win;
  return sum;
}

}  // namespace

void begin(Database& database, int64_t user, const std::vector<odds::Result>& results) {
  database.run(
      "INSERT INTO last_win(user, spin, coin) VALUES(?, 1, ?)"
      " ON CONFLICT DO UPDATE SET spin = spin + 1, coin = excluded.coin",
      user, sumOf(results));
}

void add(Database& database, int64_t user, const std::vector<odds::Result>& freeGames) {
  database.run("UPDATE last_win SET coin = coin + ? WHERE user = ?", sumOf(freeGames), user);
}

void levelUp(Database& database, int64_t user, int64_t award) {
  database.run(
      "INSERT INTO last_win(user, spin, coin, award) VALUES(?, 0, 0, ?)"
      " ON CONFLICT DO UPDATE SET award = excluded.award",
      user, award);
}

Win of(Database& database, int64_t user) {
  auto r = database.select("SELECT spin, coin, award FROM last_win WHERE user = ?", user);
  return r.next() ? Win{r.number(0), r.number(1), r.number(2)} : Win{};
}

}  // namespace server::last_win
