/*
 * Converts the library's path from UTF-8 for LoadLibrary, then makes the loaded module the
 * resource library.
 */
#pragma once

#include "core/text/utf16_string.h"
#include "platform/base.h"
#include "support/program_folder.h"

// The editor's texts, menus and dialogs.
inline HMODULE LoadProgramResources() {
    return LoadLibrary(String::FromUtf8(ProgramFile("Resources/Resources.dll").c_str()).Chars());
}

inline void UseProgramResources() {
    UseResourceLibrary(LoadProgramResources());
}
