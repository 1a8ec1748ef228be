#pragma once

#include "core/text/utf16_string.h"

// Switches for those who look for faults, in the registry below
// "Software\Vellomar Software\VellomarDiagnostics". The user's own go before the machine's.
enum class DiagnosticsGroup {
    Miscellaneous,
    FloatingPoint,
    StartupLog,
    LoggingSettings,
    WindowsOptions,
    CrashHandler,
    MemoryLogging,
    MidiDevices,
    OtherLogging,
};

bool GetDiagnosticsOption(DiagnosticsGroup group, const String& name, bool fallback);
int GetDiagnosticsValue(DiagnosticsGroup group, const String& name, int fallback);
inline int GetDiagnosticsInt(DiagnosticsGroup group, const String& name, int fallback) {
    return GetDiagnosticsValue(group, name, fallback);
}
