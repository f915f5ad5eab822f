#pragma once

// One HTTP exchange. Certificates are always checked; plain http only to this machine.
#include <functional>
#include <string>
#include <vector>

namespace engine {

struct HttpReply;
struct HttpCall {
  std::string method = "GET", url{}, body{};  // the body goes out with POST and PUT only
  std::vector<std::string> headers{};         // "Name: value"
  int connectSeconds = 30, readSeconds = 60;  // the second: silence of the server
  bool (*lost)(const HttpReply&) = nullptr;   // for a call that may be made twice: yes sends it once more, as it is
};
struct HttpReply {
  int status = -1;                          // -1: no answer
  std::string reason{}, headers{}, body{};  // the reason only with -1; "connect failed": nobody was reached
};
HttpReply httpCall(const HttpCall& c);                                  // blocks; worker threads only
void httpSend(HttpCall c, std::function<void(const HttpReply&)> done);  // any thread; answers on the main thread

// For the loop, when a run ends: breaks off every open exchange (within a second) and forgets what httpSend still owes.
// Whoever waits for a thread that is inside httpCall waits no longer than that either.
void httpStop();

}  // namespace engine
