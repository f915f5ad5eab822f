#pragma once

// The game socket's side of the talk: logins, keep-alives and the machines that play over it. Takes decoded packets and
// says what to send where; who holds the connections is somebody else's business.
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "net/packet_codec.h"
#include "server/poker/dealer.h"
#include "server/slots/lost_answers.h"
#include "server/slots/slot_play.h"

namespace server {

using Link = uint64_t;  // names a connection; never used twice

struct SocketAnswer {
  Link link = 0;
  net::Packet packet{};
  Delivery delivery{};
  bool broken = false;  // leave the packet unreadable on purpose
};

struct SocketAnswers {
  std::vector<SocketAnswer> send{};
  std::vector<Link> close{};  // when all is sent
};

class SocketGame {
 public:
  SocketGame(Core& core, SlotPlay& play, LostAnswers& lost) : core_(core), play_(play), lost_(lost) {}

  SocketAnswers take(Link link, const net::Packet& request);
  void closed(Link link);
  int64_t playerOf(Link link) const;  // 0: not logged in
  Link linkOf(int64_t player) const;  // 0: none

 private:
  struct Call;  // one machine request
  using Handler = std::string (SocketGame::*)(Call&);
  static Handler handlerOf(std::string_view name);

  void login(Link link, const net::Packet& request, const std::optional<Fault>& fault, SocketAnswers& out);
  void machine(Link link, const net::Packet& request, const std::optional<Fault>& fault, SocketAnswers& out);
  void poker(Link link, const net::Packet& request, const std::optional<Fault>& fault, SocketAnswers& out);

  std::string enter(Call& c);
  std::string payLines(Call& c);
  std::string betChange(Call& c);
  std::string spin(Call& c);
  std::string freeGame(Call& c);
  std::string leave(Call& c);
  void show(Call& c, const std::vector<odds::Result>& results, int64_t award);

  Core& core_;
  SlotPlay& play_;
  LostAnswers& lost_;
  poker::Dealer dealer_{core_, play_};
  std::map<Link, int64_t> players_;
  std::map<int64_t, Link> links_;
};

}  // namespace server
