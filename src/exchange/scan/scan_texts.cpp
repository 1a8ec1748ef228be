/*
 * Rewrites texts of the scan with the codes that the score's texts use. ConvertScanText goes
 * through the units once: font and size codes take a value with them, ConvertCode handles the
 * other codes below the space, and the rest is copied or dropped. WithDynamicSigns works on the
 * finished text and looks at it as a whole.
 */
#include "exchange/scan/scan_texts.h"

#include "score/text/text_style_change.h"

#include <algorithm>

namespace {

constexpr const WChar* kMusicFont = u"Orlan Text";
constexpr const WChar* kDynamics[] = {u"ppp", u"pp", u"p",  u"mp",  u"mf",  u"f", u"ff", u"fff",
                                      u"fp",  u"sf", u"sfz", u"rfz", u"m", u"r", u"s",  u"z"};

String InMusicFont(const String& text) {
    return FontChange(kMusicFont).GetCode() + text + DefaultFontChange().GetCode();
}

// Codes without a value; empty for those that mean nothing.
String ConvertCode(WChar code) {
    constexpr WChar signs[] = u"yxeqhw.<>"; // note values from 1 on, the last two from 11 on
    if (code >= 1 && code <= 7) return InMusicFont(String(signs[code - 1]));
    // Codes 11 and 12 follow the first seven signs in the array, at 7 and 8.
    if (code == 11 || code == 12) return InMusicFont(String(signs[code - 4]));
    if (code == 10) return NewLineChange().GetCode();
    if (code >= 13 && code <= 18)
        return StyleToggleChange(static_cast<TextToggle>((code - 13) / 2), code % 2 != 0).GetCode();
    return {};
}

} // namespace

String ConvertScanText(const String& text, int version) {
    constexpr WChar kFont = 19; // up to the code behind it
    constexpr WChar kSize = 21;
    constexpr int kUnicodeVersion = 3;
    String converted;
    for (int i = 0; i < text.Length(); ++i) {
        const WChar unit = text.At(i);
        // Older files keep these units as characters.
        const bool isControl = unit >= 127 && unit <= 159 && version >= kUnicodeVersion;
        if (unit == kFont || unit == kSize) {
            const int found = text.FindFirst(unit + 1, i);
            // A value that is not closed runs to the end of the text.
            const int end = found < 0 ? text.Length() : found;
            // A backslash ends the code that is written here, so the value must not contain one.
            const String value = text.Mid(i + 1, end - i - 1).RemoveChar(u'\\');
            converted += TextCodePrefix(unit == kFont ? TextCode::Font : TextCode::Size) + value +
                         u"\\";
            // The loop then steps over the closing code.
            i = end;
        } else if (unit < u' ') {
            converted += ConvertCode(unit);
        } else if (unit == u'\\') {
            converted += kLiteralBackslash;
        } else if (!isControl) {
            converted += unit;
        }
    }
    return converted;
}

String WithDynamicSigns(const String& text) {
    // Only the whole text counts: "mf" changes, "mf dolce" does not.
    const bool isDynamic =
        std::ranges::any_of(kDynamics, [&](const WChar* word) { return text.Equals(word); });
    if (!isDynamic) return text;
    return FontChange(kMusicFont).GetCode() + StyleToggleChange(TextToggle::Italic, false).GetCode() +
           text + DefaultFontChange().GetCode();
}
