#pragma once

// Whether other windows cover the game's. X tells of it, unless a compositor keeps what is covered.
struct SDL_Window;
union SDL_Event;

namespace engine {

void watchCover(SDL_Window* window);              // from now on SDL_SYSWMEVENT comes
bool isCovered(const SDL_Event& e, bool before);  // after such an event

}  // namespace engine
