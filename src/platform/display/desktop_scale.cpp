#include "platform/display/desktop_scale.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string_view>

#include <dlfcn.h>

namespace platform {
namespace {

constexpr double kOrdinaryDpi = 96;

// The resolution for texts that desktops keep among the X resources; 0 for none. X is there only
// when SDL has loaded it.
double DpiOfXResources() {
    void* const library = dlopen("libX11.so.6", RTLD_LAZY | RTLD_NOLOAD);
    if (!library) return 0;
    const auto open = reinterpret_cast<void* (*)(const char*)>(dlsym(library, "XOpenDisplay"));
    const auto close = reinterpret_cast<int (*)(void*)>(dlsym(library, "XCloseDisplay"));
    const auto read =
        reinterpret_cast<const char* (*)(void*)>(dlsym(library, "XResourceManagerString"));
    void* const display = open && close && read ? open(nullptr) : nullptr;
    double dpi = 0;
    if (const char* const resources = display ? read(display) : nullptr) {
        constexpr std::string_view key = "Xft.dpi:";
        const std::string_view text(resources);
        const size_t at = text.find(key);
        if (at != text.npos) dpi = std::atof(resources + at + key.size());
    }
    if (display) close(display);
    dlclose(library);
    return dpi;
}

// Wayland enlarges what has too few pixels, and says how much with a window that may have more.
double ScaleOnWayland() {
    constexpr int size = 64;
    constexpr Uint32 flags = SDL_WINDOW_HIDDEN | SDL_WINDOW_BORDERLESS | SDL_WINDOW_ALLOW_HIGHDPI;
    SDL_Window* const window = SDL_CreateWindow("", 0, 0, size, size, flags);
    int width = size;
    if (window) SDL_GetWindowSizeInPixels(window, &width, nullptr);
    SDL_DestroyWindow(window);
    return static_cast<double>(width) / size;
}

double Variable(const char* name) {
    const char* const value = std::getenv(name);
    return value ? std::atof(value) : 0;
}

} // namespace

bool IsOnWayland() {
    const char* const driver = SDL_GetCurrentVideoDriver();
    return driver && std::string_view(driver) == "wayland";
}

double DesktopScale() {
    const double wanted = IsOnWayland()
                              ? ScaleOnWayland()
                              : std::max(DpiOfXResources() / kOrdinaryDpi, Variable("GDK_SCALE"));
    constexpr double steps = 4;
    return std::clamp(std::round(wanted * steps) / steps, 1.0, 4.0);
}

} // namespace platform
