/*
 * Decides whether an end of an arpeggio goes on to the neighbouring stave, and moves such an end
 * by its stored offset instead of its height. MoveArpeggioEnd takes the outermost heads from
 * FindHeadSpan, asks ReachesNextStave about both directions, and then writes to one of the two
 * places. Heights count upwards, so for the downward question both values are negated.
 */
#include "score/lines/arpeggio_reach.h"

#include "score/bars/bar.h"
#include "score/lines/line.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"

#include <algorithm>

bool ReachesNextStave(int end, int ownHead) {
    constexpr int outsideStave = 160;
    constexpr int pastChord = 96;
    // With ownHead at 40 the limit is 160, as 40 + 96 is less; with 100 it is 196. An end exactly
    // on the limit does not reach.
    return end > std::max(outsideStave, ownHead + pastChord);
}

HeadSpan FindHeadSpan(const Stave& stave, int bar, int16_t position, const PartSelection& part) {
    HeadSpan span;
    if (!stave.GetBarAt(bar)) return span;
    const StaveState& state = stave.GetPartStateAtBar(part, bar, position);
    for (const NoteRest* const chord : FindStandingAt(*stave.GetBarAt(bar), position, part)) {
        if (!chord->HasNotes() || chord->IsGraceNote()) continue;
        // Relies on the notes of a chord being in order from the lowest to the highest.
        const int lowest = state.GetNoteHeight(chord->Notes()[0]);
        const int highest = state.GetNoteHeight(chord->Notes()[chord->NoteCount() - 1]);
        span = {span.isEmpty ? lowest : std::min(span.lowest, lowest),
                span.isEmpty ? highest : std::max(span.highest, highest), false};
    }
    return span;
}

int GetOffsetOnNextStave(const Line& arpeggio, bool isRightEnd, const PartSelection& part) {
    return isRightEnd ? arpeggio.GetSecondSegmentOffset(part).y
                      : arpeggio.GetFirstSegmentOffset(part).y;
}

void MoveArpeggioEnd(Line& arpeggio, bool isRightEnd, int dy, const BarEditContext& context) {
    const Bar& bar = *arpeggio.GetBar();
    const HeadSpan own = FindHeadSpan(static_cast<const Stave&>(bar.GetStave()), bar.GetIndex(),
                                      arpeggio.Position(), context);
    const int y = isRightEnd ? arpeggio.GetRhDy(context) : arpeggio.GetDy(context);
    if (ReachesNextStave(y, own.highest) || ReachesNextStave(-y, -own.lowest)) {
        const int moved = GetOffsetOnNextStave(arpeggio, isRightEnd, context) + dy;
        // The height itself stays as it is, so the end still counts as reaching at the next move.
        const LineOffset offset{0, static_cast<int16_t>(moved)};
        return isRightEnd ? arpeggio.SetSecondSegmentOffset(offset, context)
                          : arpeggio.SetFirstSegmentOffset(offset, context);
    }
    const auto moved = static_cast<int16_t>(y + dy);
    isRightEnd ? arpeggio.SetRhDy(moved, context) : arpeggio.SetDy(moved, context);
}
