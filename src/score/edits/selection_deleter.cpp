/*
 * Deletes single selected objects, or the content, bars or staves of a selected passage.
 * DeleteObjects takes the first entry of the selection again and again; Delete chooses by type
 * what happens to it and leaves chords and rests to DeleteNotes. A passage is split into its
 * partial bars, which ClearPart empties within their limits, and the whole bars between them,
 * which are emptied or removed from the score. The selection is cleared before whole bars or
 * staves go.
 */
#include "score/edits/selection_deleter.h"

#include "score/bar.h"
#include "score/bar_editor.h"
#include "score/beam_groups.h"
#include "score/changed_bars.h"
#include "score/chord_editor.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/lines/slur.h"
#include "score/music.h"
#include "score/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "score/stave_state.h"
#include "score/system_stave.h"

#include <algorithm>

SelectionDeleter::SelectionDeleter(Music& music, const EditContext& edit)
    : music_(music), selection_(music.GetSelectionList()), edit_(edit) {}

void SelectionDeleter::DeleteObjects() {
    struct Kept {
        StaveBase* stave;
        Bar* bar;
        std::shared_ptr<Item> item;
    };
    std::vector<Kept> kept;
    // The loop ends because each round takes its entry out of the selection. The entry is copied
    // first, as the pointer leads into the list that changes.
    while (const Selection* first = selection_.GetFirst(edit_)) {
        Selection entry(*first);
        Item* const item = entry.IsBarItem() ? entry.GetItem() : nullptr;
        // Keeps the item alive when its bar lets go of it, since the entry is still used
        // afterwards.
        const std::shared_ptr<Item> held =
            item && entry.GetBar() ? entry.GetBar()->Items().Share(item) : nullptr;
        Delete(entry);
        selection_.RemoveItem(*entry.GetObject(), edit_);
        // A chord that is still in a bar lost only some of its parts or became a rest.
        if (held && held->TypeId() == TypeCode::NoteRest && held->GetBar())
            kept.push_back({entry.GetStave(), entry.GetBar(), held});
    }
    // Selected again only after the loop, which would otherwise meet these chords once more and
    // not end. The bar is asked for again, as a later deletion may have taken the chord away.
    for (const Kept& each : kept)
        if (each.item->GetBar()) selection_.AddItem(*each.stave, *each.bar, *each.item, 0, edit_);
}

void SelectionDeleter::Delete(Selection& entry) {
    Editable& object = *entry.GetObject();
    const int type = object.TypeId();
    const auto removeFrom = [&](auto& groups) {
        for (int i = 0; i < groups.Count(); ++i)
            if (&groups[i] == &object) return groups.RemoveAt(i, edit_);
    };
    if (type == TypeCode::Barline) return removeFrom(music_.GetInstruments().GetBarlines());
    if (type == TypeCode::Bracket) return removeFrom(music_.GetInstruments().GetBrackets());
    if (type == TypeCode::Instrument) {
        // The instrument itself stays; only the names whose bits are in the mask become empty.
        for (const Instrument::NameKind name : {Instrument::FullName, Instrument::ShortName})
            if (entry.GetMask().Test(name))
                static_cast<Instrument&>(object).SetName(name, String(), edit_);
        return;
    }
    if (!entry.IsBarItem() || !entry.GetBar()) return;

    Item& item = *entry.GetItem();
    if (type == TypeCode::NoteRest) return DeleteNotes(entry, static_cast<NoteRest&>(item));
    const BarEditContext context = entry.GetBar()->Context(edit_);
    // If shape points were selected, only they go and the slur stays.
    if (type == TypeCode::Slur &&
        static_cast<Slur&>(item).RemoveSelectedShapePoints(entry.GetMask(), context))
        return;
    entry.GetBar()->RemoveItem(item, edit_);
}

