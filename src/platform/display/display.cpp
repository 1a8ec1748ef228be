/*
 * Creates the program's single display on first use and keeps it for the rest of the run. The
 * environment decides between a native SDL window and one in memory, and the control socket is
 * opened right after.
 */
#include "platform/display/display.h"

#include "platform/display/control_socket.h"
#include "platform/display/headless_display.h"
#include "platform/display/sdl_display.h"

#include <SDL.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string_view>

namespace platform {
namespace {

std::atomic<Display*> theDisplay =
    nullptr; // never destroyed: exit routines still call the platform

Display* OpenDisplay() {
    const char* wanted = std::getenv("VELLOMAR_DISPLAY");
    constexpr std::string_view kHeadless = "headless";
    // Without a desktop the program ends here, so callers of Get need not check for failure.
    if (!wanted || std::string_view(wanted).substr(0, kHeadless.size()) != kHeadless) {
        if (SdlDisplay* native = SdlDisplay::Open()) return native;
        std::fprintf(stderr, "There is no desktop to show a window on.\n");
        std::exit(1);
    }
    SIZE size{};
    constexpr int kLargest = 16384;
    // "headless:1280x720@2" gives 1280 by 720 at factor 2; a missing or unusable size falls back
    // to 1600 by 1000, and the factor is still read.
    bool isGiven = std::sscanf(wanted, "headless:%dx%d", &size.cx, &size.cy) == 2 && size.cx > 0 &&
                   size.cy > 0 && size.cx <= kLargest && size.cy <= kLargest;
    // SDL, which plays the sounds, would take SIGTERM for a window that is to close.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    const char* const scale = std::strchr(wanted, '@');
    const double factor = scale ? std::clamp(std::atof(scale + 1), 1.0, 4.0) : 1;
    return new HeadlessDisplay(isGiven ? size : SIZE{1600, 1000}, factor);
}

} // namespace

Display& Display::Get() {
    if (!theDisplay) {
        // Stored before the socket opens, because its threads call Get and would otherwise open a
        // second display.
        theDisplay = OpenDisplay();
        ControlSocket::OpenIfWanted();
    }
    return *theDisplay;
}

// Asks without opening one, unlike Get.
bool Display::IsOpen() {
    return theDisplay;
}

} // namespace platform
