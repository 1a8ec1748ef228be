/*
 * Maps copied staves to staves of the score, then tells from a start position what must give way,
 * and clears it. The constructor fixes the mapping, and the queries after it leave the music
 * alone; only Clear changes it. Snap moves a start onto a note, FindObstacle says whether the
 * music can go there, and Clear empties the room, so they belong in this order and with the same
 * start. GetSpans is the shared core: the tuplet check and Clear both work from its spans, so what
 * is checked is also what is cleared. Positions count from the start of the score, and subtracting
 * origin_ carries copied ones over.
 */
#include "score/clipboard/paste_room.h"

#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/clipboard/paste_selection.h"
#include "score/edits/note_entry.h"
#include "score/lines/lines_over_bars.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/passage_edge.h"
#include "score/staves/stave.h"
#include "texts/editing.h"

#include <algorithm>

// A tuplet counts too, so that its whole stretch enters the spans and not just the notes in it.
static bool IsRhythm(const PasteSelection& entry) {
    return entry.item->IsRhythmic() || entry.item->TypeId() == TypeCode::Tuplet;
}

// The staves of a passage that is selected there come first; others keep their distances.
PasteRoom::PasteRoom(Music& music, const CopiedMusic& copied, int target, const EditContext& edit)
    : music_(music), copied_(copied), origin_(copied.GetStart()), edit_(edit) {
    std::vector<int> shown;
    size_t first = 0; // of those below the target
    for (int i = 0; i < music_.GetNumStaves(); ++i) {
        if (!music_.GetParts().IsStaveInPart(edit_.part, music_.GetStaveAt(i))) continue;
        first += i < target;
        shown.push_back(i);
    }
    std::vector<int> selected;
    const MusicSelectionList& selection = music_.GetSelectionList();
    if (selection.IsRange()) {
        selectedEnd_ = GetEndOfPassage(music_, selection.GetRange());
        for (int number : selection.GetRange().FilteredStaves(music_, edit_))
            if (number >= target) selected.push_back(number);
    }

    std::vector<int> sources(copied_.staves.begin(), copied_.staves.end());
    std::erase(sources, Music::kSystemStaveNumber);
    const int lowest = copied_.GetLowestStave();
    // Picked items may go to any stave from the target down, so each shown one gets a source
    // number. With four shown staves and one above the target, these are lowest, lowest + 1 and
    // lowest + 2.
    if (!copied_.isPassage && lowest >= 0)
        for (size_t i = 0; first + i < shown.size(); ++i)
            sources.push_back(lowest + static_cast<int>(i));

    for (size_t i = 0; i < sources.size(); ++i) {
        // An index into the shown staves, not a stave number. Sources 0 and 2 with first = 1 go to
        // shown[1] and shown[3]; with only three shown staves the second has no target and the
        // mapping ends there, so GetStave answers -1 for it.
        const size_t below = first + sources[i] - sources.front();
        if (i >= selected.size() && below >= shown.size()) return;
        sources_.push_back(sources[i]);
        targets_.push_back(i < selected.size() ? selected[i] : shown[below]);
    }
}

int PasteRoom::GetStave(int source) const {
    const auto found = std::find(sources_.begin(), sources_.end(), source);
    return found == sources_.end() ? -1 : targets_[found - sources_.begin()];
}

// Music that is dropped on the middle of a note starts where the note does.
int32_t PasteRoom::Snap(int32_t start) const {
    const PasteSelection* first = nullptr;
    for (const PasteSelection& entry : copied_.entries)
        if (IsRhythm(entry) && !entry.IsOfSystem() &&
            (!first || entry.GetStart() < first->GetStart()))
            first = &entry;
    const int stave = first ? GetStave(first->stave) : -1;
    if (stave < 0) return start;
    const BarPlace place = music_.PositionToBar(start + first->GetStart() - origin_);
    if (place.bar > music_.GetNumBars()) return start;
    const Item* const there = music_.GetStaveAt(stave).GetBarAt(place.bar)->FindNoteRestCovering(
        place.position, first->item->Voices());
    const int position = there ? std::max<int>(there->Position(), 0) : 0;
    // With start 1000 at position 200 of a bar, and a note there that began at 120, the result is
    // 920. Where no note covers the place, it is the start of the bar, 800. If the first note
    // comes 240 after a sign, a start of 0 could become -240, hence the limit.
    return std::max(start + position - place.position, 0); // a sign can stand before the notes
}

