/*
 * Gives highlights their default colour when they are made, read from older files or reset, and
 * puts them back on their notes without any offset.
 */
#include "score/lines/line_kinds.h"

#include "score/stream/score_in_stream.h"

HighLight::HighLight(int16_t position, uint8_t voices, int32_t duration, LineStyle* style)
    : Line(position, voices, duration, style) {
    SetColour(kDefaultColour, BarEditContext(EditContext(), 0));
}

void HighLight::Read(ScoreInStream& stream) {
    Line::Read(stream);
    // Files from before 8.24 get the default colour, whatever Line::Read has set, so this has to
    // come after it.
    if (!stream.IsFrom(8, 24)) SetColour(kDefaultColour, BarEditContext(EditContext(), 0));
}

// It belongs over its notes, not at the usual height of lines.
void HighLight::ResetPosition(const BitMask192&, const StaveState&, const BarEditContext& context,
                              bool horizontal, bool vertical) {
    if (horizontal) {
        SetDx(0, context);
        SetRhDx(0, context);
    }
    if (vertical) {
        SetDy(0, context);
        SetRhDy(0, context);
    }
}

void HighLight::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Line::ResetDesign(selected, context);
    // Comes after the reset of the base class, so that the highlight ends up with its own colour.
    SetColour(kDefaultColour, context);
}
