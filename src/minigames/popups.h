#pragma once

// The popups of this folder, for registerPopups.
//
//   "scratch"                   the cards that cost gems
//   "scratchCoupon" pay, coin   the card of a gift: what it is worth, and the balance that this makes
#include "ui/popups.h"

const std::vector<PopupEntry>& minigamePopups();
