#pragma once

// The commands of play scripts: a finger, two eyes and a hand on the server's plug.
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/private_game.h"
#include "engine/nodes/node.h"

namespace play {

class Player {
 public:
  using Words = std::vector<std::string>;

  Player(PrivateGame& sitting, std::string out);

  // "" when the line has come true, else what went wrong.
  std::string run(const Words& line);
  void shot(const std::string& file);

 private:
  using Command = std::string (Player::*)(const Words&);
  struct Row {
    Command run;
    size_t least, most;  // words after the command
    const char* usage;
  };
  static const std::map<std::string, Row, std::less<>>& commands();

  std::string scene(const Words& w);
  std::string wait(const Words& w);
  std::string gone(const Words& w);
  std::string tap(const Words& w);
  std::string drag(const Words& w);
  std::string type(const Words& w);
  std::string back(const Words& w);
  std::string away(const Words& w);
  std::string restart(const Words& w);
  std::string slot(const Words& w);
  std::string spin(const Words& w);
  std::string expect(const Words& w);
  std::string coins(const Words& w);
  std::string idle(const Words& w);
  std::string serverFault(const Words& w);
  std::string picture(const Words& w);
  std::string print(const Words& w);

  bool until(const std::function<bool()>& done, double seconds);
  engine::Node* find(const std::string& name, double seconds = 5);
  bool untilFree(const std::function<bool()>& ready, double seconds);  // closes popups that only wait for a tap
  std::string control(const std::string& path);                        // the server's answer, "" when it gives none

  engine::Headless& game() { return sitting_.game(); }

  PrivateGame& sitting_;
  const std::string out_;
};

}  // namespace play