// A chord without notes stays as a rest; what was a rest goes.
void SelectionDeleter::DeleteNotes(Selection& entry, NoteRest& noteRest) {
    Bar& bar = *entry.GetBar();
    bool isWhole = noteRest.IsRest();
    // A grace chord leaves no rest. With two notes and both selected it goes as a whole; with one
    // of them selected, the chord editor takes out just that note.
    if (noteRest.IsGraceNote() && !isWhole) {
        isWhole = true;
        for (int i = 0; i < noteRest.NoteCount(); ++i)
            isWhole = isWhole && entry.GetMask().Test(NoteRestPart::Notes + i);
    }
    if (!isWhole) {
        const StaveState state = static_cast<const Stave&>(*entry.GetStave())
                                     .GetPartStateBefore(edit_, bar.GetIndex(), noteRest);
        ChordEditor(noteRest, entry.GetMask(), state, bar.Context(edit_)).DeleteParts();
        return;
    }
    // Place and voices are noted before the removal, to find the next chord, whose beams may have
    // hung on this one.
    const auto after = static_cast<int16_t>(noteRest.Position() + 1);
    const uint8_t voices = noteRest.Voices();
    bar.RemoveItem(noteRest, edit_);
    if (NoteRest* const next = bar.FindNoteRestItem(after, voices))
        BarEditor(bar, music_.GetMeter(bar.GetIndex()), edit_).UpdateBeams(*next);
}

// --- Passages ---

void SelectionDeleter::ClearPart(const SelectionRange& range, int barIndex, int16_t from,
                                 int16_t to) const {
    const BeamGroups& meter = music_.GetMeter(barIndex);
    // Only a range up to the very end of the bar counts as whole; a start at 0 or before it is the
    // beginning.
    const bool isWhole = from <= 0 && to == kBarEnd;
    const auto clear = [&](StaveBase& stave, bool hasNotes) {
        BarEditor editor(*stave.GetBarAt(barIndex), meter, edit_);
        if (isWhole)
            editor.ClearVoices(hasNotes, true, kAllVoices);
        else
            editor.DeleteRange({hasNotes, true}, from, to);
    };
    for (int number : range.FilteredStaves(music_, edit_)) {
        if (number == Music::kSystemStaveNumber)
            clear(music_.GetSystemStave(), false);
        else
            clear(music_.GetStaveAt(number), true);
    }
}

void SelectionDeleter::DeletePassage(What what) {
    const SelectionRange range = selection_.GetRange();
    int first = range.GetStartBar();
    int last = std::min(range.GetEndBar(), music_.GetNumBars());
    if (what == What::Content)
        edit_.Changes().SetEditedRange(std::make_shared<const SelectionRange>(range));
    const bool startsInside = range.GetStartSr() > 0;
    const bool endsInside = range.GetEndSr() != kBarEnd;
    if (first == last && (startsInside || endsInside))
        return ClearPart(range, first, range.GetStartSr(), range.GetEndSr());

    // With bars 3 to 6, both ends inside, bars 3 and 6 are cleared in part, and first and last
    // become 4 and 5. With bars 3 to 4 they become 4 and 3, and nothing whole is left.
    if (startsInside) ClearPart(range, first++, range.GetStartSr(), kBarEnd);
    if (endsInside) ClearPart(range, last--, 0, range.GetEndSr());
    if (what == What::WithBars && first <= last) {
        selection_.Clear(edit_);
        return music_.DeleteBars(first, last - first + 1, edit_);
    }
    for (int bar = first; bar <= last; ++bar)
        ClearPart(range, bar, kBarStart, kBarEnd);
}

void SelectionDeleter::DeleteStavesOfPassage() {
    // Pointers are collected first because stave numbers shift with each removal. Negative
    // numbers, such as that of the system stave, are left out.
    std::vector<Stave*> staves;
    for (int number : selection_.GetRange().FilteredStaves(music_, edit_))
        if (number >= 0) staves.push_back(&music_.GetStaveAt(number));
    selection_.Clear(edit_);
    for (Stave* stave : staves) {
        if (!music_.ContainsStave(*stave)) continue; // it went with its instrument
        Instrument* const instrument = stave->GetInstrument();
        // The instrument goes if no stave of it is outside the passage. If both staves of one are
        // selected, the first round removes the instrument and the second finds its stave gone.
        const bool isWhole =
            instrument && std::all_of(music_.Staves().begin(), music_.Staves().end(),
                                      [&](const std::shared_ptr<Stave>& each) {
                                          return each->GetInstrument() != instrument ||
                                                 std::find(staves.begin(), staves.end(),
                                                           each.get()) != staves.end();
                                      });
        if (isWhole)
            music_.GetInstruments().Remove(*instrument, edit_);
        else
            music_.RemoveStave(*stave, edit_);
    }
}
