#pragma once

// What the daily wheel and the scratch cards may pay, from the data that the server and the pictures share.
#include <cstdint>
#include <map>
#include <vector>

struct Prizes {
  struct Card {
    int gem = 0;                  // its price
    std::vector<uint64_t> pay{};  // the largest last
  };
  std::vector<int64_t> wheel{};     // clockwise from the top
  std::map<int, int64_t> second{};  // turns of a run -> what the second segment pays in it
  std::vector<Card> scratch{};

  static const Prizes& all();
};
