#pragma once

// The connections of the game socket: accepting, reading, writing and sending away. What is said is up to GamePort.
#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "server/debug/faults.h"
#include "server/wire/loop.h"

namespace server {

class Port {
 public:
  using Name = uint64_t;  // of a connection; never used twice
  using GoneOut = std::function<void(const Receipt&)>;

  // Listens on 127.0.0.1 and nowhere else; 0 takes a free port. Throws std::runtime_error when it cannot.
  Port(Loop& loop, int port, GoneOut goneOut);
  virtual ~Port();
  Port(const Port&) = delete;

  int number() const { return number_; }
  void refuse(int ms = 0);  // lets nobody in for a while or until `accept`; who is in stays
  void accept();
  void dropAll();

 protected:
  using Clock = std::chrono::steady_clock;
  struct Peer {
    virtual ~Peer() = default;
    int fd = -1;
    Name name = 0;
    Clock::time_point lastHeard = Clock::now();
    std::string out{};                             // to send
    size_t sent = 0;                               // bytes, so far
    std::deque<std::pair<size_t, Receipt>> due{};  // receipts, and `sent` at the end of their answer
    Receipt last{};                                // gone out since the client has last spoken
    uint32_t events = 0;                           // waited for
    bool ending = false, silent = false;           // closes once all is sent; says nothing more
  };

  virtual std::unique_ptr<Peer> greet() = 0;
  virtual bool received(Peer& p, std::string_view bytes) = 0;  // false: close
  virtual void left(Peer&) {}
  virtual void unread(const Receipt&) = 0;  // the client has hung up and thrown this answer away
  virtual bool tooQuiet(const Peer& p, Clock::duration quiet) const = 0;
  virtual bool replaceable(const Peer& p) const = 0;  // may be sent away when the port is crowded

  Peer* find(Name name);
  // An answer; a fault may halve or drop it.
  void deliver(Name name, std::string bytes, const Delivery& d);
  void close(Name name);
  void closeWhenSent(Name name);
  void later(int ms, std::function<void()> what);  // forgotten with the port

 private:
  bool listen();
  void accepted();
  void makeRoom();
  void ready(Name name, uint32_t events);
  bool read(Peer& p);
  void write(Peer& p);
  void wait(Peer& p, uint32_t events);
  void sweep();

  Loop& loop_;
  GoneOut goneOut_;
  int number_ = 0, listener_ = -1;
  const size_t most_;  // connections; a flood on one port leaves room on the others
  std::map<Name, std::unique_ptr<Peer>> peers_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);  // timers may outlive the port
};

}  // namespace server
