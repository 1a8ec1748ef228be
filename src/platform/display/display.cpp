#include "platform/display/display.h"

#include "platform/display/control_socket.h"
#include "platform/display/headless_display.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>

namespace platform {
namespace {

std::atomic<Display*> theDisplay =
    nullptr; // never destroyed: exit routines still call the platform

Display* OpenDisplay() {
    const char* wanted = std::getenv("VELLOMAR_DISPLAY");
    SIZE size{1600, 1000};
    if (wanted) std::sscanf(wanted, "headless:%dx%d", &size.cx, &size.cy);
    constexpr LONG kLargest = 16384;
    if (size.cx <= 0 || size.cy <= 0 || size.cx > kLargest || size.cy > kLargest)
        size = {1600, 1000};
    return new HeadlessDisplay(size);
}

} // namespace

Display& Display::Get() {
    if (!theDisplay) {
        theDisplay = OpenDisplay();
        ControlSocket::OpenIfWanted();
    }
    return *theDisplay;
}

bool Display::IsOpen() {
    return theDisplay;
}

RECT Display::NormalPlace() const {
    SIZE size = Size();
    return {0, 0, size.cx, size.cy};
}

} // namespace platform
