#include "server/wire/web_port.h"

namespace server {
namespace {

constexpr auto kIdle = std::chrono::minutes(5), kUnfinished = std::chrono::minutes(1);
constexpr std::string_view kRefusal = "HTTP/1.1 400 Bad Request\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";

}  // namespace

WebPort::WebPort(Loop& loop, int port, GoneOut goneOut, Answer answer)
    : Port(loop, port, std::move(goneOut)),
      talk_([this, answer = std::move(answer)](const WebRequest& request) { return answer(current_, request); }) {}

bool WebPort::received(Peer& p, std::string_view bytes) {
  static_cast<Client&>(p).in += bytes;
  return work(p.name);
}

bool WebPort::work(Name name) {
  for (auto* client = static_cast<Client*>(find(name)); client && !client->waiting && !client->ending;
       client = static_cast<Client*>(find(name))) {
    const int64_t size = HttpTalk::requestSize(client->in);
    if (size == 0) return true;
    if (size < 0) {
      deliver(name, std::string(kRefusal), {});
      closeWhenSent(name);
      return true;
    }
    const std::string request = client->in.substr(0, static_cast<size_t>(size));
    client->in.erase(0, request.size());
    current_ = name;
    HttpTalk::Spoken spoken = talk_.speak(request);
    const Delivery& d = spoken.answer.delivery;
    if (d.lateMs > 0) {
      client->waiting = true;
      later(d.lateMs, [this, name] {
        if (auto* then = static_cast<Client*>(find(name))) then->waiting = false;
      });
    }
    deliver(name, std::move(spoken.bytes), d);
    if (d.lateMs > 0) later(d.lateMs, [this, name] { work(name); });
    if (spoken.last && d.lateMs == 0) closeWhenSent(name);
  }
  return true;
}

bool WebPort::tooQuiet(const Peer& p, Clock::duration quiet) const {
  const auto& client = static_cast<const Client&>(p);
  return !client.waiting && quiet > (client.in.empty() ? Clock::duration(kIdle) : kUnfinished);
}

}  // namespace server
