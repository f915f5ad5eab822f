#pragma once

// A store that is paid with nothing. Purchases stay on disk until the game has finished them, as a real store keeps
// them.
#include <deque>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/timers.h"
#include "platform/platform.h"

namespace platform {

class TestStore final : public Billing {
 public:
  bool start(const Texts& developerInfo, Result r) override;
  void pay(const Texts& product) override;
  void finish(const std::string& orderOrToken) override;
  std::string unfinished() override;  // each in turn, then the oldest again

  // The next payment ends so, and the ones after it in order; without any, payments succeed.
  void answerNext(int code, std::string text) { answers_.emplace_back(code, std::move(text)); }

 private:
  void sell(const Texts& product);

  Result result_;
  std::deque<std::pair<int, std::string>> answers_;
  int count_ = 0;
  std::string offered_;  // order id that `unfinished` gave last
  engine::Timers timers_;
};

}  // namespace platform
