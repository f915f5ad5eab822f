#pragma once

// The game server on its ports: everything in one thread, on 127.0.0.1 only.
#include <memory>
#include <vector>

#include "server/game_server.h"
#include "server/wire/game_port.h"
#include "server/wire/loop.h"
#include "server/wire/web_port.h"

namespace server {

class Host {
 public:
  // Ports that are named twice are opened once; 0 takes a free one. Throws std::runtime_error when one is taken.
  Host(GameServer& server, std::vector<int> webPorts, std::vector<int> gamePorts);

  void run();                    // until `stop`
  void stop() { loop_.stop(); }  // any thread, signal handlers too
  int webPort() const { return web_.front()->number(); }
  int gamePort() const { return game_.front()->number(); }

 private:
  WebAnswer answer(WebPort::Name name, const WebRequest& request);

  GameServer& server_;
  Loop loop_;
  std::vector<std::unique_ptr<WebPort>> web_;
  std::vector<std::unique_ptr<GamePort>> game_;
};

}  // namespace server
