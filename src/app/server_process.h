#pragma once

// The loopback game server as a child of the game. It ends with the game, whatever ends the game.
#include <sys/types.h>

#include <string>
#include <utility>

class ServerProcess {
 public:
  static constexpr char kOnFreePorts[] = "--ports=0,0";  // an option: instead of the ports in the settings

  // `config`: the settings file it reads; "" the shipped one. Its lines go to `log`. `option`: of its command line.
  ServerProcess(std::string config, std::string log, std::string option = "");
  ~ServerProcess() { end(); }
  ServerProcess(const ServerProcess&) = delete;
  ServerProcess& operator=(const ServerProcess&) = delete;

  bool start();        // returns when it listens; false: it does not
  void keepRunning();  // now and then: one that has died starts again, on the same ports, and nobody waits for it
  void end();          // politely
  void kill();         // as a power cut
  bool running() const { return child_ > 0; }

  void useItsPorts() const;  // once started: this program's settings name it from now on
  // What the last start found of the save, told once: "whole", "copied" or "lost", see server/data/save_file.h.
  std::string damage() { return std::exchange(save_, "whole"); }

 private:
  bool launch();
  bool becomesReady();
  void stop(int signal);
  std::string config_, log_, option_, save_ = "whole";
  pid_t child_ = -1;
  int words_ = -1;  // what a starting server says
  int webPort_ = 0, gamePort_ = 0;
};
