#pragma once

// The popups of this folder, for registerPopups.
//
//   "scratch"                   the cards that cost gems
//   "scratchCoupon" pay         the card of a gift, and what it is worth
#include "ui/popups.h"

const std::vector<PopupEntry>& minigamePopups();
