#include "server/wire/port.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/epoll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <stdexcept>
#include <utility>
#include <vector>

#include "server/wire/sockets.h"

namespace server {
namespace {

constexpr size_t kPiece = 4096;       // read at once; then it is somebody else's turn
constexpr size_t kMaxUnread = 16384;  // who does not read answers is not asked for more requests
constexpr int kSweepMs = 5000, kBreathMs = 100;
constexpr auto kFarewell = std::chrono::seconds(5);

Port::Name nextName() {
  static Port::Name last = 0;
  return ++last;
}

}  // namespace

Port::Port(Loop& loop, int port, GoneOut goneOut)
    : loop_(loop), goneOut_(std::move(goneOut)), number_(port), most_(mostConnections()) {
  if (!listen()) throw std::runtime_error("port " + std::to_string(port) + " is taken");
  sweep();
}

Port::~Port() {
  *alive_ = false;
  refuse();
  for (const auto& [name, peer] : peers_) {
    loop_.forget(peer->fd);
    ::close(peer->fd);
  }
}

bool Port::listen() {
  listener_ = listenOn(number_);
  if (listener_ < 0) return false;
  loop_.watch(listener_, EPOLLIN, [this](uint32_t) { accepted(); });
  return true;
}

void Port::refuse(int ms) {
  if (ms > 0) later(ms, [this] { accept(); });
  if (listener_ < 0) return;
  loop_.forget(listener_);
  ::close(std::exchange(listener_, -1));
}

void Port::accept() {
  if (listener_ < 0) listen();
}

void Port::accepted() {
  for (int left = 64; left > 0; --left) {
    sockaddr client{};
    socklen_t size = sizeof client;
    const int fd = accept4(listener_, &client, &size, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (fd < 0) {
      if (errno != EMFILE && errno != ENFILE) return;
      loop_.change(listener_, 0);  // no room: try again when somebody may have left
      later(kBreathMs, [this] {
        if (listener_ >= 0) loop_.change(listener_, EPOLLIN);
      });
      return;
    }
    if (!ofOwnUser(client, number_)) {
      ::close(fd);
      continue;
    }
    makeRoom();
    const int on = 1;
    setsockopt(fd, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    std::unique_ptr<Peer> peer = greet();
    peer->fd = fd;
    peer->events = EPOLLIN;
    const Name name = peer->name = nextName();
    peers_[name] = std::move(peer);
    loop_.watch(fd, EPOLLIN, [this, name](uint32_t events) { ready(name, events); });
  }
}

// A newcomer takes the place of whoever has been silent longest.
void Port::makeRoom() {
  if (peers_.size() < most_) return;
  const Peer* quietest = nullptr;
  for (const auto& [name, peer] : peers_) {
    if (replaceable(*peer) && (!quietest || peer->lastHeard < quietest->lastHeard)) quietest = peer.get();
  }
  if (quietest) close(quietest->name);
}

Port::Peer* Port::find(Name name) {
  const auto found = peers_.find(name);
  return found == peers_.end() ? nullptr : found->second.get();
}

void Port::ready(Name name, uint32_t events) {
  if (Peer* p = find(name); p && (events & EPOLLOUT)) write(*p);
  if (Peer* p = find(name); p && (events & ~uint32_t{EPOLLOUT})) {
    if (!read(*p)) close(name);
  }
}

bool Port::read(Peer& p) {
  static thread_local std::array<char, kPiece> piece;
  const ssize_t count = recv(p.fd, piece.data(), piece.size(), 0);
  if (count < 0 && (errno == EAGAIN || errno == EINTR)) return true;
  const Receipt last = std::exchange(p.last, {});
  if (count < 0 && last.player) unread(last);  // a reset: whoever has read everything hangs up without one
  if (count <= 0) return false;
  p.lastHeard = Clock::now();
  return p.ending || received(p, {piece.data(), static_cast<size_t>(count)});
}

void Port::deliver(Name name, std::string bytes, const Delivery& d) {
  Peer* p = find(name);
  if (!p || p->ending || p->silent) return;
  if (d.cut || hungUp(p->fd)) return close(name);
  if (d.half) bytes.resize(bytes.size() / 2);
  p->silent = d.half;
  p->out += bytes;
  if (d.receipt.player && !d.half) p->due.emplace_back(p->sent + p->out.size(), d.receipt);
  write(*p);
}

void Port::write(Peer& p) {
  while (!p.out.empty()) {
    const ssize_t count = send(p.fd, p.out.data(), p.out.size(), MSG_NOSIGNAL);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0 && errno != EAGAIN) return close(p.name);
    if (count < 0) break;
    p.out.erase(0, static_cast<size_t>(count));
    p.sent += static_cast<size_t>(count);
  }
  for (; !p.due.empty() && p.due.front().first <= p.sent; p.due.pop_front()) {
    p.last = p.due.front().second;
    goneOut_(p.last);
  }
  const size_t left = p.out.size();
  if (left == 0 && p.ending) shutdown(p.fd, SHUT_WR);  // closing at once could destroy what the client has not read yet
  uint32_t events = 0;
  if (left < kMaxUnread) events |= EPOLLIN;
  if (left > 0) events |= EPOLLOUT;
  wait(p, events);
}

void Port::wait(Peer& p, uint32_t events) {
  if (events != p.events) loop_.change(p.fd, events);
  p.events = events;
}

void Port::close(Name name) {
  const auto found = peers_.find(name);
  if (found == peers_.end()) return;
  const std::unique_ptr<Peer> peer = std::move(found->second);
  peers_.erase(found);
  left(*peer);
  loop_.forget(peer->fd);
  ::close(peer->fd);
}

void Port::closeWhenSent(Name name) {
  Peer* p = find(name);
  if (!p) return;
  p->ending = true;
  write(*p);
}

void Port::dropAll() {
  std::vector<Name> names;
  for (const auto& [name, peer] : peers_) names.push_back(name);
  for (const Name name : names) close(name);
}

void Port::sweep() {
  std::vector<Name> quiet;
  for (const auto& [name, peer] : peers_) {
    const Clock::duration since = Clock::now() - peer->lastHeard;
    if (tooQuiet(*peer, since) || (peer->ending && since > kFarewell)) quiet.push_back(name);
  }
  for (const Name name : quiet) close(name);
  later(kSweepMs, [this] { sweep(); });
}

void Port::later(int ms, std::function<void()> what) {
  loop_.after(ms, [alive = alive_, what = std::move(what)] {
    if (*alive) what();
  });
}

}  // namespace server
