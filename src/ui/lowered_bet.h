#pragma once

// A player who cannot pay the bet, but a lower one, plays on with that; the shop is for those who can pay none.
#include <cstdint>

void tellLoweredBet(uint64_t total, uint64_t questLeast = 0);  // `questLeast`: what the running quest counts from
