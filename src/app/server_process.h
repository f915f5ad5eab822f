#pragma once

// The loopback game server as a child of the game. It ends with the game, whatever ends the game.
#include <sys/types.h>

#include <string>

class ServerProcess {
 public:
  static constexpr char kOnFreePorts[] = "--free-ports";  // an option: instead of the ports in the settings

  // `config`: the settings file it reads; "" the shipped one. Its lines go to `log`. `option`: of its command line.
  ServerProcess(std::string config, std::string log, const char* option = nullptr);
  ~ServerProcess() { end(); }
  ServerProcess(const ServerProcess&) = delete;
  ServerProcess& operator=(const ServerProcess&) = delete;

  bool start();  // returns when it listens; false: it does not
  void end();    // politely
  void kill();   // as a power cut
  bool running() const { return child_ > 0; }

  void useItsPorts() const;  // once started: this program's settings name it from now on

 private:
  void stop(int signal);
  std::string config_, log_;
  const char* option_;
  pid_t child_ = -1;
  int webPort_ = 0, gamePort_ = 0;
};
