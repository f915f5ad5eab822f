#pragma once

// The web listener. libmicrohttpd speaks HTTP, driven by our loop; this class bounds what clients can make it hold and
// plays the faults of the way: late, cut and half answers.
#include <cstdint>
#include <functional>
#include <map>
#include <memory>

#include "server/web/message.h"
#include "server/wire/loop.h"

struct MHD_Daemon;

namespace server {

class WebPort {
 public:
  using Name = uint64_t;  // of a connection; never used twice
  using Heard = std::function<void(const Receipt&)>;
  using Answer = std::function<WebAnswer(Name, const WebRequest&)>;

  // Port 0 takes a free one. Throws std::runtime_error when it cannot listen.
  // `goneOut`: an answer has left; `unread`: the client has thrown it away all the same.
  WebPort(Loop& loop, int port, Heard goneOut, Heard unread, Answer answer);
  ~WebPort();
  WebPort(const WebPort&) = delete;

  int number() const { return number_; }
  void dropAll(Name except);

 private:
  struct Client;
  struct Callbacks;  // what the library calls

  void run();
  void sweep();
  void later(int ms, std::function<void()> what);  // forgotten with the port

  bool takeBody(Client& client, std::string_view piece);  // false, here and below: close
  bool answer(Client& client, const char* method, const char* path);
  bool send(Client& client);
  void endExchange(Client& client);

  void pause(Client& client, int ms);
  void resume(Client& client);
  void drop(Client& client);
  void dropQuietest(bool withBody);

  Loop& loop_;
  const Heard goneOut_, unread_;
  const Answer answer_;
  int number_ = 0, events_ = -1;
  MHD_Daemon* daemon_ = nullptr;
  std::map<Name, std::unique_ptr<Client>> clients_;
  size_t open_ = 0, held_ = 0;  // clients that are not dropped; bytes of their unfinished bodies
  bool runDue_ = false;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace server
