#include "engine/app/window_x11.h"

#include <SDL.h>
#include <SDL_syswm.h>

#include <csignal>
#include <cstdlib>

#include "engine/io/store.h"

namespace engine {

void watchCover(SDL_Window* window) {
  SDL_SysWMinfo info{};
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
  Display* display = info.info.x11.display;
  XWindowAttributes now;
  if (XGetWindowAttributes(display, info.info.x11.window, &now) == 0) return;
  XSelectInput(display, info.info.x11.window, now.your_event_mask | VisibilityChangeMask);
  SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
}

void endWithDisplay() {
  std::signal(SIGPIPE, [](int) {});  // a write to it fails instead; a browser started from here would inherit SIG_IGN
  XSetIOErrorHandler([](Display*) -> int {
    store().flush();
    std::_Exit(EXIT_FAILURE);
  });
}

bool isCovered(const SDL_Event& e, bool before) {
  const SDL_SysWMmsg& told = *e.syswm.msg;
  if (told.subsystem != SDL_SYSWM_X11 || told.msg.x11.event.type != VisibilityNotify) return before;
  return told.msg.x11.event.xvisibility.state == VisibilityFullyObscured;
}

}  // namespace engine
