#pragma once

#include "platform/types.h"

// The wheel was tilted, or fingers moved sideways: as WM_MOUSEWHEEL, positive to the right.
constexpr UINT WM_MOUSEHWHEEL = 0x020E;
