#pragma once

// Which floating-point exceptions trap. Drivers of devices and printers may change it, so it is put
// back after calls into them.

// Reads the user's choice, then resets. Called once at start.
void FloatingPointInit();
void FloatingPointReset();
inline void RestoreFloatingPointState() {
    FloatingPointReset();
}
