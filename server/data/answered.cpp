#include "server/data/answered.h"

#include "base/cipher.h"
#include "server/data/tables.h"

namespace server::answered {
namespace {

constexpr int kLatest = 50, kKnown = 5000;  // answers of a player, requests of all

const Tables kTables{"answered", {R"sql(
CREATE TABLE answered(id INTEGER PRIMARY KEY, user INTEGER NOT NULL, digest TEXT NOT NULL UNIQUE, answer TEXT);
CREATE INDEX answered_kept ON answered(user) WHERE answer IS NOT NULL;
)sql"}};

std::string digestOf(std::string_view request) {
  return base::toBase64(base::sha1(request));
}

}  // namespace

std::optional<std::string> find(Database& database, int64_t user, std::string_view request) {
  auto r = database.select("SELECT answer FROM answered WHERE digest = ? AND user = ?", digestOf(request), user);
  return r.next() ? std::optional(r.text(0)) : std::nullopt;
}

void keep(Database& database, int64_t user, std::string_view request, std::string_view answer) {
  database.run("INSERT INTO answered(user, digest, answer) VALUES(?, ?, ?)", user, digestOf(request), answer);
  database.run(
      "UPDATE answered SET answer = NULL WHERE id IN"
      " (SELECT id FROM answered WHERE user = ? AND answer IS NOT NULL ORDER BY id DESC LIMIT -1 OFFSET ?)",
      user, kLatest);
  database.run("DELETE FROM answered WHERE id <= last_insert_rowid() - ?", kKnown);
}

}  // namespace server::answered
