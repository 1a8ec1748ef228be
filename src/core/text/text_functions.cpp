/*
 * Splits texts into parts and edits names in place.
 */
#include "core/text/text_functions.h"

#include "core/resources/res_id.h"
#include "texts/core.h"

void SplitText(const String& text, TextRef separators, StringList& parts, bool dropEmpty) {
    parts.Clear();
    if (text.IsEmpty()) return;
    const auto isSeparator = [&](WChar unit) {
        for (int i = 0; i < separators.length; ++i) {
            if (separators.units[i] == unit) return true;
        }
        return false;
    };
    // Running up to and including the length gives "a," its empty last part: start is then 2, the
    // length, and so is end.
    for (int start = 0; start <= text.Length();) {
        int end = start;
        while (end < text.Length() && !isSeparator(text.Chars()[end]))
            ++end;
        if (end > start || !dropEmpty) parts.Append(String(text.Chars() + start, end - start));
        start = end + 1;
    }
}

void StripAfterMarker(String& name) {
    const String marker{ResId(Texts::OfUser)};
    // An empty marker would be found at 0 and cut off the whole name.
    const int at = marker.IsEmpty() ? -1 : name.Find(marker);
    if (at >= 0) name = name.First(at);
}

void MakeLegalFileName(String& name) {
    for (const WChar unit : u"<>:\"/\\|*?"_s)
        name = name.Replace(unit, u' ');
}
