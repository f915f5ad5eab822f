#pragma once

// What the recipes in a machine's folder may name: with "@" its colours, its actors and its title, and its odds.
#include <rapidjson/document.h>

#include <functional>
#include <map>
#include <string>

#include "assetc/odds.h"

namespace art {

class Variables {
 public:
  Variables(const rapidjson::Value& record, const std::string& title, Odds odds);
  void fillIn(rapidjson::Document& recipe) const;   // throws Fault at a name that the machine does not have
  static void takeWords(rapidjson::Value& record);  // out of it, those that only recipes use

 private:
  std::string valueOf(const std::string& text, int depth = 0) const;
  std::map<std::string, std::string> values_;
  Odds odds_;
};

void forEachText(rapidjson::Value& v, const std::function<void(rapidjson::Value&)>& visit);
std::pair<std::string, std::string> splitShade(const std::string& text);  // "@roof+30" is "@roof" and "+30"

}  // namespace art
