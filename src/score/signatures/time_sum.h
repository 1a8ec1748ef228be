#pragma once

#include "core/text/text.h"

// What stands over the line of a time signature when it is typed: "5", "3+2", or "3/8+2/4", whose
// numbers have units of their own.
struct TimeSum {
    String numerator; // in one unit for all: "3+2+2"
    int denominator = 4;
    String top; // as it is shown
    String bottom;
};

// `denominator`: the unit of numbers that tell none.
TimeSum ReadTimeSum(const String& text, int denominator);
