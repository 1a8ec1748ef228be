/*
 * Looks up a named value under its group's registry key, first for the current user and then for
 * the machine, and reads it as a truth value or a number.
 */
#include "core/logging/diagnostics_options.h"

#include "core/settings/registry.h"

namespace {

constexpr String kKey = u"Software\\Vellomar Software\\VellomarDiagnostics\\"_s;
// Indexed by DiagnosticsGroup, so the order here must be that of the enum.
constexpr String kGroups[] = {
    u"Miscellaneous"_s,   u"FloatingPoint"_s,  u"StartupLog"_s,
    u"LoggingSettings"_s, u"WindowsOptions"_s, u"CrashHandler"_s,
    u"MemoryLogging"_s,   u"MidiDevices"_s,    u"OtherLogging"_s,
};

// `value` is to be read only when this answers true; otherwise callers use their fallback.
bool Find(DiagnosticsGroup group, const String& name, RegistryValue& value) {
    const String key = kKey + kGroups[static_cast<int>(group)];
    return Registry::Of(RegistryRoot::CurrentUser).ReadValue(key, name, value) ||
           Registry::Of(RegistryRoot::LocalMachine).ReadValue(key, name, value);
}

} // namespace

bool GetDiagnosticsOption(DiagnosticsGroup group, const String& name, bool fallback) {
    RegistryValue value;
    return Find(group, name, value) ? value.IsTrue() : fallback;
}

int GetDiagnosticsValue(DiagnosticsGroup group, const String& name, int fallback) {
    RegistryValue value;
    return Find(group, name, value) ? value.AsInt() : fallback;
}
