#include "server/wire/host.h"

#include <set>

namespace server {

Host::Host(GameServer& server, std::vector<int> webPorts, std::vector<int> gamePorts) : server_(server) {
  for (const int port : std::set<int>(webPorts.begin(), webPorts.end())) {
    web_.push_back(std::make_unique<WebPort>(
        loop_, port, [this](const Receipt& r) { server_.goneOut(r); }, [this](const Receipt& r) { server_.unread(r); },
        [this](WebPort::Name name, const WebRequest& request) { return answer(name, request); }));
  }
  for (const int port : std::set<int>(gamePorts.begin(), gamePorts.end())) {
    game_.push_back(std::make_unique<GamePort>(loop_, port, server_));
  }
}

void Host::run() {
  loop_.run([this] { server_.endRound(); });
}

WebAnswer Host::answer(WebPort::Name name, const WebRequest& request) {
  WebAnswer answer = server_.web(request);
  for (const auto& port : game_) {
    if (answer.close) port->closeWhenSent(answer.close);
    if (answer.order == WebAnswer::Order::DropAll) port->dropAll();
    if (answer.order == WebAnswer::Order::Refuse) port->refuse(answer.refuseMs);
    if (answer.order == WebAnswer::Order::Accept) port->accept();
  }
  for (const auto& port : web_) {
    if (answer.order == WebAnswer::Order::DropAll) port->dropAll(name);
  }
  return answer;
}

}  // namespace server
