#pragma once

#include "core/text/text.h"

// The codes of the scanning program become those of the score's texts.
String ConvertScanText(const String& text, int version);
// "mf" and its like are written with the signs of the music font.
String WithDynamicSigns(const String& text);
