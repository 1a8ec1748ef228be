#include "score/engraving/stave_drawer.h"

#include "score/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/note_engraver.h"
#include "score/housestyle/stave_type.h"
#include "score/painting/music_painter.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_change.h"
#include "score/signatures/key_signature.h"
#include "score/stave.h"
#include "score/stave_state.h"

void StaveDrawer::EnterStave(const Stretch& stretch, const StaveState& state) {
    painter_.SetStave(stretch.stave);
    painter_.ClearXOrigin();
    painter_.SetYOrigin(stretch.y, state.IsSmall() ? SmallStaveSize : 0);
}

void StaveDrawer::DrawLines(const Stretch& stretch) {
    const StaveState& state = stretch.stave->GetPartStateAtBar(styles_.GetPart(), stretch.firstBar);
    const StaveType* const type = state.GetStaveType();
    if (!type) return;
    EnterStave(stretch, state);
    const int top = type->Height() / 2;
    for (int line = 0; line < type->StaveLines; ++line) {
        const int y = top - line * type->StaveLineSeparation;
        painter_.DrawStyledLine({.flags = 0}, styles_.StavePen(), {stretch.left, y},
                                {stretch.right, y});
    }
}

int StaveDrawer::DrawSystemStart(const Stretch& stretch) {
    const StaveState& state = stretch.stave->GetPartStateAtBar(styles_.GetPart(), stretch.firstBar);
    EnterStave(stretch, state);
    const MusicOptions& rules = styles_.Rules();
    int x = stretch.left + rules.GetPreInitClefW();
    DrawClef(x, painter_, state.GetClefStyle(), state.GetClef(), false);
    x += rules.GetInitClefW() + rules.GetPreInitKeyW();
    if (state.GetDisplaySharps() != 0)
        x +=
            DrawKeyChange(x, painter_, state, 0, state.GetDisplaySharps(), state.GetKeySignature());
    return x + rules.GetPostInitsW();
}

void StaveDrawer::DrawBars(const Stretch& stretch) {
    const PartSelection& part = styles_.GetPart();
    StaveState state = stretch.stave->GetPartStateAtBar(part, stretch.firstBar, kBeforeBarStart);
    EnterStave(stretch, state);
    NoteEngraver notes(painter_, styles_);
    state.SetNoteEngraver(&notes);
    for (int i = stretch.firstBar; i <= stretch.lastBar; ++i) {
        const Bar* const bar = stretch.stave->GetBarAt(i);
        if (!bar) break;
        if (state.GetBar() != bar) state.SetBar(bar);
        painter_.SetBar(bar);
        const BarSpacing& spacing = bar->GetSpacing();
        for (const Item* item : bar->Items()) {
            const int x = spacing.GetXForPosition(part.part, item->Position(), true);
            item->DrawOnStave(x + item->GetDx(part), painter_, state);
        }
    }
    notes.Finish();
    painter_.SetBar(nullptr);
}
