#pragma once

// The web listener: one request after the other on connections that stay open.
#include "server/wire/http_talk.h"
#include "server/wire/port.h"

namespace server {

class WebPort : public Port {
 public:
  // `answer` is also told on which connection the request came.
  using Answer = std::function<WebAnswer(Name, const WebRequest&)>;
  WebPort(Loop& loop, int port, GoneOut goneOut, Answer answer);

 private:
  struct Client : Peer {
    std::string in{};
    bool waiting = false;  // for an answer that comes late
  };
  std::unique_ptr<Peer> greet() override { return std::make_unique<Client>(); }
  bool received(Peer& p, std::string_view bytes) override;
  bool tooQuiet(const Peer& p, Clock::duration quiet) const override;
  bool replaceable(const Peer& p) const override { return !static_cast<const Client&>(p).waiting; }
  bool work(Name name);

  Name current_ = 0;
  HttpTalk talk_;
};

}  // namespace server
