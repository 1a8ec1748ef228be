#pragma once

#include "core/text/utf16_string.h"

class StringList;

// Starts a program that goes on by itself, found as the command line finds programs; no shell reads
// the arguments. False when it cannot be started.
bool StartProgram(const String& program, const StringList& arguments);

// Opens a file or web address in the program that the desktop has for it.
bool OpenInDesktop(const String& fileOrUrl);
