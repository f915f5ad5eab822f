#pragma once

// Runs lines of the script language against one private game, and offers the commands what they all need.
#include <functional>
#include <initializer_list>
#include <random>
#include <set>
#include <string>
#include <utility>

#include "app/script/command.h"
#include "app/script/private_game.h"
#include "base/json.h"
#include "engine/nodes/node.h"

namespace play {

class Player {
 public:
  using Words = play::Words;
  using Query = std::initializer_list<std::pair<std::string_view, std::string>>;

  Player(PrivateGame& session, std::string out);  // `out`: where pictures go

  Fault run(const Words& line);

  // ---- for the commands; seconds are game time ----
  PrivateGame& session() { return session_; }
  engine::Headless& game() { return session_.game(); }
  bool until(const std::function<bool()>& done, double seconds);
  void idle(double seconds);
  engine::Node* find(const std::string& name, double seconds = 5);  // null: it has not come
  std::string outFile(const std::string& name) const;
  std::mt19937& dice() { return dice_; }  // seeded; the game's own generator is left alone

  // Calls the server's "/control/PAGE" for the player who is signed in.
  Fault control(std::string_view page, Query query = {}, jsonw::Document* answer = nullptr);

  void startStopwatch() { started_ = engine::nowMs(); }  // for a command that prepares before it acts
  double took() const { return took_; }
  const std::set<std::string>& heard() const { return heard_; }

 private:
  PrivateGame& session_;
  const std::string out_;
  std::mt19937 dice_;
  int64_t started_ = 0;
  double took_ = 0;
  std::set<std::string> heard_;
  engine::Listeners listeners_;
};

}  // namespace play
