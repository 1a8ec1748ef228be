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

double Variable(const char* name) {
    const char* const value = std::getenv(name);
    return value ? std::atof(value) : 0;
}

} // namespace

double DesktopScale() {
    const char* const driver = SDL_GetCurrentVideoDriver();
    if (driver && std::string_view(driver) == "wayland") return 1; // it enlarges windows itself
    const double wanted = std::max(DpiOfXResources() / kOrdinaryDpi, Variable("GDK_SCALE"));
    constexpr double steps = 4;
    return std::clamp(std::round(wanted * steps) / steps, 1.0, 4.0);
}

} // namespace platform
