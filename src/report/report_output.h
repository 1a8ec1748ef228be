#pragma once

#include <cstdint>
#include <string>

// What both ways of working share: the settings of the machine, and the files that are left.

// False without a number of that name; the value stays as it was.
bool ReadCrashHandlerSetting(const char16_t* name, uint32_t& value);
uint32_t GetCrashHandlerSetting(const char16_t* name, uint32_t fallback);

// The time that file names and log lines bear: that of the last event, not of writing.
class ReportClock {
public:
    static void Update();
    static std::string Format(const char* pattern); // of strftime, followed by the milliseconds
};

enum class ReportFileKind { Log, Error, Warning, Info };

// A new file for its owner alone, in the current folder, else in the temporary one; -1, after a
// message, when there can be none.
int ReporterFallbackDumpFile(ReportFileKind kind, std::string* path = nullptr);
// In place of any other of that name, but never through a link.
int CreateReportFile(const std::string& path);

enum class MessageKind { Error, Log };

// Written to the log, shown, both or neither, as the settings have it.
[[gnu::format(printf, 2, 3)]] void ReportMessage(MessageKind kind, const char* format, ...);
