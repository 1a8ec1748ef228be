#pragma once

#include "platform/types.h"

class GuiApplication;
class String;

// The mark of the only running copy of the program, for CloseHandle at its end. Null when another
// copy runs: it has been given the command line, and this one is to end.
HANDLE CheckSingleCopy(GuiApplication& application, const String& commandLine);
