#pragma once

// One HTTP exchange. Certificates are always checked; plain http only to this machine.
#include <functional>
#include <string>
#include <vector>

namespace engine {

struct HttpCall {
  std::string method = "GET", url{}, body{};
  std::vector<std::string> headers{};  // "Name: value"
  int connectSeconds = 30, readSeconds = 60;
};
struct HttpReply {
  int status = -1;  // -1: no answer
  std::string reason{}, headers{}, body{};
};
HttpReply httpCall(const HttpCall& c);  // blocks; worker threads only
void httpSend(HttpCall c, std::function<void(const HttpReply&)> done);  // any thread; answers on the main thread

}  // namespace engine
