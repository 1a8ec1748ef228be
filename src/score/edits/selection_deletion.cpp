// Deleting what is selected.
#include "score/edits/selection_editor.h"

#include "score/bar.h"
#include "score/bar_editor.h"
#include "score/beam_groups.h"
#include "score/changed_bars.h"
#include "score/edits/item_placer.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/tuplet.h"
#include "score/stave.h"
#include "score/stave_state.h"
#include "score/system_stave.h"
#include "score/text/text_item.h"
#include "score/tuplet_list.h"

#include <algorithm>

namespace {

bool ShowsPartName(const Item& item) {
    if (item.TypeId() != TypeCode::Text) return false;
    const String& text = static_cast<const Text&>(item).GetStyledString().GetText();
    return text.Contains(u"\\$PARTNAME\\") || text.Contains(u"\\$HEADERPARTNAME\\");
}

// Their brackets would stay, with nothing under them.
void RemoveEmptyTuplets(Bar& bar, const TupletList& tuplets, uint8_t voices,
                        const EditContext& edit) {
    for (int i = tuplets.Count() - 1; i >= 0; --i) {
        const TupletSpan& span = tuplets.begin()[i];
        const NoteRest* content = bar.FindNoteRestItem(span.position, voices);
        if (content && content->Position() < span.end) return;
        bar.RemoveItem(*span.tuplet, edit);
    }
}

// An instrument goes with the last of its staves.
void RemoveStaves(Music& music, const StaveSet& numbers, const EditContext& edit) {
    std::vector<Stave*> staves;
    for (int number : numbers)
        if (number >= 0) staves.push_back(&music.GetStaveAt(number));
    const auto goes = [&](const Stave* stave) {
        return std::find(staves.begin(), staves.end(), stave) != staves.end();
    };
    for (Stave* stave : staves) {
        if (!music.ContainsStave(*stave)) continue; // it went with its instrument
        Instrument* const instrument = stave->GetInstrument();
        if (!instrument) {
            music.RemoveStave(*stave, edit);
            continue;
        }
        const std::vector<Stave*> all = instrument->GetStaves();
        if (std::all_of(all.begin(), all.end(), goes)) {
            music.GetInstruments().Remove(*instrument, edit);
        } else {
            instrument->RemoveStave(*stave, edit);
            music.RemoveStave(*stave, edit);
        }
    }
}

} // namespace

void SelectionEditor::Delete(const Deletion& options) {
    if (selection_.IsRange()) return DeletePassage(options);

    const std::vector<Target> targets = GetTargets();
    std::vector<std::pair<Editable*, Bar*>> others; // staves, bars ...
    MusicSelectionListIterator walk(edit_, selection_);
    while (Selection* entry = walk.Next())
        if (!entry->IsBarItem()) others.emplace_back(entry->GetObject(), entry->GetBar());
    selection_.Clear(edit_);
    for (const Target& target : targets)
        if (target.item->GetBar()) DeleteItem(target, options); // unless it went with another one
    for (const auto& [object, bar] : others)
        DeleteObject(*object, bar);
}

void SelectionEditor::DeleteObject(Editable& object, Bar* bar) {
    if (object.TypeId() == TypeCode::Stave) music_.RemoveStave(static_cast<Stave&>(object), edit_);
    if (object.TypeId() == TypeCode::Bar && bar && bar->GetStave().IsSystemStave())
        music_.DeleteBars(bar->GetIndex(), 1, edit_);
}

void SelectionEditor::DeleteItem(const Target& target, const Deletion& options) {
    Item& item = *target.item;
    if (item.TypeId() == TypeCode::NoteRest) return DeleteNoteRest(target, options);
    if (options.hidesPartNames && ShowsPartName(item)) return item.Hide(target.bar->Context(edit_));
    ItemPlacer(music_, edit_).Remove(item);
}

