#pragma once

// The server's SQLite file. Values always travel as parameters, never inside the SQL; statements are compiled once.
// Whatever goes wrong throws DatabaseError, and the open transaction is taken back.
#include <sqlite3.h>

#include <concepts>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>

namespace server {

struct DatabaseError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

class Database {
 public:
  explicit Database(const std::string& file);  // brings its tables up to date, see tables.h

  // The rows of a question. Ends with its scope, before the same question is asked again.
  class Rows {
   public:
    explicit Rows(sqlite3_stmt* s) : statement_(s) {}
    Rows(const Rows&) = delete;
    ~Rows() { sqlite3_reset(statement_); }
    bool next();
    int64_t number(int column) const { return sqlite3_column_int64(statement_, column); }
    double real(int column) const { return sqlite3_column_double(statement_, column); }
    std::string text(int column) const;

   private:
    sqlite3_stmt* statement_;
  };

  template <class... Values>
  Rows select(std::string_view sql, const Values&... values) {
    sqlite3_stmt* s = prepare(sql);
    int at = 0;
    (bind(s, ++at, values), ...);
    return Rows(s);
  }
  template <class... Values>
  void run(std::string_view sql, const Values&... values) {
    select(sql, values...).next();
  }
  void runScript(const char* sql);  // several statements, without values

 private:
  sqlite3_stmt* prepare(std::string_view sql);
  static void bind(sqlite3_stmt* s, int at, std::string_view text);
  static void bind(sqlite3_stmt* s, int at, double v) { sqlite3_bind_double(s, at, v); }
  template <std::integral Number>
  static void bind(sqlite3_stmt* s, int at, Number v) {
    sqlite3_bind_int64(s, at, static_cast<int64_t>(v));
  }

  struct Close {
    void operator()(sqlite3* d) const { sqlite3_close_v2(d); }
    void operator()(sqlite3_stmt* s) const { sqlite3_finalize(s); }
  };
  std::unique_ptr<sqlite3, Close> handle_;
  std::unordered_map<std::string, std::unique_ptr<sqlite3_stmt, Close>> statements_;
};

// All or nothing: without `commit` everything since the beginning is taken back.
class Transaction {
 public:
  explicit Transaction(Database& d) : database_(d) { database_.run("BEGIN IMMEDIATE"); }
  ~Transaction();
  Transaction(const Transaction&) = delete;
  void commit();

 private:
  Database& database_;
  bool open_ = true;
};

}  // namespace server
