/*
 * Turns names of note values into codes and back by their place in one table, so the order of the
 * names must not change.
 */
#include "exchange/musicxml/note_value_names.h"

#include "core/text/text.h"

#include <algorithm>
#include <iterator>

static constexpr const WChar* kNames[] = {u"256th", u"128th",  u"64th",    u"32nd",
                                          u"16th",  u"eighth", u"quarter", u"half",
                                          u"whole", u"breve",  u"long"};
static constexpr int kFirst = 2;

int FindNoteValue(const String& name) {
    int value = kFirst;
    for (const WChar* const each : kNames) {
        if (name.Equals(each)) return value;
        ++value;
    }
    return 0;
}

// Codes beyond the table give its nearest end: 20 gives "long".
String GetNoteValueName(int code) {
    return kNames[std::clamp(code - kFirst, 0, static_cast<int>(std::size(kNames)) - 1)];
}
