#pragma once

// A machine's odds.json, as the texts of its pictures and pay table name it: "x{odds.tier.prizes.7.bets}".
#include <rapidjson/document.h>

#include <string>
#include <vector>

namespace art {

class Odds {
 public:
  explicit Odds(const std::string& machine);
  std::string fillIn(std::string text) const;  // throws Fault at a value that there is not

 private:
  std::vector<double> figures(const std::string& path) const;
  rapidjson::Document odds_;
  std::string fault_;
};

// "3, 4 or 5", or with `before` and `behind` at each figure "x3, x4 or x5".
std::string spoken(const std::vector<double>& figures, const std::string& before = {}, const std::string& behind = {});

}  // namespace art
