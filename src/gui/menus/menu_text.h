#pragma once

#include "core/text/utf16_string.h"

// A name as a menu shows it. A single "&" would mark the key that chooses the item.
inline String ToMenuText(const String& name) {
    return name.Replace(u"&", u"&&");
}

// What a menu shows of its text.
inline String FromMenuText(const String& text) {
    String name;
    for (int i = 0; i < text.Length(); ++i) {
        if (text.At(i) == u'&' && ++i == text.Length()) break;
        name += text.At(i);
    }
    return name;
}
