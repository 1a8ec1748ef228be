#pragma once

#include "platform/types.h"

namespace platform {

struct KeyboardKey;

// The key in the place that SDL reports, null for one that the platform does not know.
const KeyboardKey* KeyOfScancode(int sdlScancode);
// The key code by what the user's layout has on that key: letters and the signs that shortcuts use
// go by their character, all others by their place.
BYTE KeyCodeOf(const KeyboardKey& place, int sdlKeycode);

} // namespace platform
