#pragma once

// The machines that play over HTTP: encrypted and signed messages, and a series whose results are asked for one by one.
#include <optional>
#include <string>
#include <string_view>

#include "server/slots/lost_answers.h"
#include "server/slots/slot_play.h"
#include "server/web/message.h"

namespace server {

class HttpSlots {
 public:
  HttpSlots(Core& core, SlotPlay& play, LostAnswers& lost) : core_(core), play_(play), lost_(lost) {}

  // `path` below "/hlimit".
  WebAnswer take(std::string_view path, const WebRequest& request, const std::optional<Fault>& fault);

 private:
  struct Call;
  using Handler = std::string (HttpSlots::*)(Call&);
  static Handler handlerOf(std::string_view path);

  std::string login(Call& c);
  std::string enter(Call& c);
  std::string betChange(Call& c);
  std::string spin(Call& c);
  std::string next(Call& c);
  std::string giveUp(Call& c);
  void finish(Call& c, const std::string& shown, int64_t win, const Bet& bet, int64_t award);
  std::string levelInfo(const Account& a, int64_t award) const;

  Core& core_;
  SlotPlay& play_;
  LostAnswers& lost_;
};

}  // namespace server
