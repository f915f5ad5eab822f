#include "server/wire/game_port.h"

namespace server {
namespace {

constexpr auto kTimeToLogIn = std::chrono::seconds(30);
constexpr size_t kMaxRequest = 16384;  // bytes; the codec also takes the far longer answers

}  // namespace

GamePort::GamePort(Loop& loop, int port, GameServer& server)
    : Port(loop, port, [&server](const Receipt& r) { server.goneOut(r); }), server_(server) {}

std::unique_ptr<Port::Peer> GamePort::greet() {
  return std::make_unique<Client>(server_.core().config.socket);
}

bool GamePort::received(Peer& p, std::string_view bytes) {
  std::vector<net::Packet> packets;
  const Name name = p.name;
  Client& client = static_cast<Client&>(p);
  const bool readable = client.codec.decode(bytes, packets);
  client.unfinished = packets.empty() ? client.unfinished + bytes.size() : 0;
  const bool sound = readable && client.unfinished <= kMaxRequest;
  for (const net::Packet& packet : packets) {
    const SocketAnswers answers = server_.packet(name, packet);
    for (const SocketAnswer& a : answers.send) send(a);
    for (const Link link : answers.close) closeWhenSent(link);
    const Peer* still = find(name);
    if (!still || still->ending) return still != nullptr;
  }
  if (!sound) server_.core().log("unreadable stream on the game socket");
  return sound;
}

void GamePort::send(const SocketAnswer& a) {
  if (a.delivery.lateMs > 0) {  // encrypted when it leaves: the order on the wire is the order of the cipher
    SocketAnswer now = a;
    now.delivery.lateMs = 0;
    later(a.delivery.lateMs, [this, now] { send(now); });
    return;
  }
  auto* client = static_cast<Client*>(find(a.link));
  if (!client) return;
  std::string bytes = client->codec.encode(a.packet.protocol, a.packet.data);
  if (a.broken) bytes.front() = static_cast<char>(bytes.front() ^ 1);
  deliver(a.link, std::move(bytes), a.delivery);
}

// Who is logged in may stay silent for as long as he likes.
bool GamePort::tooQuiet(const Peer& p, Clock::duration quiet) const {
  return quiet > kTimeToLogIn && replaceable(p);
}

}  // namespace server
