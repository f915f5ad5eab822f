#pragma once

// One way in which a spin pays: on a line, or off the lines (a negative line).
#include <cstdint>
#include <vector>

#include "base/json.h"
#include "engine/core/ref.h"

class PayData : public engine::Ref {
 public:
  // Lines that are none. What a bonus pays is the machine's business: a jackpot, a wheel, a pick.
  enum OffLine : int { Scatters = -1, Bonus = -2, SecondBonus = -3 };

  static engine::RefPtr<PayData> create(const jsonw::Value* entry);
  bool init(const jsonw::Value& entry);

  int getLine() const { return line_; }
  long long getPos() const { return pos_; }  // bit i: cell i takes part
  uint64_t getPay() const { return pay_; }
  uint64_t getOriPay() const { return oriPay_; }  // before multipliers
  int getMultiply() const { return multiply_; }
  int getFreeGame() const { return freeGame_; }
  int getBucks() const { return bucks_; }
  int getJackpot() const { return jackpot_; }
  void setPay(uint64_t coins) { pay_ = coins; }
  void setBucks(int n) { bucks_ = n; }
  void setJackpot(int n) { jackpot_ = n; }

  const std::vector<int>& getPayPosition() const { return cells_; }  // ascending
  void setPayPosition();                                             // adds those of the mask

  // ---- kept for others: the game itself calls none of these ----
  uint64_t getProg() const { return prog_; }
  void setLine(int line) { line_ = line; }
  void setPos(long long mask) { pos_ = mask; }  // the cells stay
  void setOriPay(uint64_t coins) { oriPay_ = coins; }
  void setMultiply(int n) { multiply_ = n; }
  void setFreeGame(int n) { freeGame_ = n; }
  void setProg(uint64_t n) { prog_ = n; }
  const jsonw::Document& getJson() const { return entry_; }
  const jsonw::Value* getElement(const char* name) const;  // a theme's own member; null when absent

 private:
  int line_ = -1, multiply_ = 0, freeGame_ = 0, bucks_ = 0, jackpot_ = 0;
  long long pos_ = -1;
  uint64_t pay_ = 0, oriPay_ = 0, prog_ = 0;
  jsonw::Document entry_;
  std::vector<int> cells_;
};
