/*
 * Turns a resource id into text. The registered finder supplies it, ReplaceAppName then works on
 * it, and the String constructors put their arguments in last, through FillIn. Because of that
 * order, an argument goes in exactly as the caller gave it.
 */
#include "core/resources/res_id.h"

#include "core/text/string_list.h"

namespace {

ResourceTextFinder g_finder = nullptr;

// Puts the arguments for "%1", "%2" ... in one pass, so that an argument that holds a "%2" itself
// stays as it is. The longest number that names an argument counts: "%12" is the twelfth, or the
// first and a 2.
String FillIn(const String& text, const String* const* arguments, int count) {
    String result;
    int copied = 0;
    for (int i = 0; i < text.Length(); ++i) {
        if (text.Chars()[i] != u'%') continue;
        int number = 0;
        int chosen = 0;
        int end = i + 1;
        // Stopping once `number` reaches `count` also keeps it from overflowing on long rows of
        // digits. With two arguments, "%12" takes the 1, finds 12 too large and leaves the 2 as
        // text.
        for (int at = i + 1; IsDigitChar(text.At(static_cast<unsigned>(at))) && number < count;
             ++at) {
            number = number * 10 + (text.Chars()[at] - u'0');
            if (number < 1 || number > count) break;
            chosen = number;
            end = at + 1;
        }
        // "%0", "%x" and a number above the count choose nothing, so the mark stays in the text.
        if (!chosen) continue;
        result += TextRef(text.Chars() + copied, i - copied);
        result += *arguments[chosen - 1];
        copied = end;
        i = end - 1;
    }
    // A replaced mark ends at 2 or later, so 0 means that nothing was replaced.
    if (!copied) return text;
    result += TextRef(text.Chars() + copied, text.Length() - copied);
    return result;
}

} // namespace

void SetResourceTextFinder(ResourceTextFinder finder) {
    g_finder = finder;
}

String ResId::GetString() const {
    return g_finder ? g_finder(*this).ReplaceAppName() : String();
}

String::String(const ResId& id) : String(id.GetString()) {}

String::String(const ResId& id, const String& first) : String() {
    const String* const arguments[] = {&first};
    *this = FillIn(id.GetString(), arguments, 1);
}

String::String(const ResId& id, const String& first, const String& second) : String() {
    const String* const arguments[] = {&first, &second};
    *this = FillIn(id.GetString(), arguments, 2);
}

String::String(const ResId& id, const StringList& list) : String() {
    TVAList<const String*> arguments(list.Count());
    for (const String& each : list)
        arguments.Append(&each);
    *this = FillIn(id.GetString(), arguments.begin(), arguments.Count());
}
