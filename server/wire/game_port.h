#pragma once

// The game socket: encrypted packets in and out, each connection with a cipher state of its own.
#include "net/packet_codec.h"
#include "server/game_server.h"
#include "server/wire/port.h"

namespace server {

class GamePort : public Port {
 public:
  GamePort(Loop& loop, int port, GameServer& server);
  using Port::closeWhenSent;

 private:
  struct Client : Peer {
    explicit Client(const Config::Socket& c) : codec(c.key, c.iv) {}
    net::PacketCodec codec;
    size_t unfinished = 0;  // bytes since the last whole packet
  };
  std::unique_ptr<Peer> greet() override;
  bool received(Peer& p, std::string_view bytes) override;
  void left(Peer& p) override { server_.closed(p.name); }
  void unread(const Receipt& r) override { server_.unread(r); }
  bool tooQuiet(const Peer& p, Clock::duration quiet) const override;
  bool replaceable(const Peer& p) const override { return !server_.loggedIn(p.name); }
  void send(const SocketAnswer& a);

  GameServer& server_;
};

}  // namespace server
