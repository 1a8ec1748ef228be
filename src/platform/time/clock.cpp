// The clock and sleeping.

#include "platform/time.h"

#include <chrono>
#include <thread>

DWORD timeGetTime() {
    // The steady clock doesn't jump when somebody sets the time of day. The cast keeps the low 32
    // bits, so differences between two calls stay right across the wrap if taken as DWORD.
    auto now = std::chrono::steady_clock::now().time_since_epoch();
    return static_cast<DWORD>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}

DWORD GetTickCount() {
    return timeGetTime();
}

// The clock always has its full precision.
UINT timeBeginPeriod(UINT) {
    return 0;
}
UINT timeEndPeriod(UINT) {
    return 0;
}

UINT timeGetDevCaps(TIMECAPS* capabilities, UINT) {
    if (capabilities) *capabilities = {1, 1000000};
    return 0;
}

void Sleep(DWORD milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}
