/*
 * Reads the first comma as the decimal point unless a point exists.
 */
#include "core/text/typed_number.h"

double TypedNumber(const String& text) {
    const int comma = text.FindFirst(u',');
    if (comma < 0 || text.FindFirst(u'.') >= 0) return text.ToDouble();
    return (text.First(comma) + u'.' + text.Mid(comma + 1)).ToDouble();
}
