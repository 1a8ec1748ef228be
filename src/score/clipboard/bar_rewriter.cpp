#include "score/clipboard/bar_rewriter.h"

#include "score/bar.h"
#include "score/beam_groups.h"
#include "score/clipboard/paster.h"
#include "score/clipboard/rewritten_layout.h"
#include "score/edit_context.h"
#include "score/edits/item_placer.h"
#include "score/edits/whole_bars.h"
#include "score/lines/lines_over_bars.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/tuplet.h"
#include "score/stave.h"
#include "score/system_stave.h"

#include <algorithm>

namespace {

// Whether each tuplet lies within one new bar.
bool DoTupletsFit(const Music& music, int first, int end, int length) {
    const int32_t start = music.GetBarStartPosition(first);
    const auto fits = [&](const Bar& bar) {
        return std::all_of(bar.Items().begin(), bar.Items().end(), [&](const Item* item) {
            if (item->TypeId() != TypeCode::Tuplet) return true;
            const int32_t offset = bar.GetStartPosition() - start;
            const int last = static_cast<const Tuplet*>(item)->GetEndPosition() - 1;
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
        if (entry.item->TypeId() != TypeCode::RepeatTimeLine) continue;
        Line& ending = static_cast<Line&>(*entry.item);
        const int32_t end = entry.GetStart() + ending.GetDuration();
        if (music.PositionToBar(end - 1).bar == lastBar)
            ending.SetDurationRaw(ending.GetDuration() + time);
    }
}

void MoveLastBarline(Music& music, const BarPlace& end, const EditContext& edit) {
    SystemStave& system = music.GetSystemStave();
    Item* const barline =
        system.GetBarAt(end.bar)->FindItem(TypeCode::SpecialBarline, end.position, end.position);
    if (barline) ItemPlacer(music, edit).Move(*barline, system, end.bar, kBarEnd);
}

} // namespace

bool HasNotesOfOtherLength(const Music& music, int fromBar, int length) {
    const int end = music.GetSystemStave().GetNextTimeSignatureBar(fromBar);
    for (int bar = fromBar; bar < end; ++bar) {
        if (music.GetBarLength(bar) == length) continue;
        for (const auto& stave : music.Staves())
            if (stave->GetBarAt(bar)->FindNoteRestItem(0, kAllVoices)) return true;
    }
    return false;
}

bool RewriteBars(Music& music, int fromBar, const EditContext& edit) {
    const int length = music.GetMeter(fromBar).BarLength();
    const int end = music.GetSystemStave().GetNextTimeSignatureBar(fromBar);
    const int32_t start = music.GetBarStartPosition(fromBar);
    const int32_t total = music.GetBarStartPosition(end) - start;
    const int lastStave = music.GetNumStaves() - 1;

    if (!DoTupletsFit(music, fromBar, end, length)) return false;

    const int count = (total + length - 1) / length;
    const int added = count * length - total;
    LengthenLinesOver(music, end, added, edit);
    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectRange(
        SelectionRange(Music::kSystemStaveNumber, fromBar, kBarStart, lastStave, end - 1, kBarEnd),
        edit);
    CopiedMusic copied;
    if (!CopySelection(music, PartSelection(), copied)) return false;
    selection.Clear(edit);
    std::erase_if(copied.entries, [&](const auto& entry) { return entry.bar < fromBar; });
    if (added > 0) LengthenLastEnding(music, end - 1, added, copied);

    if (!music.AddBars(end, count, length, edit, Music::Lines::Stay)) return false;
    MoveSignsForNextBar(music, end - 1, end + count - 1, edit);
    TakeLayout(music, {fromBar, end, count}, edit);
    music.DeleteBars(fromBar, end - fromBar, edit, Music::Lines::Stay);
    Paster(music, edit).PutBack(copied);
    if (added > 0) MoveLastBarline(music, music.PositionToBar(start + total), edit);
    // Views that follow the selection stay where the time changed.
    SystemStave& system = music.GetSystemStave();
    Bar& first = *system.GetBarAt(fromBar);
    if (Item* const time = first.FindItem(TypeCode::TimeSignature, kBarStart, kBarStart))
        selection.SelectItem(system, first, *time, 0, edit);
    return true;
}
