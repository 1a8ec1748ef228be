#include "score/clipboard/bar_rewriter.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/clipboard/passage_paster.h"
#include "score/clipboard/rewritten_layout.h"
#include "score/edit_context.h"
#include "score/edits/item_placer.h"
#include "score/edits/whole_bars.h"
#include "score/lines/lines_over_bars.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

namespace {

// Whether each tuplet lies within one new bar.
bool DoTupletsFit(const Music& music, int first, int end, int length) {
    const int32_t start = music.GetBarStartPosition(first);
    const auto fits = [&](const Bar& bar) {
        return std::all_of(bar.Items().begin(), bar.Items().end(), [&](const Item* item) {
            const auto* tuplet = As<Tuplet>(item);
            if (!tuplet) return true;
            const int32_t offset = bar.GetStartPosition() - start;
            const int last = tuplet->GetEndPosition() - 1;
            return (offset + item->Position()) / length == (offset + last) / length;
        });
    };
    for (const auto& stave : music.Staves())
        for (int bar = first; bar < end; ++bar)
            if (!fits(*stave->GetBarAt(bar))) return false;
    return true;
}

// The last bar can be longer than its music. What ended the music ends the bar, too.
void LengthenLastEnding(const Music& music, int lastBar, int32_t time, CopiedMusic& copied) {
    for (PasteSelection& entry : copied.entries) {
        auto* ending = As<RepeatTimeLine>(entry.item);
        if (!ending) continue;
        const int32_t end = entry.GetStart() + ending->GetDuration();
        if (music.PositionToBar(end - 1).bar == lastBar)
            ending->SetDurationRaw(ending->GetDuration() + time);
    }
}

constexpr int kPauses = NoteRest::kPlayedArticulations;

// Whether the second chord is the rest of the first one.
bool Holds(const PasteSelection& first, const PasteSelection& second) {
    const NoteRest& chord = *first.GetChord();
    const NoteRest* const held = second.GetChord();
    return held && second.stave == first.stave && chord.Voices() == held->Voices() &&
           second.GetStart() == first.GetStart() + chord.GetDuration() &&
           (chord.Artic() & kPauses) == 0 && (held->Artic() & ~kPauses) == 0 &&
           std::ranges::all_of(chord.Notes(), &Note::IsHeld) &&
           std::ranges::equal(chord.Notes(), held->Notes(), [](const Note& a, const Note& b) {
               return a.Diat() == b.Diat() && a.Chrom2() == b.Chrom2();
           });
}

// Null without one. The entries of a stave stand together, bar after bar.
const PasteSelection* FindHeld(const std::vector<PasteSelection>& entries,
                               const PasteSelection& first) {
    for (const PasteSelection* next = &first + 1; next != entries.data() + entries.size(); ++next) {
        if (next->stave != first.stave || next->bar > first.bar + 1) return nullptr;
        if (Holds(first, *next)) return next;
    }
    return nullptr;
}

void Absorb(NoteRest& chord, const NoteRest& last, int length) {
    const int before = length - last.GetDuration();
    chord.StoreDuration(length);
    chord.SetArtic(static_cast<uint16_t>(chord.Artic() | last.Artic()),
                   BarEditContext(EditContext(), 0));
    for (int i = 0; i < chord.NoteCount(); ++i) {
        Note& note = chord.BuildNotes()[i];
        const Note& tail = last.Notes()[i];
        note.SetTied(tail.IsTied(), tail.IsTiedWithSlide());
        // The last of tied notes says when they were let go.
        const bool isLive =
            tail.HasLiveFlag(Note::UseLiveDuration) && tail.HasLiveFlag(Note::HasLiveDuration);
        if (isLive) note.SetLiveDuration(before + tail.LiveDuration());
        note.SetLiveFlag(Note::UseLiveDuration, isLive);
    }
}

// Notes that a barline had cut become one again, with the pieces that the beats had made of them,
// as far as one note value can say it.
void JoinHeldNotes(std::vector<PasteSelection>& entries) {
    std::unordered_set<const Item*> joined;
    for (PasteSelection& first : entries) {
        if (!first.GetChord() || joined.contains(first.item.get())) continue;
        std::vector<const PasteSelection*> pieces;
        size_t count = 0;
        int length = first.GetChord()->GetDuration();
        int whole = 0;
        bool isCut = false;
        const PasteSelection* last = &first;
        while (const PasteSelection* const held = FindHeld(entries, *last)) {
            isCut = isCut || held->bar > last->bar;
            pieces.push_back(held);
            length += held->GetChord()->GetDuration();
            last = held;
            const NoteRest note(0, 1, length);
            if (!isCut || note.GetDuration() != length || note.Dots() > 1) continue;
            count = pieces.size();
            whole = length;
        }
        if (count == 0) continue;
        Absorb(static_cast<NoteRest&>(*first.item), *pieces[count - 1]->GetChord(), whole);
        for (size_t i = 0; i < count; ++i)
            joined.insert(pieces[i]->item.get());
    }
    std::erase_if(entries,
                  [&](const PasteSelection& entry) { return joined.contains(entry.item.get()); });
}

// Rests part the last notes from those behind them that they were tied to.
void EndTies(const Music& music, int endBar, std::vector<PasteSelection>& entries) {
    for (PasteSelection& entry : entries) {
        if (!entry.GetChord() || entry.GetEnd() != music.GetBarStartPosition(endBar)) continue;
        auto& chord = static_cast<NoteRest&>(*entry.item);
        const NoteRest* const behind =
            music.GetStaveAt(entry.stave).GetBarAt(endBar)->FindNoteRestAt(0, chord.Voices());
        for (Note& note : chord.BuildNotes())
            if (behind && note.IsHeld() && behind->Notes().FindStep(note.Diat()) >= 0)
                note.SetTied(false);
    }
}

// The new bars of the first voice have rests of their own, which follow the beats there and leave
// empty bars empty.
void RemovePlainRests(std::vector<PasteSelection>& entries) {
    constexpr uint8_t first = 1;
    std::erase_if(entries, [](const PasteSelection& entry) {
        const auto* rest = As<NoteRest>(entry.item);
        if (!rest || entry.isInTuplet) return false;
        return rest->IsRest() && !rest->IsGraceNote() && rest->Voices() == first &&
               rest->Artic() == 0 && !rest->IsHiddenInScore() && rest->GetDy(PartSelection()) == 0;
    });
}

void MoveLastBarline(Music& music, const BarPlace& end, const EditContext& edit) {
    SystemStave& system = music.GetSystemStave();
    Item* const barline =
        system.GetBarAt(end.bar)->FindItem(TypeCode::SpecialBarline, end.position, end.position);
    if (barline) ItemPlacer(music, edit).Move(*barline, system, end.bar, kBarEnd);
}

} // namespace

