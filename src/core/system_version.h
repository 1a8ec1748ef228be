#pragma once

#include "core/utf16_string.h"

// The system that the platform layer presents, as plug-ins know it.
inline constexpr String kSystemVersionText = u"Windows XP"_s;
inline const String& GetSystemVersionText() {
    return kSystemVersionText;
}
inline const String& GetSystemVersionName() {
    return kSystemVersionText;
}
