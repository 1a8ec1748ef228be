// The lines of staves, and the clefs and keys that they begin with.
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/highlights.h"
#include "score/engraving/start_signs.h"
#include "score/engraving/stave_drawer.h"
#include "score/engraving/tab_tuning.h"
#include "score/housestyle/stave_type.h"
#include "score/items/as.h"
#include "score/painting/music_painter.h"
#include "score/painting/view_options.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_change.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave.h"

namespace {

// A clef can be meant for its own place only. At the end of the bar before, it announces this one.
bool RepeatsClef(const StaveState& state, int firstBar) {
    const Clef* const clef = state.GetClef();
    if (!clef || !clef->IsNotRepeatedAtSystemStart()) return true;
    return state.GetClefBar() == firstBar - 1 && (firstBar == 1 || clef->Position() == kBarEnd);
}

// A change that is hidden is seen behind it, where staves begin anew: notes would be read wrongly
// without it. Only the sign that begins the piece can stay hidden.
DrawRequest RequestAtStart(const Item* sign) {
    const Bar* const bar = sign ? sign->GetBar() : nullptr;
    const bool isChange =
        bar && bar->GetIndex() > 0 && (bar->GetIndex() > 1 || sign->Position() > 0);
    if (!isChange) return {.item = sign};
    return {.item = sign, .flags = DrawRequest::Selectable};
}

} // namespace

// A stave that was cut away where its system begins has shown no clef yet. Clef and key stand in
// the gap, before the barline. Answers where the lines begin.
int StaveDrawer::DrawSignsOfReturn(int x, const StaveState& state) {
    const MusicOptions& rules = styles_.Rules();
    const int sharps = state.GetDisplaySharps();
    const int keyWidth = sharps != 0 ? LayOutKeyChange(state, 0, sharps).width : 0;
    const int keyX = x - keyWidth - rules.GetPreInitKeyW();
    const int clefX = keyX - rules.GetInitClefW();
    DrawClef(clefX, painter_, state.GetClefStyle(), RequestAtStart(state.GetClef()), false);
    if (sharps != 0)
        DrawKeyChange(keyX, painter_, state, 0, sharps, RequestAtStart(state.GetKeySignature()));
    return clefX - rules.GetPreInitClefW();
}

void StaveDrawer::DrawLines(const Stretch& stretch) {
    const PartSelection& part = styles_.GetPart();
    const StaveState& state = stretch.stave->GetPartStateAtBar(part, stretch.firstBar);
    EnterStave(stretch, state);
    const StaveType* type = state.GetStaveType();
    if (painter_.GetViewOptions().highlights) DrawHighlights(stretch, painter_);
    int left = stretch.left;
    const bool isCutAway = type && type->StaveLines == 0 && !type->InitialClef;
    bool hasClef = !isCutAway || state.IsSmall(); // ossias need none
    // The stave can change its type on the way.
    for (int i = stretch.firstBar; i <= stretch.lastBar; ++i) {
        const Bar& bar = *stretch.stave->GetBarAt(i);
        if (!bar.HasStaveTypeChanges()) continue;
        for (const Item* item : bar.Items()) {
            const auto* change = As<StaveTypeChange>(item);
            if (!change || change->IsLeftToNextSection(part)) continue;
            const StaveState& there = stretch.stave->GetPartStateAtBar(part, i, item->Position());
            const StaveType* const next = there.GetStaveType();
            const SpacingList& spacings = bar.GetSpacing().GetSpacings(part.part);
            // At the end it is the barline that parts them, not the room of a new key behind it.
            int x = item->Position() == kBarEnd ? spacings.BarEnd().GetX()
                                                : spacings.GetX(item->Position(), true);
            if (next == type || x <= left) continue;
            if (!hasClef && x < stretch.right && next && next->InitialClef) {
                x = DrawSignsOfReturn(x, there);
                hasClef = true;
            }
            DrawLinesOf(type, left, x);
            type = next;
            left = x;
        }
    }
    DrawLinesOf(type, left, stretch.right);
}

void StaveDrawer::DrawLinesOf(const StaveType* type, int left, int right) {
    if (!type) return;
    const int top = type->Height() / 2;
    for (int line = 0; line < type->StaveLines; ++line) {
        const int y = top - line * type->StaveLineSeparation;
        painter_.DrawStyledLine({.flags = 0}, styles_.StavePen(), {left, y}, {right, y});
    }
}

int StaveDrawer::DrawSystemStart(const Stretch& stretch) {
    const StaveState state =
        GetStateAtSystemStart(*stretch.stave, stretch.firstBar, stretch.lastBar, styles_.GetPart());
    EnterStave(stretch, state);
    const MusicOptions& rules = styles_.Rules();
    const int32_t part = styles_.GetPart().part;
    const BarSpacing& bar = stretch.stave->GetBarAt(stretch.firstBar)->GetSpacing();
    int x = stretch.left + rules.GetPreInitClefW();
    const bool hasClef = !state.GetStaveType() || state.GetStaveType()->InitialClef;
    if (hasClef && bar.DrawsAtSystemStart(SystemStart::Clef, part) &&
        RepeatsClef(state, stretch.firstBar))
        DrawClef(x, painter_, state.GetClefStyle(), RequestAtStart(state.GetClef()), false);
    x += rules.GetInitClefW() + rules.GetPreInitKeyW();
    if (!bar.DrawsAtSystemStart(SystemStart::KeySig, part)) return x + rules.GetPostInitsW();
    if (stretch.firstBar == 1) x += DrawTabTuning(x, state, styles_, painter_);
    if (state.GetDisplaySharps() != 0)
        x += DrawKeyChange(x, painter_, state, 0, state.GetDisplaySharps(),
                           RequestAtStart(state.GetKeySignature()));
    return x + rules.GetPostInitsW();
}
