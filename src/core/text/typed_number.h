#pragma once

#include "core/text/utf16_string.h"

// The number in a field that holds one: half the keyboards write 0,9 for 0.9. Files and lists have
// other uses for the comma and are read by String::ToDouble.
double TypedNumber(const String& text);
