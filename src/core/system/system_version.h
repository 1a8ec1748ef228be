#pragma once

#include "core/text/utf16_string.h"

// The system that the platform layer presents: the NT family, version 5.1. Defaults and stored
// settings follow from these answers.
constexpr int GetWindowsVersion() {
    return 510;
}
constexpr bool IsWinNT() {
    return true;
}
constexpr bool IsWin9x() {
    return false;
}
constexpr bool IsNTVersionAtLeast510() {
    return IsWinNT() && GetWindowsVersion() >= 510;
}

// The name of that version, as plug-ins know it.
inline constexpr String kSystemVersionText = u"Windows XP"_s;
inline const String& GetSystemVersionText() {
    return kSystemVersionText;
}
inline const String& GetSystemVersionName() {
    return kSystemVersionText;
}
