#pragma once

// A topic's own figures, from a file in server/rules/, declared in the topic's file by how they are read:
//
//   const Rule kOneIn{"scratch", [](const Figures& f) { return f.object("scratch").atLeast("largestOneIn", 1); }};
//
// and asked for as `kOneIn(c.core)`. Every server reads all of them when it starts. A member that is missing or wrong
// stops it, and so does one that no topic has asked for; the message names file and member. A reader that checks
// figures against the game's data takes a `const GameData&` as well.
#include <memory>
#include <type_traits>

#include "server/core.h"
#include "server/odds/figures.h"

namespace server {

using odds::Figures;

using RuleReader = std::function<std::shared_ptr<const void>(const Figures& file, const GameData& data)>;
size_t listRule(const char* file, RuleReader read);  // gives its number
std::vector<std::shared_ptr<const void>> readRules(const std::string& folder, const GameData& data);

template <class Read>
auto readRule(const Read& read, const Figures& file, const GameData& data) {
  if constexpr (std::is_invocable_v<Read, const Figures&, const GameData&>) {
    return read(file, data);
  } else {
    return read(file);
  }
}

template <class T>
class Rule {
 public:
  template <class Read>
  Rule(const char* file, Read read)
      : number_(listRule(file, [read](const Figures& f, const GameData& data) {
          return std::make_shared<const T>(readRule(read, f, data));
        })) {}
  const T& operator()(const Core& core) const { return *static_cast<const T*>(core.data.rule(number_)); }

 private:
  size_t number_;
};
template <class Read>
Rule(const char*, Read)
    -> Rule<decltype(readRule(std::declval<Read>(), std::declval<Figures>(), std::declval<GameData>()))>;

}  // namespace server