void SelectionEditor::DeleteNoteRest(const Target& target, const Deletion& options) {
    NoteRest& noteRest = static_cast<NoteRest&>(*target.item);
    Bar& bar = *target.bar;
    const int notes = noteRest.NoteCount();
    int selected = 0;
    for (int i = 0; i < notes; ++i)
        selected += target.mask.Test(NoteRestPart::Notes + i);
    if (noteRest.IsRest() || (noteRest.IsGraceNote() && selected == notes)) {
        const auto after = static_cast<int16_t>(noteRest.Position() + 1);
        const uint8_t voices = noteRest.Voices();
        const TupletList tuplets = bar.BuildTupletList(noteRest.Position(), voices);
        bar.RemoveItem(noteRest, edit_);
        RemoveEmptyTuplets(bar, tuplets, voices, edit_);
        if (NoteRest* next = bar.FindNoteRestItem(after, voices))
            BarEditor(bar, music_.GetMeter(bar.GetIndex()), edit_).UpdateBeams(*next);
        return;
    }
    const StaveState state = static_cast<const Stave&>(*target.stave)
                                 .GetPartStateBefore(edit_, bar.GetIndex(), noteRest);
    ChordEditor(noteRest, target.mask, state, bar.Context(edit_)).DeleteParts();
    if (options.selectsChordsAgain)
        selection_.AddItemWithMask(*target.stave, bar, noteRest, BitMask192(NoteRestPart::Notes),
                                   edit_);
}

void SelectionEditor::DeletePassage(const Deletion& options) {
    const SelectionRange range = selection_.GetRange();
    const StaveSet staves = range.FilteredStaves(music_, edit_);
    const bool wholeSystem = range.ContainsSystemStave();
    if (!wholeSystem && !options.staves) MarkPassage();

    const int first = std::max(range.GetStartBar(), 1);
    const int last = std::min(range.GetEndBar(), music_.GetNumBars());
    const bool startsInside = range.GetStartSr() > 0;
    const bool endsInside = range.GetEndSr() < kBarEnd;
    if (first > last) return;
    if (first == last && (startsInside || endsInside))
        return ClearBarRange(staves, first, range.GetStartSr(), range.GetEndSr(), options);

    if (options.staves && range.CoversAllBars(music_)) {
        selection_.Clear(edit_);
        return RemoveStaves(music_, staves, edit_);
    }
    if (startsInside) ClearBarRange(staves, first, range.GetStartSr(), kBarEnd, options);
    if (endsInside) ClearBarRange(staves, last, kBarStart, range.GetEndSr(), options);
    const int firstWhole = first + startsInside;
    const int count = last - endsInside - firstWhole + 1;
    if (count <= 0) return;
    if (wholeSystem) {
        selection_.Clear(edit_);
        music_.DeleteBars(firstWhole, count, edit_);
        if (firstWhole <= music_.GetNumBars())
            ItemPlacer(music_, edit_).ReapplyBarLengths(firstWhole);
        return;
    }
    for (int bar = firstWhole; bar < firstWhole + count; ++bar)
        ClearWholeBar(staves, bar, options);
}

bool SelectionEditor::KeepsEmptyBar(Bar& bar, const Deletion& options) {
    const bool isEmpty = bar.IsEmpty(edit_) && !bar.FindNoteRestItem(0, kAllVoices);
    if (!options.keepsEmptyBars || !isEmpty) return false;
    bar.ChangeMakesStaveVisible(false, edit_);
    return true;
}

void SelectionEditor::ClearBarRange(const StaveSet& staves, int barIndex, int16_t from, int16_t to,
                                    const Deletion& options) {
    for (int number : staves) {
        StaveBase& stave = music_.GetStave(number);
        // A part of a bar cannot go from the score: its notes stay.
        if (stave.IsSystemStave() != staves.Contains(Music::kSystemStaveNumber)) continue;
        Bar& bar = *stave.GetBarAt(barIndex);
        if (!stave.IsSystemStave() && KeepsEmptyBar(bar, options)) continue;
        BarEditor(bar, music_.GetMeter(barIndex), edit_)
            .DeleteRange({.notes = !stave.IsSystemStave(), .otherItems = true}, from, to);
    }
}

void SelectionEditor::ClearWholeBar(const StaveSet& staves, int barIndex, const Deletion& options) {
    for (int number : staves) {
        Bar& bar = *music_.GetStave(number).GetBarAt(barIndex);
        if (!KeepsEmptyBar(bar, options))
            BarEditor(bar, music_.GetMeter(barIndex), edit_).ClearVoices(true, true, kAllVoices);
    }
}

void SelectionEditor::ClearVisibility() {
    if (!selection_.IsRange()) return;
    const SelectionRange& range = selection_.GetRange();
    for (int number : range.FilteredStaves(music_, edit_)) {
        const int last = std::min(range.GetEndBar(), music_.GetNumBars());
        for (int i = std::max(range.GetStartBar(), 1); i <= last; ++i) {
            Bar& bar = *music_.GetStave(number).GetBarAt(i);
            if (bar.IsEmpty(edit_)) bar.ChangeMakesStaveVisible(false, edit_);
        }
    }
}
