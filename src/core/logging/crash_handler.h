#pragma once

#include "core/text/utf16_string.h"

// Reports a fault of the program: starts the crash-report program, which writes a dump from
// outside; without it, writes a text with the signal, the calls that led there and the loaded
// modules. Then the system's own handling goes on. The program's entry installs it first of all.
void InstallCrashHandler(); // with the program "Report" beside this one
void InstallCrashHandler(const String& reportProgram);

// Where dumps go: made when missing. Empty, as at the start, means the folder for temporary files.
void SetCrashFolder(const String& path);

// Reads what to write from the diagnostics options.
void ReadCrashHandlerSettings();

// Writes a dump of the running program, which goes on. False when there is none.
bool WriteDiagnosticDump();
