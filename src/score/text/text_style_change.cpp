#include "score/text/text_style_change.h"

#include <cmath>

const WChar* TextCodePrefix(TextCode code) {
    // Indexed by TextCode, so both orders must change together. Text and End have no code of their
    // own and hold empty strings.
    static const WChar* const prefixes[] = {
        u"\\f",   u"\\s",   u"\\B\\", u"\\b\\", u"\\I\\", u"\\i\\",
        u"\\U\\", u"\\u\\", u"\\n\\", u"",      u"",      u"\\$",
    };
    return prefixes[static_cast<int>(code)];
}

static String CodeWithValue(TextCode code, const String& value) {
    return TextCodePrefix(code) + value + u'\\';
}

AtomicTextStyleChange StyleToggleChange(TextToggle toggle, bool on) {
    // Relies on each Off following its On, in TextToggle's order: italic off is 2 + 2 * 1 + 1 = 5,
    // ItalicOff.
    const int code = static_cast<int>(TextCode::BoldOn) + 2 * static_cast<int>(toggle) + !on;
    return {static_cast<TextCode>(code), TextCodePrefix(static_cast<TextCode>(code))};
}

AtomicTextStyleChange NewLineChange() {
    return {TextCode::NewLine, TextCodePrefix(TextCode::NewLine)};
}

AtomicTextStyleChange DefaultFontChange() {
    return FontChange(kStyleFontName);
}

AtomicTextStyleChange FontChange(const String& name) {
    return {TextCode::Font, CodeWithValue(TextCode::Font, name)};
}

AtomicTextStyleChange SizeChange(float size) {
    // Sizes are rounded to whole numbers: 10.5 is written as 11.
    return {TextCode::Size, CodeWithValue(TextCode::Size, String::FromInt(std::lround(size)))};
}

AtomicTextStyleChange WildcardChange(const String& name) {
    return {TextCode::Wildcard, CodeWithValue(TextCode::Wildcard, name)};
}
