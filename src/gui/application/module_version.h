#pragma once

#include "core/text/utf16_string.h"
#include "platform/types.h"

// The version that a library or program carries; all 0 when it has none.
struct ModuleVersion {
    int major = 0;
    int minor = 0;
    int third = 0;
    int build = 0;

    int GetNumber() const { return major * 1000 + minor * 100 + third * 10; }
    String GetText(bool withBuild) const; // "4.1.2 build 7"
    // As people say it: 4, 4.1, 4.12 for 4.1.2, but 4.10.0.
    String GetShortText() const;
};

ModuleVersion GetModuleVersion(HMODULE module); // null: the program
ModuleVersion GetModuleVersion(const String& path);

int GetProcessorCount();
