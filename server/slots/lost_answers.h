#pragma once

// The last machine answer of every player, in case it never arrives: the client then repeats its request, gets the same
// answer and is charged nothing.
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "server/data/database.h"
#include "server/debug/faults.h"

namespace server {

// A client that repeats a request after a while leaves its "ts" as it was.
struct Stamp {
  int64_t ts = 0, now = 0;  // 0: the request has none
};

class LostAnswers {
 public:
  explicit LostAnswers(Database& d);
  struct Owed {
    std::vector<std::string> answers;
    Receipt receipt;
  };
  // The answers to this very request, when they are still owed or it bears the same stamp. Any other request gives up
  // the claim.
  std::optional<Owed> repeat(int64_t user, const std::string& request, const Stamp& stamp = {});
  Receipt keep(int64_t user, const std::string& request, const std::vector<std::string>& answers,
               const Stamp& stamp = {});
  void goneOut(const Receipt& r) { gone_[r.player] = r.number; }
  void unread(const Receipt& r);  // it had gone out, but is owed again
  void flush();                   // makes what has gone out last beyond this process

 private:
  Database& database_;
  int64_t last_ = 0;
  std::map<int64_t, int64_t> gone_;  // player, answer
};

}  // namespace server
