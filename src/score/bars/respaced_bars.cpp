/*
 * Decides which items need room among the notes, and marks the bars whose spacing has to follow
 * when a sign changes. The walk goes forward from the changed bar and writes its results into
 * ChangedBars, which does the respacing no earlier than the end of the edit.
 */
#include "score/bars/respaced_bars.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/items/item.h"
#include "score/staves/stave_base.h"
#include "score/text/text_item.h"

#include <algorithm>

bool TakesRoom(const Item& item) {
    switch (item.TypeId()) {
    case TypeCode::NoteRest:
    case TypeCode::LyricItem:
    case TypeCode::ArpeggioLine:
    case TypeCode::Clef:
    case TypeCode::KeySignature:
    case TypeCode::TimeSignature:
    case TypeCode::Transposition:
    case TypeCode::SpecialBarline:
        return true;
    case TypeCode::Text:
        return item.NamesChord() || static_cast<const Text&>(item).IsTimeOfStave();
    default:
        return item.NamesChord();
    }
}

void RespaceAfterSign(const Bar& changed, int type, ChangedBars& changes) {
    changes.AddChangedSigns(changed.GetIndex());
    changes.RedrawFrom(changed.GetIndex()); // notes may stand higher or lower
    // Of the bar before: at its end, a sign takes room behind the barline.
    bool holdsSign = true;
    bool holdsOtherSign = false;
    for (int i = changed.GetIndex() + 1; const Bar* const bar = changed.GetStave().GetBarAt(i);
         ++i) {
        const ItemList& items = bar->Items();
        // A key looks different behind a change of transposition.
        const bool hasSigns = std::any_of(items.begin(), items.end(), [](const Item* item) {
            return item->AffectsStaveStates();
        });
        const bool hasNotes = std::any_of(items.begin(), items.end(),
                                          [](const Item* item) { return item->IsMainRhythm(); });
        // Bars with neither notes nor signs, and no sign in the bar before, keep their spacing.
        if (hasSigns && type != TypeCode::Clef)
            changes.AddChangedSigns(i); // clefs change no widths
        else if (holdsSign || holdsOtherSign || hasSigns || hasNotes)
            changes.AddRespacedBar(i);
        // Ends one bar behind the next sign of this type: after a change in bar 3 with the next
        // sign in 7, bar 8 is still handled.
        if (holdsSign && i > changed.GetIndex() + 1) return;
        holdsSign = bar->FindItem(type, kBarStart, kBarEnd) != nullptr;
        holdsOtherSign = hasSigns;
    }
}
