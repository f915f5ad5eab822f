#pragma once

// Answers the requests of video poker. Cards, bets and stakes come from the stored round, never from a later request.
// A request that finds its own step done gets the same answers again and costs nothing.
#include <map>
#include <string>
#include <vector>

#include "server/poker/advisor.h"
#include "server/poker/round.h"
#include "server/slots/slot_play.h"

namespace poker {

class Dealer {
 public:
  Dealer(server::Core& core, server::SlotPlay& play);

  // The answers as JSON texts, in one transaction; none when the request is refused.
  std::vector<std::string> answer(int64_t user, const jsonw::Value& request);
  // Ends whatever this player has left open: a dealt hand stands, a stake is returned. The caller holds a transaction.
  void settle(server::Account& player);

 private:
  struct Call;
  using Answers = std::vector<server::Json>;  // none: refused

  Answers enterOrLeave(Call& c);
  Answers payTable(Call& c);
  Answers deal(Call& c);
  Answers draw(Call& c);
  Answers stake(Call& c);
  Answers highLow(Call& c);
  Answers collect(Call& c);

  void settle(server::Account& player, Round& round);
  void startRound(Call& c, int hands, int64_t bet, int credits);
  void drawHands(Call& c, int hold);
  const Game* gameOf(int kind) const;
  const Advisor& advisor(const Game& game, int credits);
  int takeCard(std::vector<int>& deck);
  std::vector<int> namedCards(const Call& c);  // that a developer has asked for

  server::Core& core_;
  server::SlotPlay& play_;
  const Rules& rules_;
  std::map<std::pair<int, int>, Advisor> advisors_;  // by kind and the royal's pay; each made when first needed
};

}  // namespace poker
