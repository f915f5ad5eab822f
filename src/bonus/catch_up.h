#pragma once

// After an answer that was lost the server may have paid all the same. These ask it what the player has now; in the
// lobby again and again, until it answers. Rooms learn it when they reconnect.

void catchUpOnBalance();
void catchUpOnVaults();  // and on the balance
