#pragma once

#include "core/text/text.h"

// For the names at the left of later systems: "Background" is "Back.", "Strings" stays.
String ShortenWord(const String& word);
