#pragma once

#include "layout/layout_source.h"
#include "layout/system_step.h"
#include "score/signatures/special_barline.h"

class BarSpacing;

// What may come after a bar.
enum AfterBar : int {
    SystemContinues = 1,
    SystemEnds = 2,
    PageEnds = 4,
    Anything = SystemContinues | SystemEnds | PageEnds,
};
// As the user chose for the part.
int AllowedAfter(const BarSpacing& bar, const LayoutSource& source);

// Before a bar at which the staves begin anew in the middle of a system; 0: they go on.
int GapBefore(const LayoutSource& source, int bar);

// Whether a stave has one sign for repeated bars on this bar and the next one.
bool IsInRepeatSign(const LayoutSource& source, int bar);

bool EndsWith(const Music& music, int bar, BarlineType barline);
// Whether the bar's number does not count and it is shorter or longer than others, as an upbeat.
bool IsIrregular(const Music& music, int bar);

// Whether there is an event after the step at which the part is to begin a line.
bool SuitsSystemBreak(const LayoutSource& source, const SystemStep& step);
