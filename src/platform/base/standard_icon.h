#pragma once

struct CursorObject;

namespace platform {

// The 32 x 32 picture of an IDI_ number, as message boxes show it.
CursorObject DrawStandardIcon(int number);

} // namespace platform
