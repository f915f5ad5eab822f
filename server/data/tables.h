#pragma once

// A topic's tables, declared in the topic's own file as the steps that make them:
//
//   const Tables kTables{"club", {"CREATE TABLE club(user INTEGER PRIMARY KEY)",
//                                 "ALTER TABLE club ADD COLUMN since INTEGER NOT NULL DEFAULT 0"}};
//
// A save remembers how many steps of each topic it has had and gets the rest when it is opened. So a step that players
// have is never edited: a change is a new step at the end. A step touches its own topic's tables only.
// A player's id stands in a column named "user": those rows go along when a guest connects (pages/merge.cpp).
#include <initializer_list>
#include <string_view>

namespace server {

class Database;

struct Tables {
  Tables(std::string_view topic, std::initializer_list<const char*> steps);

  // All missing steps or none. Throws DatabaseError, also for a save that a newer version has written.
  static void migrate(Database& database);
};

}  // namespace server
