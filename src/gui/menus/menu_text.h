#pragma once

#include "core/text/utf16_string.h"

// A name as a menu shows it. A single "&" would mark the key that chooses the item.
inline String ToMenuText(const String& name) {
    return name.Replace(u"&", u"&&");
}
