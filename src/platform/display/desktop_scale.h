#pragma once

namespace platform {

// How many pixels the user's desktop gives to what has one on an ordinary screen: 1 to 4, in
// quarters.
double DesktopScale();

} // namespace platform
