#pragma once

#include "core/text/text.h"

class StyledString;
struct PartSelection;

// The text with line breaks in place of spaces, so that no line is wider, in 1/32 spaces. A single
// word can be.
String BreakLines(const StyledString& text, int width, const PartSelection& part);
