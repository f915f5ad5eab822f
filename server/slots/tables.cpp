// What the machines keep: spins played, open series, answers on their way, jackpots, meters.
#include "server/data/tables.h"

namespace server {
namespace {

const Tables kTables{"slots",
                     {R"sql(
CREATE TABLE IF NOT EXISTS spins(
  user INTEGER, kind INTEGER, count INTEGER NOT NULL, PRIMARY KEY(user, kind)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS series(
  user INTEGER, kind INTEGER, bet INTEGER NOT NULL, line INTEGER NOT NULL, chan INTEGER NOT NULL, won INTEGER NOT NULL,
  games TEXT NOT NULL, last TEXT NOT NULL, PRIMARY KEY(user, kind)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS result(
  user INTEGER, kind INTEGER, number INTEGER, win INTEGER NOT NULL, answer TEXT NOT NULL,
  PRIMARY KEY(user, kind, number)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS answer(
  user INTEGER PRIMARY KEY, number INTEGER NOT NULL, request TEXT NOT NULL, answers TEXT NOT NULL, gone INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS jackpot(
  kind INTEGER, number INTEGER, value REAL NOT NULL, PRIMARY KEY(kind, number)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS memory(
  user INTEGER, kind INTEGER, text TEXT NOT NULL, PRIMARY KEY(user, kind)) WITHOUT ROWID;
)sql",
                      R"sql(
ALTER TABLE answer ADD COLUMN ts INTEGER NOT NULL DEFAULT 0;
ALTER TABLE answer ADD COLUMN time INTEGER NOT NULL DEFAULT 0;
)sql"}};

}  // namespace
}  // namespace server
