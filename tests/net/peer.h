#pragma once

// A game server of the worst kind: takes one connection after the other and does to each what the test says.
#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "tests/net/keys.h"

class Peer {
 public:
  class Link {
   public:
    explicit Link(int fd) : fd_(fd) {}
    std::optional<net::Packet> request() {  // none: the client has gone
      std::vector<char> buffer(65536);
      while (got_.empty()) {
        const ssize_t n = recv(fd_, buffer.data(), buffer.size(), 0);
        if (n <= 0 || !codec_.decode({buffer.data(), static_cast<size_t>(n)}, got_)) return std::nullopt;
      }
      net::Packet first = std::move(got_.front());
      got_.erase(got_.begin());
      return first;
    }
    std::string answer(int protocol, std::string_view data = {}) { return codec_.encode(protocol, data); }
    void send(std::string_view bytes) { static_cast<void>(::send(fd_, bytes.data(), bytes.size(), MSG_NOSIGNAL)); }
    void reset() {  // ends with an error instead of the end of the stream
      const linger now{1, 0};
      setsockopt(fd_, SOL_SOCKET, SO_LINGER, &now, sizeof now);
    }
    int fd() const { return fd_; }

   private:
    int fd_;
    net::PacketCodec codec_ = serverCodec();
    std::vector<net::Packet> got_;
  };

  using Talk = std::function<void(Link& link, int number)>;  // the link closes when it returns

  explicit Peer(Talk talk, int backlog = 16) : fd_(socket(AF_INET, SOCK_STREAM, 0)), talk_(std::move(talk)) {
    sockaddr_in at{};
    at.sin_family = AF_INET;
    at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof at;
    if (bind(fd_, reinterpret_cast<sockaddr*>(&at), size) != 0 || listen(fd_, backlog) != 0) std::abort();
    getsockname(fd_, reinterpret_cast<sockaddr*>(&at), &size);
    port_ = ntohs(at.sin_port);
    if (talk_) thread_ = std::thread([this] { serve(); });
  }
  ~Peer() {
    shutdown(fd_, SHUT_RDWR);  // ends the wait for another client
    if (thread_.joinable()) thread_.join();
    close(fd_);
  }
  Peer(const Peer&) = delete;
  Peer& operator=(const Peer&) = delete;
  int port() const { return port_; }

 private:
  void serve() {
    for (int number = 0;; ++number) {
      const int fd = accept(fd_, nullptr, nullptr);
      if (fd < 0) return;
      const int on = 1;
      setsockopt(fd, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
      Link link(fd);
      talk_(link, number);
      close(fd);
    }
  }

  const int fd_;
  int port_ = 0;
  Talk talk_;
  std::thread thread_;
};
