#include "server/data/database.h"

namespace server {
namespace {

// A killed process loses nothing that was committed; after a power cut the file is whole, at worst a moment old. Small
// pages and a file of its own make a spin three times as cheap. What a killed process left in that file is put in its
// place at the start, so that the next start is quick.
constexpr const char* kSchema = R"sql(
PRAGMA busy_timeout = 2000;
PRAGMA page_size = 1024;
PRAGMA locking_mode = EXCLUSIVE;
PRAGMA journal_mode = WAL;
PRAGMA wal_autocheckpoint = 8000;
PRAGMA synchronous = NORMAL;
PRAGMA wal_checkpoint = TRUNCATE;
CREATE TABLE IF NOT EXISTS account(
  id INTEGER PRIMARY KEY, social INTEGER NOT NULL, device TEXT NOT NULL, name TEXT NOT NULL,
  token TEXT NOT NULL DEFAULT '', sesskey TEXT NOT NULL DEFAULT '', datakey TEXT NOT NULL DEFAULT '',
  coin INTEGER NOT NULL DEFAULT 0 CHECK(coin >= 0), cash INTEGER NOT NULL DEFAULT 0,
  gem INTEGER NOT NULL DEFAULT 0 CHECK(gem >= 0), level INTEGER NOT NULL, xp INTEGER NOT NULL DEFAULT 0,
  vip_class INTEGER NOT NULL, vip_point INTEGER NOT NULL DEFAULT 0, payments INTEGER NOT NULL DEFAULT 0,
  next_bonus INTEGER NOT NULL, next_wheel INTEGER NOT NULL, next_time INTEGER NOT NULL,
  welcome_days INTEGER NOT NULL DEFAULT 0, bonus_day INTEGER NOT NULL DEFAULT 0, lucky INTEGER NOT NULL DEFAULT 0);
CREATE UNIQUE INDEX IF NOT EXISTS guest ON account(device) WHERE social = 0;
CREATE INDEX IF NOT EXISTS device ON account(device);
CREATE TABLE IF NOT EXISTS ledger(
  user INTEGER, what TEXT, coin INTEGER NOT NULL, gem INTEGER NOT NULL, times INTEGER NOT NULL,
  PRIMARY KEY(user, what)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS vault(
  user INTEGER, slot INTEGER, kind INTEGER NOT NULL, started INTEGER NOT NULL, PRIMARY KEY(user, slot)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS gift(
  id INTEGER PRIMARY KEY AUTOINCREMENT, user INTEGER NOT NULL, event INTEGER NOT NULL, pay INTEGER NOT NULL,
  title TEXT NOT NULL, content TEXT NOT NULL, time INTEGER NOT NULL);
CREATE INDEX IF NOT EXISTS gift_user ON gift(user);
CREATE TABLE IF NOT EXISTS friend_gift(
  id INTEGER PRIMARY KEY, user INTEGER NOT NULL, sender INTEGER NOT NULL, time INTEGER NOT NULL,
  taken INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS friend_gift_user ON friend_gift(user);
CREATE INDEX IF NOT EXISTS friend_gift_sender ON friend_gift(sender, user);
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
CREATE TABLE IF NOT EXISTS ad(
  user INTEGER, key TEXT, type TEXT NOT NULL, origin INTEGER NOT NULL, reward INTEGER NOT NULL, mark INTEGER NOT NULL,
  time INTEGER NOT NULL, paid INTEGER NOT NULL, PRIMARY KEY(user, key)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS purchase(
  id TEXT PRIMARY KEY, user INTEGER NOT NULL, product TEXT NOT NULL, coin INTEGER NOT NULL, gem INTEGER NOT NULL,
  coupon INTEGER NOT NULL, time INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS purchase_user ON purchase(user);
CREATE TABLE IF NOT EXISTS letter(
  id INTEGER PRIMARY KEY, user INTEGER NOT NULL, text TEXT NOT NULL, time INTEGER NOT NULL,
  answered INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS letter_user ON letter(user);
CREATE TABLE IF NOT EXISTS poker_round(
  user INTEGER PRIMARY KEY, phase INTEGER, kind INTEGER, hands INTEGER, credits INTEGER, bet INTEGER, hold INTEGER,
  award INTEGER, amount INTEGER, gambles INTEGER, card INTEGER, cards TEXT);
CREATE TABLE IF NOT EXISTS memory(
  user INTEGER, kind INTEGER, text TEXT NOT NULL, PRIMARY KEY(user, kind)) WITHOUT ROWID;
)sql";

}  // namespace

Database::Database(const std::string& file) {
  sqlite3* opened = nullptr;
  const int result = sqlite3_open(file.c_str(), &opened);
  handle_.reset(opened);
  if (result != SQLITE_OK) throw DatabaseError(file + ": " + sqlite3_errmsg(opened));
  if (sqlite3_exec(opened, kSchema, nullptr, nullptr, nullptr) != SQLITE_OK) {
    throw DatabaseError(file + ": " + sqlite3_errmsg(opened));
  }
}

bool Database::Rows::next() {
  const int result = sqlite3_step(statement_);
  if (result == SQLITE_ROW) return true;
  if (result != SQLITE_DONE) throw DatabaseError(sqlite3_errmsg(sqlite3_db_handle(statement_)));
  return false;
}

std::string Database::Rows::text(int column) const {
  const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
  return bytes ? std::string(bytes, static_cast<size_t>(sqlite3_column_bytes(statement_, column))) : std::string();
}

sqlite3_stmt* Database::prepare(std::string_view sql) {
  auto& known = statements_[std::string(sql)];
  if (!known) {
    sqlite3_stmt* made = nullptr;
    sqlite3_prepare_v3(handle_.get(), sql.data(), static_cast<int>(sql.size()), SQLITE_PREPARE_PERSISTENT, &made,
                       nullptr);
    if (!made) throw DatabaseError(sqlite3_errmsg(handle_.get()));
    known.reset(made);
  }
  return known.get();
}

void Database::bind(sqlite3_stmt* s, int at, std::string_view text) {
  sqlite3_bind_text64(s, at, text.data() ? text.data() : "", text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

Transaction::~Transaction() {
  try {
    if (open_) database_.run("ROLLBACK");
  } catch (const DatabaseError&) {  // a failed statement may have taken everything back already
  }
}

void Transaction::commit() {
  database_.run("COMMIT");
  open_ = false;
}

}  // namespace server
