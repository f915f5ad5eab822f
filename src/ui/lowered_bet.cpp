#include "ui/lowered_bet.h"

#include "base/numbers.h"
#include "ui/message_layer.h"

void tellLoweredBet(uint64_t total) {
  showMessage("That bet is more than you have.\nWe've lowered it to " + getCurrencyString(total) + " coins.");
}
