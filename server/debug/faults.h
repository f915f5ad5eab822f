#pragma once

// Faults played on purpose, so that the game can be seen to survive them:
//   late (ms)  cut  half               the answer travels badly; cut without a path drops all connections at once
//   refuse (ms)                        the game socket takes no connection for a while, or until "none"
//   sign  status (status)  nomarker  empty  badjson      the web answer is a refusal or no answer
//   retcode  short  absurd             the machine refuses, shows half of its lists, or lies (see lies.h)
//   otheruser  duplicate  badpacket    the game socket logs in somebody else, sends the player away, talks nonsense
//   badzip  outzip                     the download is cut short, or leads out of its folder
// A fault waits for an answer that it can spoil: a keep-alive does not use up a broken download. One with the count
// kEverySecond stays, and spoils the first, third, ... answer to each request: what is asked again gets through.
#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace server {

struct Fault {
  std::string kind, path;  // path: a web path or a protocol number; "" fits every answer
  int count = 1, ms = 0, status = 500;

  static constexpr int kEverySecond = 0;

  bool is(std::initializer_list<std::string_view> kinds) const {
    return std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
  }
};

class Faults {
 public:
  enum Answerer : unsigned {
    Page = 1,
    HttpMachine = 2,
    Download = 4,
    SocketLogin = 8,
    SocketMachine = 16,
    KeepAlive = 32,
  };

  static bool known(std::string_view kind);
  void add(Fault f) { waiting_.push_back(std::move(f)); }
  void clear() {
    waiting_.clear();
    spoiled_.clear();
  }

  // The fault for this answer, used up once. An answer goes by several names: the request's and its own number.
  // `request`: what was asked, where the first name does not say so.
  std::optional<Fault> take(Answerer who, std::initializer_list<std::string_view> names, std::string_view request = {});

 private:
  std::vector<Fault> waiting_;
  std::set<std::string> spoiled_;  // requests whose last answer was spoiled by one that stays
};

// Names a player's answer that is sent again unless it has reached its client.
struct Receipt {
  int64_t player = 0, number = 0;  // no player: nobody would miss it
};

// How an answer travels.
struct Delivery {
  int lateMs = 0;
  bool cut = false;   // the connection closes instead
  bool half = false;  // the first half, then silence
  Receipt receipt{};  // for `GameServer::goneOut` once the answer has left for a client that still listened

  Delivery() = default;
  Delivery(const std::optional<Fault>& f, Receipt r = {}) : receipt(r) {
    if (!f) return;
    lateMs = f->kind == "late" ? f->ms : 0;
    cut = f->kind == "cut";
    half = f->kind == "half";
  }
};

}  // namespace server
