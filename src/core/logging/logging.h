#pragma once

#include <memory>

#include "core/source_position.h"
#include "core/text/utf16_string.h"

class CompositeLogger;
class DiskFolder;

// The program's own log: where errors, shown messages and debug records go. The program sets it up
// before its application object exists; until then errors go to the standard error output.

// The user's folder for log files.
DiskFolder UserLogFolder();

// Where the program keeps its log files. Without it there are no paths.
void SetLogFolder(const String& path);
const String& DebugLogPath();
const String& ErrorLogPath();
const String& StartupLogPath();

// Reads from the diagnostics options whether anything is logged, which is so by default, and which
// reports write a diagnostic dump too.
void ReadLoggingSettings();
bool IsLoggingOn();

// Each replaces the one before; null for none.
void SetProgramLogger(std::unique_ptr<CompositeLogger> logger);
void SetStartupLogger(std::unique_ptr<CompositeLogger> logger);
CompositeLogger* GetStartupLogger();

enum class DebugCategory {
    Utils,
    Midi,
    Play,
    Gui,
    Draw,
    Music,
    Renotate,
    Score,
    Vellomar,
    Pellux,
    Other,
    Printer,
};
const String& DebugCategoryName(DebugCategory category);

// Goes to the program's logger when the category's switch is on.
void WriteDebugRecord(DebugCategory category, const String& text,
                      SourcePosition where = SourcePosition::Current());
