/*
 * Connects the program's logger with the error hooks and the debug records. SetProgramLogger
 * installs WriteToProgramLogger as the log hook, so errors, messages and assertions arrive there,
 * while WriteDebugRecord goes to the logger directly. Both write under one lock, which also guards
 * the exchange of the logger. Defaults apply until ReadLoggingSettings runs, and SetLogFolder
 * supplies the paths.
 */
#include "core/logging/logging.h"

#include <map>
#include <utility>

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/logging/crash_handler.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/errors.h"
#include "core/logging/file_logger.h"
#include "core/logging/logger.h"
#include "core/system/critical_section.h"

namespace {

struct LogPaths {
    String debug;
    String error;
    String startup;
};
LogPaths g_paths;

// Plain values, read once: looking them up while a record is written could need the log itself.
struct LoggingSettings {
    bool isOn = true;
    bool dumpsErrors = false;
    bool dumpsMessages = false;
} g_settings;

std::unique_ptr<CompositeLogger> g_program;
std::unique_ptr<CompositeLogger> g_startup;

// MIDI threads report errors too.
CriticalSection& Lock() {
    // Made at first use, so it does not depend on the order in which static objects are set up.
    static CriticalSection lock;
    return lock;
}

// Indexed by LogKind, so the order must match.
constexpr String kKindNames[] = {u"debug"_s, u"message"_s, u"error"_s, u"assertion"_s};

// Indexed by DebugCategory, so the order must match.
constexpr String kCategoryNames[] = {
    u"utils"_s,    u"midi"_s,  u"play"_s,     u"gui"_s,    u"draw"_s,  u"music"_s,
    u"renotate"_s, u"score"_s, u"vellomar"_s, u"pellux"_s, u"other"_s, u"printer"_s,
};

// An assertion that fails once often fails thousands of times.
String WithoutRepeats(const String& text, SourcePosition where) {
    // Counted by place, not by text; the file's pointer is compared, not its characters. The
    // caller must hold Lock().
    static std::map<std::pair<const char*, int>, int> failures;
    const int count = ++failures[{where.file, where.line}];
    // Empty means that nothing is to be written: the first failure at a place passes unchanged,
    // the second gets the note, the third and later ones end here.
    if (count > 2) return String();
    return count == 2 ? text + u" (again; further repeats are suppressed)" : text;
}

void WriteToProgramLogger(LogKind kind, const String& text, SourcePosition where) {
    // Comes before the check of isOn and before the lock, so a dump is written even with logging
    // off, and the lock is not held meanwhile.
    if ((kind == LogKind::Error && g_settings.dumpsErrors) ||
        (kind == LogKind::Message && g_settings.dumpsMessages))
        WriteDiagnosticDump();
    if (!g_settings.isOn) return;
    const CriticalSectionLock lock(Lock());
    const String line = kind == LogKind::Assertion ? WithoutRepeats(text, where) : text;
    // An empty line from a text that has characters is a suppressed repeat; a text that was empty
    // to begin with is still written.
    if (g_program && (line.IsNotEmpty() || text.IsEmpty()))
        g_program->Log(where, kKindNames[static_cast<int>(kind)], line);
}

} // namespace

DiskFolder UserLogFolder() {
    const DiskFolder data = DiskFolder::GetSpecialFolder(SpecialFolder::ApplicationData);
    return DiskFolder(DiskFolder(data, u"Vellomar Software"), u"Logs");
}

void SetLogFolder(const String& path) {
    const DiskFolder folder(path);
    g_paths = {DiskFile(folder, u"debug.log").GetPath(), DiskFile(folder, u"error.log").GetPath(),
               DiskFile(folder, u"Startup.log").GetPath()};
}

const String& DebugLogPath() {
    return g_paths.debug;
}
const String& ErrorLogPath() {
    return g_paths.error;
}
const String& StartupLogPath() {
    return g_paths.startup;
}

void ReadLoggingSettings() {
    g_settings.isOn = GetDiagnosticsOption(DiagnosticsGroup::LoggingSettings, u"Logging", true);
    constexpr auto kWindows = DiagnosticsGroup::WindowsOptions;
    g_settings.dumpsErrors = GetDiagnosticsOption(kWindows, u"DumpErrorCalls", false);
    g_settings.dumpsMessages = GetDiagnosticsOption(kWindows, u"DumpUserCalls", false);
}

bool IsLoggingOn() {
    return g_settings.isOn;
}

void SetProgramLogger(std::unique_ptr<CompositeLogger> logger) {
    const CriticalSectionLock lock(Lock());
    // A null hook sends errors back to standard error.
    SetLogHook(logger ? WriteToProgramLogger : nullptr);
    // The old logger is destroyed while the lock is held, so no record is being written to it.
    g_program = std::move(logger);
}

void SetStartupLogger(std::unique_ptr<CompositeLogger> logger) {
    g_startup = std::move(logger);
}
// The pointer is good only until the next SetStartupLogger.
CompositeLogger* GetStartupLogger() {
    return g_startup.get();
}

const String& DebugCategoryName(DebugCategory category) {
    return kCategoryNames[static_cast<int>(category)];
}

void WriteDebugRecord(DebugCategory category, const String& text, SourcePosition where) {
    const String& name = DebugCategoryName(category);
    if (!g_settings.isOn || !IsLogCategoryOn(name)) return;
    const CriticalSectionLock lock(Lock());
    if (g_program) g_program->Log(where, name, text);
}
