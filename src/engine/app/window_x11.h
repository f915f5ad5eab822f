#pragma once

// What only X tells of the game's window: whether others cover it, unless a compositor keeps what is covered, and that
// the display has gone.
struct SDL_Window;
union SDL_Event;

namespace engine {

void watchCover(SDL_Window* window);              // from now on SDL_SYSWMEVENT comes
bool isCovered(const SDL_Event& e, bool before);  // after such an event
// Without a display X ends the program in the middle of a frame, where nothing can be taken down in order.
void endWithDisplay();

}  // namespace engine
