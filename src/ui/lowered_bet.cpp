#include "ui/lowered_bet.h"

#include "base/numbers.h"
#include "ui/message_layer.h"

void tellLoweredBet(uint64_t total, uint64_t questLeast) {
  std::string text = "That bet is more than you have.\nWe've lowered it to " + getCurrencyString(total) + " coins.";
  if (total < questLeast) text += "\nThe quest counts bets from " + getCurrencyString(questLeast) + ".";
  showMessage(text);
}
