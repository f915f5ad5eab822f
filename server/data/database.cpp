#include "server/data/database.h"

#include "server/data/tables.h"

namespace server {
namespace {

// A killed process loses nothing that was committed; after a power cut the file is whole, at worst a moment old. Small
// pages and a file of its own make a spin three times as cheap. That file ends at 1 MB, as a disk may have no more
// room. What a killed process left in it is put in its place at the start, so that the next start is quick.
constexpr const char* kSettings = R"sql(
PRAGMA busy_timeout = 2000;
PRAGMA page_size = 1024;
PRAGMA locking_mode = EXCLUSIVE;
PRAGMA journal_mode = WAL;
PRAGMA wal_autocheckpoint = 1000;
PRAGMA synchronous = NORMAL;
PRAGMA wal_checkpoint = TRUNCATE;
)sql";

}  // namespace

Database::Database(const std::string& file) {
  sqlite3* opened = nullptr;
  const int result = sqlite3_open(file.c_str(), &opened);
  handle_.reset(opened);
  if (result != SQLITE_OK) throw DatabaseError(file + ": " + sqlite3_errmsg(opened));
  try {
    runScript(kSettings);
    Tables::migrate(*this);
  } catch (const DatabaseError& e) {
    throw DatabaseError(file + ": " + e.what());
  }
}

void Database::runScript(const char* sql) {
  if (sqlite3_exec(handle_.get(), sql, nullptr, nullptr, nullptr) != SQLITE_OK) {
    throw DatabaseError(sqlite3_errmsg(handle_.get()));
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
