#pragma once

// The tables of the script language. A topic adds to them from a file of its own in this folder, and is known by being
// there:
//
//   Fault deal(Player& p, const Words& w) { … }
//   const Commands kCommands{{"deal [HAND]", deal}};
//   const SceneName kScene{"poker", runs<VideoPokerScene>};
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace play {

class Player;
using Words = std::vector<std::string>;
using Fault = std::string;  // what went wrong; empty: the line has come true

struct Command {
  // For `sound` and `took`, which ask what happened since the last line that acts, and in the last one that acts or
  // waits.
  enum Kind { Acts, Waits, Looks };

  // The name (one or two words in lower case), then the arguments: "server late SECONDS", "wait NAME [SECONDS]".
  std::string_view usage;
  Fault (*run)(Player& player, const Words& arguments);
  Kind kind = Acts;

  Words name() const;
  bool takes(size_t arguments) const;
};

struct Commands {
  Commands(std::initializer_list<Command> commands);
  static const Command* find(const Words& line);  // the longest name that the line begins with; null: none
};

struct SceneName {  // for `scene NAME`
  SceneName(std::string_view name, bool (*runs)());
  static bool (*find(std::string_view name))();
};

double number(const Words& w, size_t at, double otherwise = 0);  // throws std::invalid_argument for any other word

}  // namespace play
