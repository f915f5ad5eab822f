#pragma once

// The whole game server without its listeners: takes a request, settles it, returns the answer. Clock, generator and
// files are handed in. One thread at a time.
#include <memory>
#include <string>

#include "server/slots/http_slots.h"
#include "server/slots/socket_game.h"
#include "server/web/message.h"

namespace server {

struct WebForm;
struct WebPage;

class GameServer {
 public:
  // Throws std::runtime_error when files or database are unusable.
  explicit GameServer(Setup setup);
  ~GameServer();

  // Web server, HTTP machines, content server and control addresses.
  WebAnswer web(const WebRequest& request);

  // Game socket.
  SocketAnswers packet(Link link, const net::Packet& request) { return socket_.take(link, request); }
  void closed(Link link) { socket_.closed(link); }
  bool loggedIn(Link link) const { return socket_.playerOf(link) != 0; }

  // An answer has left for a client that still listened. `endRound` writes that down for all players at once.
  void goneOut(const Receipt& r) { lost_.goneOut(r); }
  void endRound();
  void unread(const Receipt& r);  // it had left, but the client has thrown it away

  Core& core() { return core_; }

 private:
  WebAnswer page(const std::string& path, const WebRequest& request, const std::optional<Fault>& fault);
  void notServed(const WebRequest& request);
  std::string answerOf(const WebPage& page, const WebForm& form, Link& close);
  void logFailure(const std::function<void()>& write);  // for what no answer depends on

  Core core_;
  SlotPlay play_{core_};
  LostAnswers lost_{core_.database};
  SocketGame socket_{core_, play_, lost_};
  HttpSlots http_{core_, play_, lost_};
};

}  // namespace server
