#pragma once

// HTTP as text: cuts requests out of a stream and writes answers. The library does the reading and writing, but on
// memory, so that a thousand open connections need no thread.
#include <httplib.h>

#include <functional>
#include <string>
#include <string_view>

#include "server/web/message.h"

namespace server {

class HttpTalk : private httplib::Server {
 public:
  using Answer = std::function<WebAnswer(const WebRequest&)>;
  explicit HttpTalk(Answer answer);

  // Bytes of the first request in a stream, body included. 0: more has to come; below 0: nothing that we take.
  static int64_t requestSize(std::string_view stream);

  struct Spoken {
    std::string bytes{};
    WebAnswer answer{};
    bool last = false;  // the client wants the connection closed
  };
  Spoken speak(std::string_view request);

 private:
  const Answer answer_;
  std::string_view body_;
  WebAnswer given_;
};

}  // namespace server
