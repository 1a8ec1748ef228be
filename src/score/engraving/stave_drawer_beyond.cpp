// What reaches into the drawn bars from before them, and out of them.
#include "score/bars/bar.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/stave_drawer.h"
#include "score/items/as.h"
#include "score/lines/lines_in_progress.h"
#include "score/lines/repeat_time_line.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <vector>

static void AddChordsTiedOn(const StaveDrawer::Stretch& stretch, const Bar& bar,
                            const StaveState& state, NoteEngraver& notes) {
    for (const Item* item : bar.Items()) {
        const auto* noteRest = As<NoteRest>(item);
        if (!noteRest || !stretch.Shows(*noteRest, state.GetPart())) continue;
        const bool reachesEnd = bar.GetNoteRestEnd(*noteRest) >= bar.GetLength();
        if (reachesEnd && noteRest->Notes().TiedCount() > 0) notes.Add(*noteRest, 0, state);
    }
}

// Lines and ties that reach into the stretch from before it.
void StaveDrawer::EnterStretch(const Stretch& stretch, LinesInProgress& lines) {
    const PartSelection& part = styles_.GetPart();
    const int32_t start = stretch.stave->GetBarAt(stretch.firstBar)->GetStartPosition();
    DrawnStaveState state(part, stretch.stave);
    state.SetLinesInProgress(&lines);
    const auto enterLines = [&](int index) {
        const Bar& bar = *stretch.stave->GetBarAt(index);
        state.SetBar(&bar);
        for (const Item* item : bar.Items())
            if (item->IsLine()) item->EnterDrawnRange(state, start);
    };
    const std::vector<int> reaching = stretch.stave->FindBarsReaching(stretch.firstBar);
    std::ranges::for_each(reaching, enterLines);
    // Slurs lead from the bar before to the first note here.
    const int last = stretch.firstBar - 1;
    if (last > 0 && (reaching.empty() || reaching.back() != last)) enterLines(last);

    const Bar* const before = stretch.stave->GetBarAt(stretch.firstBar - 1);
    if (!before) return;
    NoteEngraver notes(painter_, styles_);
    notes.SetStaves(*stretch.stave, stretch.staves);
    // Their ties go on behind the clef that the stretch begins with.
    AddChordsTiedOn(stretch, *before,
                    stretch.stave->GetPartStateAtBar(part, stretch.firstBar - 1, kBarEnd), notes);
    notes.Place();
    notes.HandOverTo(lines, NoteEngraver::HandOver::TiesFromBefore);
}

// What is tied into the first ending of a repeat is tied into the others as well.
void StaveDrawer::TieIntoEndings(const Stretch& stretch, LinesInProgress& lines) {
    const Stave& stave = *stretch.stave;
    for (int i = stretch.firstBar; i <= stretch.lastBar; ++i) {
        const int before = FindBarBeforeEndings(stave.GetMusic(), i);
        if (before == 0) continue;
        NoteEngraver notes(painter_, styles_);
        notes.SetStaves(stave, stretch.staves);
        AddChordsTiedOn(stretch, *stave.GetBarAt(before),
                        stave.GetPartStateAtBar(styles_.GetPart(), i), notes);
        notes.Place();
        notes.HandOverTiesInto(*stave.GetBarAt(i), lines);
    }
}

// Slurs that run on to later systems have to know the notes there.
void StaveDrawer::LookBeyond(const Stretch& stretch, LinesInProgress& lines) {
    const Music& music = stretch.stave->GetMusic();
    const int32_t end = lines.FindEndOfSlurs();
    const int last = std::min(music.PositionToBar(end).bar, music.GetNumBars());
    if (last <= stretch.lastBar) return;
    NoteEngraver notes(painter_, styles_);
    notes.SetStaves(*stretch.stave, stretch.staves);
    StaveState state =
        stretch.stave->GetPartStateAtBar(styles_.GetPart(), stretch.lastBar + 1, kBeforeBarStart);
    for (int i = stretch.lastBar + 1; i <= last; ++i) {
        const Bar& bar = *stretch.stave->GetBarAt(i);
        if (state.GetBar() != &bar) state.SetBar(&bar);
        for (const Item* item : bar.Items()) {
            if (item->GetStart() > end) break;
            const auto* const chord = As<NoteRest>(item);
            if (chord && stretch.Shows(*chord, styles_.GetPart())) notes.Add(*chord, 0, state);
            item->ApplyToState(state, i);
        }
    }
    notes.Place();
    notes.HandOverTo(lines, NoteEngraver::HandOver::NotesBeyond);
}
