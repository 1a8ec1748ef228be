#pragma once

#include "core/text/text.h"

class Bar;
class Music;
class PerformanceOrder;

// Tells why the repeats of a score may be played otherwise than its author thinks: what playback
// cannot follow, and what it doesn't look at.
class RepeatStructureReport {
public:
    RepeatStructureReport(const Music& music, const PerformanceOrder& order)
        : music_(music), order_(order) {}

    void Check();
    const String& GetText() const { return text_; } // a line for each finding

private:
    void CheckBar(const Bar& bar, int index);

    const Music& music_;
    const PerformanceOrder& order_;
    String text_;
};
