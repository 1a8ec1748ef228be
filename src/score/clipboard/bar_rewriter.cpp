#include "score/clipboard/bar_rewriter.h"

#include "score/bar.h"
#include "score/beam_groups.h"
#include "score/clipboard/paster.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/tuplet.h"
#include "score/stave.h"
#include "score/system_stave.h"

#include <algorithm>

namespace {

// Of tuplets in copied bars: whether each lies within one new bar.
bool DoTupletsFit(const CopiedMusic& copied, int32_t start, int length) {
    return std::all_of(
        copied.entries.begin(), copied.entries.end(), [&](const PasteSelection& entry) {
            if (entry.item->TypeId() != TypeCode::Tuplet) return true;
            return (entry.GetStart() - start) / length == (entry.GetEnd() - 1 - start) / length;
        });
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

    MusicSelectionList& selection = music.GetSelectionList();
    selection.SelectRange(
        SelectionRange(Music::kSystemStaveNumber, fromBar, kBarStart, lastStave, end - 1, kBarEnd),
        edit);
    CopiedMusic copied;
    if (!CopySelection(music, PartSelection(), copied) || !DoTupletsFit(copied, start, length))
        return false;
    selection.Clear(edit);

    const int count = (total + length - 1) / length;
    // The last bar can be longer than its music. Signs for what follows stay at its end.
    for (PasteSelection& entry : copied.entries)
        if (entry.bar == end - 1 && entry.IsForNextBar()) entry.barStart += count * length - total;
    if (!music.AddBars(end, count, length, edit)) return false;
    music.DeleteBars(fromBar, end - fromBar, edit);
    Paster(music, edit).PutBack(copied);
    selection.SelectRange(SelectionRange(Music::kSystemStaveNumber, fromBar, kBarStart, lastStave,
                                         fromBar + count - 1, kBarEnd),
                          edit);
    return true;
}
