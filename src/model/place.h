#pragma once

// Where the player is (`GameUser::getPlace`), as the servers know it.
struct Place {
  enum : int { Loading = -1, Lobby = 0, SlotLoading = 1, VideoPoker = 8, SlotRoom = 9, Elsewhere = 10 };
};
