// Saves of other versions.
#include <sstream>

#include "server/data/tables.h"
#include "tests/server/direct_server.h"

namespace {

const server::Tables kTables{"test", {"CREATE TABLE toy(a)", "ALTER TABLE toy ADD COLUMN b DEFAULT 7"}};

void change(const std::string& file, const std::string& sql) {
  sqlite3* save = nullptr;
  sqlite3_open(file.c_str(), &save);
  EXPECT_EQ(SQLITE_OK, sqlite3_exec(save, sql.c_str(), nullptr, nullptr, nullptr)) << sqlite3_errmsg(save);
  sqlite3_close(save);
}

TEST(Saves, TheFirstOneStillLoads) {
  SmallWorld world;
  std::ostringstream sql;
  sql << std::ifstream(sourceDir() + "/tests/server/first_save.sql").rdbuf();
  change(world.setup().database, sql.str());
  Listening server(world);
  Player p = server.player("phone");
  ASSERT_TRUE(p.signIn()) << world.log();
  EXPECT_EQ("1000001", p.id);
  EXPECT_EQ(1234567, p.coins());
  const jsonw::Document lobby = p.web("/api/mobile_info.php");
  EXPECT_EQ(1, jsonw::GetInt(jsonw::getObject(lobby, "luckyvault"), "vault2"));
  EXPECT_GE(jsonw::GetInt(jsonw::getObject(lobby, "inbox"), "count"), 1);
  EXPECT_EQ(3321, jsonw::GetInt(p.web("/user/luckyball2.php", object({{"gem", 1000}})), "gem"));
}

TEST(Saves, GetTheStepsTheyLackAndAreRefusedWhenNewer) {
  SmallWorld world;
  const std::string file = world.setup().database;
  change(file,
         "CREATE TABLE version(topic TEXT PRIMARY KEY, steps); INSERT INTO version VALUES('test', 1);"
         "CREATE TABLE toy(a); INSERT INTO toy VALUES(1)");
  for (int start = 0; start < 2; ++start) {
    server::Database save(file);
    auto r = save.select("SELECT a + b FROM toy");
    ASSERT_TRUE(r.next());
    EXPECT_EQ(8, r.number(0));
  }
  change(file, "UPDATE version SET steps = 3 WHERE topic = 'test'");
  EXPECT_THROW(server::Database{file}, server::DatabaseError);
}

}  // namespace
