#include "platform/display/display_watch.h"

#include "platform/session.h"

#include <SDL.h>
#include <SDL_syswm.h>

#include <csignal>
#include <cstdlib>
#include <dlfcn.h>
#include <utility>

namespace {

void (*displayLostHook)() = nullptr;

// No exit routines: they would use the display.
[[noreturn]] void EndProgram() {
    try {
        if (const auto hook = std::exchange(displayLostHook, nullptr)) hook();
    } catch (...) { // what could be kept is kept
    }
    std::_Exit(EXIT_FAILURE);
}

// X calls it from inside any other call, and ends the program when it returns.
int OnConnectionBroken(void*) {
    EndProgram();
}

// Of a library that SDL has loaded; null when it did not need it.
template <typename Function>
Function FindFunction(const char* library, const char* name) {
    void* const loaded = dlopen(library, RTLD_LAZY | RTLD_NOLOAD);
    return loaded ? reinterpret_cast<Function>(dlsym(loaded, name)) : nullptr;
}

void WatchConnection() {
    using Handler = int (*)(void*);
    using Setter = Handler (*)(Handler);
    const auto set = FindFunction<Setter>("libX11.so.6", "XSetIOErrorHandler");
    if (set) set(OnConnectionBroken);
}

// SDL makes a request to quit of SIGTERM, but not of this one.
void WatchTerminal() {
    struct sigaction present = {};
    if (sigaction(SIGHUP, nullptr, &present) == 0 && present.sa_handler == SIG_DFL)
        std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
}

} // namespace

void SetDisplayLostHook(void (*hook)()) {
    displayLostHook = hook;
}

namespace platform {

void WatchDisplay() {
    WatchConnection();
    WatchTerminal();
}

// Wayland only stops answering.
void CheckDisplay(SDL_Window* window) {
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    if (!window || !SDL_GetWindowWMInfo(window, &system)) return;
    if (system.subsystem != SDL_SYSWM_WAYLAND) return;
    const auto getError =
        FindFunction<int (*)(wl_display*)>("libwayland-client.so.0", "wl_display_get_error");
    if (getError && getError(system.info.wl.display) != 0) EndProgram();
}

} // namespace platform
