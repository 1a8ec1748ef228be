#pragma once

namespace platform {

// How many pixels the user's desktop gives to what has one on an ordinary screen: 1 to 4, in
// quarters.
double DesktopScale();

// There places and sizes of windows count what a pixel of an ordinary screen takes; elsewhere the
// pixels of the screen.
bool IsOnWayland();

} // namespace platform
