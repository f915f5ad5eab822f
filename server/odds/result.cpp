/*
 * Small linear scans over one result: cells out of a mask, the first event of a name, the sum of
 * the pays.
 */
#include "server/odds/result.h"

namespace odds {

std::vector<int> listOf(Cells cells) {
  std::vector<int> list;
  // Drops the lowest set bit each time: 0b1010 gives 1, then 3.
  for (; cells; cells &= cells - 1) list.push_back(std::countr_zero(cells));
  return list;
}

const Event* Result::event(std::string_view name) const {
  for (const Event& e : events) {
    if (e.name == name) return &e;
  }
  return nullptr;
}

const Event* Result::happened(std::string_view name) const {
  const Event* e = event(name);
  return e && e->happened ? e : nullptr;
}

int64_t Result::paid() const {
  int64_t sum = 0;
  for (const Pay& p : pays) sum += p.pay;
  return sum;
}

}  // namespace odds