int PasteRoom::FindObstacle(int32_t start) const {
    if (IsBarRestWithinBar(start)) return Texts::BarRestTakesWholeBar;
    if (CutsTuplet(start)) return Texts::SelectionCutsTuplet;
    if (!HasRoomForTuplets(start)) return Texts::NoRoomForCopiedTuplet;
    return HasRoomForBarRepeats(start) ? 0 : Texts::NoRoomForBarRepeat;
}

// Among notes that were picked with it, it is only their silence.
bool PasteRoom::IsBarRestWithinBar(int32_t start) const {
    bool isWithinBar = false;
    for (const PasteSelection& entry : copied_.entries) {
        // One note among the entries settles the answer even after a bar rest was met, so the
        // result waits in a flag until all have been seen.
        if (copied_.isPassage || entry.item->TypeId() == TypeCode::NoteRest) return false;
        const int32_t there = start + entry.GetStart() - origin_;
        if (entry.item->TypeId() == TypeCode::BarRest && music_.PositionToBar(there).position > 0)
            isWithinBar = true;
    }
    return isWithinBar;
}

// Music cannot begin or end within a tuplet.
bool PasteRoom::CutsTuplet(int32_t start) const {
    const auto isInTuplet = [&](const Spans::key_type& where, int32_t at) {
        const BarPlace place = music_.PositionToBar(at);
        // An edge on a barline cuts nothing, as tuplets end with their bar. Any other edge is
        // tested one position earlier: for 480 it asks about 479. A single picked note has no
        // spans and passes.
        return place.position > 0 && place.bar <= music_.GetNumBars() &&
               music_.GetStaveAt(where.first)
                   .GetBarAt(place.bar)
                   ->IsInsideTupletInVoices(static_cast<int16_t>(place.position - 1), where.second);
    };
    return std::ranges::any_of(GetSpans(start), [&](const Spans::value_type& each) {
        return isInTuplet(each.first, each.second.start) || isInTuplet(each.first, each.second.end);
    });
}

// A tuplet cannot reach into the next bar. Found out before anything is cleared.
bool PasteRoom::HasRoomForTuplets(int32_t start) const {
    return std::all_of(
        copied_.entries.begin(), copied_.entries.end(), [&](const PasteSelection& entry) {
            if (entry.item->TypeId() != TypeCode::Tuplet) return true;
            const BarPlace place = music_.PositionToBar(start + entry.GetStart() - origin_);
            // In a bar of 960, a tuplet of 480 fits at 480 but not at 600, where it would end at
            // 1080.
            return place.position + entry.GetEnd() - entry.GetStart() <= GetBarLength(place.bar);
        });
}

int PasteRoom::GetBarLength(int bar) const {
    return bar <= music_.GetNumBars() ? music_.GetBarLength(bar) : music_.GetLengthOfNewBars();
}

// The sign means a whole bar, as long as its own.
bool PasteRoom::HasRoomForBarRepeats(int32_t start) const {
    const auto fits = [&](const PasteSelection& entry) {
        const auto* const rest = As<BarRest>(entry.item);
        if (!rest || rest->GetRepeatedBars() == 0) return true;
        const SelectionRange& range = copied_.range;
        const BarPlace place = music_.PositionToBar(start + entry.barStart - origin_);
        // The last bar of the range counts as whole when the selection reaches its last position,
        // 959 in a bar of 960.
        const bool isWhole =
            entry.bar < range.GetEndBar() || range.GetEndSr() >= entry.barLength - 1;
        return isWhole && place.position == 0 && GetBarLength(place.bar) == entry.barLength;
    };
    return !copied_.isPassage || std::ranges::all_of(copied_.entries, fits);
}

