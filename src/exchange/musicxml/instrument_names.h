#pragma once

#include "core/text/utf16_string.h"

// The name of an instrument in the words of the catalogue: Italian scores have "Viole", German ones a
// "Klarinette in A". A player who has a solo plays the same instrument.
String TranslateInstrumentName(const String& name);
