/*
 * Walks the staves from top to bottom in each bar that the edit respaced, and reports a stave's
 * bar through AddSign where far notes need more room. FindReach measures one stave; the loop
 * carries its reach, its signs and the gap below it on to the next stave, so that each pair of
 * neighbours is compared once.
 */
#include "document/far_notes.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

// In 1/32 spaces.
constexpr int kRoomForSigns = 112;  // a line of words, dynamics or chord names
constexpr int kFarForSystems = 224; // systems stand further apart than staves

// How far a stave and its notes in a bar reach from the middle line.
struct Reach {
    int above = 0;
    int below = 0;
    bool hasFarNotes = false;
};

Reach FindReach(const Stave& stave, int bar) {
    StaveState state = stave.GetPartStateAtBar(PartSelection(), bar);
    // The reach starts at the edge of the stave, so notes inside it add nothing. Without a stave
    // type it starts at 0.
    const int half = state.GetStaveType() ? state.GetStaveType()->Height() / 2 : 0;
    Reach reach{half, half};
    for (const Item* const item : stave.GetBarAt(bar)->Items()) {
        // Notes behind a clef change are measured by the new clef. One at the end of the bar has
        // no notes of this bar behind it.
        if (item->TypeId() == TypeCode::Clef && item->Position() < stave.GetBarAt(bar)->GetLength())
            state = stave.GetPartStateAtBar(PartSelection(), bar, item->Position());
        const auto* chord = As<NoteRest>(item);
        if (!chord || chord->IsRest()) continue;
        reach.above = std::max(reach.above, state.GetNoteHeight(chord->GetTopNote()));
        // Heights below the middle line are negative: a lowest note at -150 reaches 150 down.
        reach.below = std::max(reach.below, -state.GetNoteHeight(chord->Notes()[0]));
    }
    reach.hasFarNotes = std::max(reach.above, reach.below) > half;
    return reach;
}

bool HasSigns(const Bar& bar) {
    const ItemList& items = bar.Items();
    return std::any_of(items.begin(), items.end(), [](const Item* item) {
        return item->IsText() || item->IsLine() || item->NamesChord();
    });
}

} // namespace

void AskRoomForFarNotes(const Music& music, const EditContext& edit, int staveGap) {
    const std::vector<int> bars = edit.Changes().RespacedBars();
    for (const int bar : bars) {
        if (bar < 1 || bar > music.GetNumBars()) continue;
        Reach above; // of the stave before
        bool hasSignsAbove = false;
        int gap = staveGap;
        for (int i = 0; i < music.GetNumStaves(); ++i) {
            const Stave& stave = music.GetStaveAt(i);
            const Reach reach = FindReach(stave, bar);
            const bool hasSigns = HasSigns(*stave.GetBarAt(bar));
            // With 150 below the upper stave and 64 above this one, 214 fits in a gap of 300;
            // signs at either stave make it 326, which doesn't.
            const int needed =
                above.below + reach.above + (hasSigns || hasSignsAbove ? kRoomForSigns : 0);
            const bool meetsStave =
                i > 0 && (reach.hasFarNotes || above.hasFarNotes) && needed > gap;
            // The second test needs no neighbour, so it also covers the first stave, which has
            // only another system or the page edge above it.
            if (meetsStave || std::max(reach.above, reach.below) > kFarForSystems)
                edit.Changes().AddSign(stave, bar);
            above = reach;
            hasSignsAbove = hasSigns;
            // The bar's own gap counts only where it is wider than the general one.
            gap = std::max<int>(staveGap, stave.GetBarAt(bar)->GapBelowStave().Default().size);
        }
    }
}
