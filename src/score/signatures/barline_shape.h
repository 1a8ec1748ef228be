#pragma once

#include "score/parts/part_selection.h"

class Music;
class PenStyle;
enum class BarlineType : int32_t;

// The pens that barlines are drawn with, and the widths and gaps that follow from them, in 1/32
// spaces. Looking them up is slow: make one for many barlines.
class BarlinePens {
public:
    BarlinePens(const Music& music, const PartSelection& part);

    // What a barline takes of the line.
    int GetWidth(BarlineType type) const;
    const PenStyle* GetPen(BarlineType type) const;

    const PenStyle* plainPen;
    const PenStyle* doublePen;
    const PenStyle* thickPen;
    const PenStyle* dashedPen;
    int plain;
    int thin; // of the two lines of a double barline
    int thick;
    int dashed;
    int ticks;
    int betweenStaves;
    int dots; // the repeat dots
    int doubleGap;
    int finalGap;
};