bool HasNotesInTime(const Music& music, int fromBar) {
    const int end = music.GetSystemStave().GetNextTimeSignatureBar(fromBar);
    for (int bar = fromBar; bar < end; ++bar)
        for (const auto& stave : music.Staves())
            if (stave->GetBarAt(bar)->FindNoteRestItem(0, kAllVoices)) return true;
    return false;
}

static void BeamBars(const Music& music, int first, int end, const EditContext& edit) {
    for (const auto& stave : music.Staves())
        for (int bar = first; bar < end; ++bar)
            for (Item* const item : stave->GetBarAt(bar)->Items())
                if (item->IsMainRhythm())
                    BarEditor(*stave->GetBarAt(bar), music.GetMeter(bar), edit)
                        .UpdateBeams(static_cast<NoteRest&>(*item));
}

static void SelectTime(const Music& music, int bar, const EditContext& edit) {
    SystemStave& system = music.GetSystemStave();
    Bar& place = *system.GetBarAt(bar);
    if (Item* const time = place.FindItem(TypeCode::TimeSignature, kBarStart, kBarStart))
        music.GetSelectionList().SelectItem(system, place, *time, 0, edit);
}

bool RewriteBars(Music& music, int fromBar, const EditContext& edit, bool keepsFingering) {
    const int length = music.GetMeter(fromBar).BarLength();
    const int end = music.GetSystemStave().GetNextTimeSignatureBar(fromBar);
    const int32_t start = music.GetBarStartPosition(fromBar);
    const int32_t total = music.GetBarStartPosition(end) - start;
    bool isFitting = true;
    for (int bar = fromBar; bar < end; ++bar)
        isFitting = isFitting && music.GetBarLength(bar) == length;
    if (isFitting) {
        BeamBars(music, fromBar, end, edit);
        SelectTime(music, fromBar, edit);
        return true;
    }

    if (!DoTupletsFit(music, fromBar, end, length)) return false;

    const int count = (total + length - 1) / length;
    const int added = count * length - total;
    LengthenLinesOver(music, end, added, edit);
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectRange(SelectionRange(Music::kSystemStaveNumber, fromBar, kBarStart,
                                         music.GetNumStaves() - 1, end - 1, kBarEnd),
                          edit);
    CopiedMusic copied;
    if (!CopySelection(music, PartSelection(), copied)) return false;
    selection.Clear(edit);
    std::erase_if(copied.entries, [&](const auto& entry) { return entry.bar < fromBar; });
    JoinHeldNotes(copied.entries);
    RemovePlainRests(copied.entries);
    if (added > 0) LengthenLastEnding(music, end - 1, added, copied);
    if (added > 0 && end <= music.GetNumBars()) EndTies(music, end, copied.entries);

    if (!music.AddBars(end, count, length, edit, Music::Lines::Stay)) return false;
    MoveSignsForNextBar(music, end - 1, end + count - 1, edit);
    TakeLayout(music, {fromBar, end, count}, edit);
    music.DeleteBars(fromBar, end - fromBar, edit, Music::Lines::Stay);
    PassagePaster(music, copied, edit, keepsFingering).PutBack();
    if (added > 0) MoveLastBarline(music, music.PositionToBar(start + total), edit);
    SelectTime(music, fromBar, edit); // views that follow the selection stay there
    return true;
}
