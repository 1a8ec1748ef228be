/*
 * Keeps the set of trapping floating-point exceptions in one mask and applies it again on request.
 * FloatingPointInit builds the mask from the diagnostics options and then resets; until it has
 * run, a reset traps nothing.
 */
#include "core/text/floating_point.h"

#include <fenv.h>

#include "core/logging/diagnostics_options.h"
#include "core/logging/logging.h"

namespace {

struct Trap {
    String setting;
    int exception;
    int maskBit; // set in the control word while the exception is ignored
};

const Trap kTraps[] = {{u"Win32Inexact"_s, FE_INEXACT, 0x01},
                       {u"Win32Underflow"_s, FE_UNDERFLOW, 0x02},
                       {u"Win32Overflow"_s, FE_OVERFLOW, 0x04},
                       {u"Win32ZeroDivide"_s, FE_DIVBYZERO, 0x08},
                       {u"Win32InvalidOperation"_s, FE_INVALID, 0x10}};

int g_trapped = 0;

// One record for each new state, however often it is put back.
void LogControlWord() {
    static int logged = -1;
    int word = 0;
    for (const Trap& trap : kTraps) {
        // A set bit means ignored, so with no traps the word is 31.
        if (!(fegetexcept() & trap.exception)) word |= trap.maskBit;
    }
    if (word == logged) return;
    logged = word;
    WriteDebugRecord(DebugCategory::Utils,
                     u"Reset(): Floating point control word set to " + String(word));
}

} // namespace

void FloatingPointInit() {
    g_trapped = 0;
    for (const Trap& trap : kTraps) {
        if (GetDiagnosticsOption(DiagnosticsGroup::FloatingPoint, trap.setting, false))
            g_trapped |= trap.exception;
    }
    FloatingPointReset();
}

void FloatingPointReset() {
    // The default environment masks every exception, and feenableexcept only adds to what is
    // enabled. In the other order the chosen traps would be lost.
    fesetenv(FE_DFL_ENV);
    feenableexcept(g_trapped);
    LogControlWord();
}
