#pragma once

#include "core/text/utf16_string.h"

#include <optional>

// "Capo 3", "capo on 3rd fret" or "Capo III": the fret. "No capo" and "senza capo" are fret 0.
// Nothing for other texts, "Da Capo" among them.
std::optional<int> ReadCapo(const String& text);
