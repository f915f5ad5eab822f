#pragma once

// A whole game for one session, without a display: a server on free ports, a fresh account, a clock of its own. Nothing
// of it is left afterwards.
#include <cstdint>
#include <memory>
#include <string>

#include "app/quillora_app.h"
#include "app/script/command.h"
#include "app/script/log_watch.h"
#include "app/server_process.h"
#include "engine/app/app.h"

namespace play {

// Bound but not listening: the system hands the port to nobody else, and a server can start on it again and again.
class ReservedPort {
 public:
  ReservedPort();
  ~ReservedPort();
  ReservedPort(const ReservedPort&) = delete;
  int number() const { return number_; }

 private:
  int socket_, number_ = 0;
};

class PrivateGame {
 public:
  // The server's log goes to the folder `out`. `with`: the interruptions that may come up.
  PrivateGame(uint32_t seed, bool tall, const std::string& out, const Words& with = {});
  ~PrivateGame();
  PrivateGame(const PrivateGame&) = delete;
  PrivateGame& operator=(const PrivateGame&) = delete;

  bool restart();                                      // the game ends and starts again with the same account
  void away(float seconds);                            // in the background
  const std::string& fault() const { return fault_; }  // why it does not run; empty: it does

  engine::Headless& game() { return *game_; }
  QuilloraApp& app() { return *app_; }
  LogWatch& log() { return log_; }
  uint32_t seed() const { return config_.seed; }
  ServerProcess& server() { return server_; }
  const std::string& origin() const { return origin_; }  // of the server's web side

 private:
  ReservedPort webPort_, gamePort_;
  const std::string folder_, origin_;
  const std::string serverOption_;
  std::string fault_;
  LogWatch log_;
  ServerProcess server_;
  engine::AppConfig config_;
  std::unique_ptr<QuilloraApp> app_;
  std::unique_ptr<engine::Headless> game_;
};

}  // namespace play
