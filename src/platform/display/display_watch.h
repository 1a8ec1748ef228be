#pragma once

struct SDL_Window;

namespace platform {

// From when SDL has opened the desktop's display: its end, and that of the terminal or the session
// that the program was started in, reach the program, which can keep what would be lost.
void WatchDisplay();

// SDL says that the program is to quit. Does not come back when there is no display any more.
void CheckDisplay(SDL_Window* window);

} // namespace platform