// What gives way. A passage replaces everything that stands there. Notes that were picked replace
// those of their own voices, one alone takes its room itself, and signs leave the music alone.
PasteRoom::Spans PasteRoom::GetSpans(int32_t start) const {
    Spans spans;
    const int32_t way = start - origin_;
    if (copied_.isPassage) {
        // A selection at the target can lengthen the room, but not beyond the end of the copied
        // music. If that end falls on 1000, the passage ends on 900 and the selection on 950, the
        // room ends on 950. Without a selection selectedEnd_ is 0 and changes nothing.
        const int32_t selected = std::min(copied_.GetEnd() + way, selectedEnd_);
        const int32_t end = std::max(copied_.GetEndOfPassage() + way, selected);
        for (const int stave : targets_)
            spans[{stave, kAllVoices}] = {start, end};
        // Long notes reach beyond it, where the other voices and staves keep their music.
        for (const PasteSelection& entry : copied_.entries) {
            const auto* chord = As<NoteRest>(entry.item);
            const int stave = GetStave(entry.stave);
            const bool isLong = chord && chord->HasNotes() && entry.GetEnd() + way > end;
            if (stave < 0 || !isLong) continue;
            Span& span = spans[{stave, entry.item->Voices()}];
            // A note that ends at 1200 behind a passage that ends at 960 clears 960 to 1200 in its
            // own voices only.
            span = {end, std::max(span.end, entry.GetEnd() + way)};
        }
        return spans;
    }
    int notes = 0;
    for (const PasteSelection& entry : copied_.entries) {
        const int stave = GetStave(entry.stave);
        if (stave < 0 || !IsRhythm(entry)) continue;
        // Anything but a chord or rest counts double, so that a sum of 1 means exactly one of
        // these and a lone tuplet or bar rest keeps its span.
        notes += entry.item->TypeId() == TypeCode::NoteRest ? 1 : 2;
        Span& span = spans[{stave, entry.item->Voices()}];
        const int32_t from = entry.GetStart() + way;
        const BarPlace place = music_.PositionToBar(from);
        // A bar rest takes the length of the bar it lands in, which can differ from the one it was
        // copied from.
        const bool fillsBar = entry.item->TypeId() == TypeCode::BarRest && place.position == 0 &&
                              place.bar <= music_.GetNumBars();
        span.start = std::min(span.start, from);
        // Each span runs from the first to the last picked note of its voices, so music in gaps
        // between them gives way as well.
        span.end = std::max(span.end, fillsBar ? from + music_.GetBarLength(place.bar)
                                               : entry.GetEnd() + way);
    }
    return notes == 1 ? Spans() : spans;
}

// Into the first note that gives way: one from before can be held over the place where the music
// goes.
static TiesInto FindTiesInto(const Stave& stave, const BarPlace& place, uint8_t voice) {
    Bar& bar = *stave.GetBarAt(place.bar);
    if (const NoteRest* const first = bar.FindNoteRestItem(place.position, voice))
        return {bar, first->Position(), voice};
    // Where no note begins at the place, a tie from before is taken to lead to the start of the
    // next bar.
    Bar* const next = stave.GetBarAt(place.bar + 1);
    return next ? TiesInto(*next, 0, voice) : TiesInto(bar, place.position, voice);
}

std::vector<TiesInto> PasteRoom::Clear(int32_t start) const {
    std::vector<TiesInto> ties;
    for (const auto& [where, span] : GetSpans(start)) {
        const auto& [stave, voices] = where;
        const BarPlace place = music_.PositionToBar(span.start);
        const bool isPassage = copied_.isPassage && voices == kAllVoices;
        const bool isBehindPassage = copied_.isPassage && !isPassage;
        // Ties are looked up before ClearSpan, while the old notes still stand. Spans behind a
        // passage add none, since their start is not where the music begins.
        for (const uint8_t voice : {1, 2, 4, 8})
            if (!isBehindPassage && (voices & voice) && place.bar <= music_.GetNumBars())
                ties.push_back(FindTiesInto(music_.GetStaveAt(stave), place, voice));
        if (isPassage)
            BeginLinesBehind(music_.GetStaveAt(stave), place, music_.PositionToBar(span.end),
                             edit_);
        ClearSpan(stave, {.notes = true, .otherItems = isPassage, .voices = voices}, span.start,
                  span.end);
    }
    return ties;
}

void PasteRoom::ClearSpan(int staveNumber, const BarEditor::What& what, int32_t start,
                          int32_t end) const {
    Stave& stave = music_.GetStaveAt(staveNumber);
    while (start < end) {
        const NoteEntry::Place place = NoteEntry(music_, stave, edit_).GetBarAtPosition(start);
        if (!place.bar) return;
        const int length = place.bar->GetLength();
        // Each round clears one bar at most. From 700 to 2000 in bars of 960, it deletes 700 to
        // 959 of the first, all of the second and 0 to 79 of the third; DeleteRange takes its last
        // position inclusively.
        const int to = std::min<int32_t>(place.position + end - start, length);
        BarEditor editor(*place.bar, music_.GetMeter(place.bar->GetIndex()), edit_);
        editor.DeleteRange(what, place.position, to - 1);
        // What comes has its own further voices, with their rests.
        const bool isWholeBar = what.otherItems && place.position == 0 && to == length;
        for (const uint8_t voice : {2, 4, 8})
            if (isWholeBar && !editor.HasNotes(voice)) editor.EmptyVoice(voice);
        // At least one position forward, or the loop could stand still.
        start += std::max(to - place.position, 1);
    }
}
