#pragma once

// What play scripts may set. A topic declares it in its own file, and it is known by being there.
#include <string>
#include <string_view>

#include "server/core.h"

namespace server {

// `server set NAME VALUE`. Either the topic reads the value when it needs it:
//   const Switch kHand{"hand"};  …  if (const std::string name = kHand.take(core); !name.empty()) …
// or it acts at once, inside a transaction, for the player who is signed in:
//   const Switch kFriends{"friends", [](Core& core, Account& player, const std::string& value) { …; return true; }};
class Switch {
 public:
  using Apply = bool (*)(Core& core, Account& player, const std::string& value);  // false: no such value
  explicit Switch(std::string_view name, Apply apply = nullptr);
  static const Switch* find(std::string_view name);

  std::string value(const Core& core) const;  // "" until it is set, and again after the server's restart
  std::string take(Core& core) const;         // the value, once

  const std::string name;
  const Apply apply;
};

// Something that comes up of its own accord, as the tutorial, an event or an offer. A script is spared it unless it
// says `with NAME`:
//   const Interruption kTutorial{"tutorial"};  …  if (kTutorial.allowed(core)) …
// Several topics may declare the same name.
class Interruption {
 public:
  explicit Interruption(std::string_view name);
  static bool known(std::string_view name);
  bool allowed(const Core& core) const;  // always, in normal play

 private:
  const std::string name_;
};

}  // namespace server
