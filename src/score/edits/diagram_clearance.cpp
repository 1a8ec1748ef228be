/*
 * Raises words of the system stave until they clear the top of a chord diagram that they would be
 * printed over. One way in starts from a diagram and visits the words in the same bar of the
 * system stave, the other starts from words and visits the diagrams in that bar of the staves.
 * Both end in one routine that compares the boxes of a single pair, so items of different bars are
 * not compared. Heights grow upwards in its sums.
 */
#include "score/edits/diagram_clearance.h"

#include "score/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/chords/frame_measures.h"
#include "score/chords/guitar_frame.h"
#include "score/edits/item_state.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/stave.h"
#include "score/stave_state.h"
#include "score/system_stave.h"
#include "score/text/system_text_item.h"

namespace {

constexpr int kGap = 12; // 1/32 spaces

int GetX(const Item& item, const PartSelection& part) {
    return item.GetBar()->GetSpacing().GetXForPosition(part.part, item.Position()) +
           item.GetDx(part);
}

void Lift(SystemTextItem& words, const GuitarFrame& diagram, const EditContext& edit) {
    const TextStyle* const style = words.GetTextStyle();
    if (!style || words.IsOnPage() || !diagram.ShowsFrame()) return;
    Bar& bar = *words.GetBar();
    const Music& music = bar.GetStave().GetMusic();
    const TextExtents text = words.GetStyledString().Measure(edit);

    // Counted from where the words begin. With words 100 wide and a diagram of half width 20, a
    // distance of 110 puts the diagram at 90 to 130, which overlaps; at 121 it begins at 101 and
    // the words stay.
    const int distance = GetX(diagram, edit) - GetX(words, edit);
    const int half = diagram.GetHalfWidth(music, edit);
    if (distance + half < 0 || distance - half > text.width) return;

    const StaveType* const type = GetStateAt(diagram, edit).GetStaveType();
    const int baseline = style->GetDefaultY(edit, type ? type->Height() : 0) + words.GetDy(edit);
    const FrameMeasures measures(music.GetEngravingRules(), diagram.GetNumStrings(), false);
    const int bottom = diagram.GetDy(edit) + GuitarFrame::kGridAbovePoint;
    const int top = bottom + measures.HeightAbove(diagram.ShowsName(), diagram.ShowsFingerings());
    if (baseline + text.height < bottom || baseline - text.depth > top) return;
    // The offset grows by what the baseline lacks. With top 200, depth 10 and baseline 150 the
    // words rise by 200 + 10 + 12 - 150 = 72. A pair that meets makes them rise by at least the
    // gap, so they stay above diagrams they were lifted over before.
    words.SetDy(static_cast<int16_t>(words.GetDy(edit) + top + text.depth + kGap - baseline),
                bar.Context(edit));
}

// Words of the system stand above its first stave; those of a part have one of their own.
bool IsBelowSystemWords(const Stave& stave, const EditContext& edit) {
    return edit.part != kFullScore || stave.GetMusic().GetStaveNumber(stave) == 0;
}

} // namespace

void LiftWordsOver(const GuitarFrame& diagram, const EditContext& edit) {
    const Bar& bar = *diagram.GetBar();
    if (!IsBelowSystemWords(static_cast<const Stave&>(bar.GetStave()), edit)) return;
    Bar& systemBar = *bar.GetStave().GetMusic().GetSystemStave().GetBarAt(bar.GetIndex());
    for (Item* const item : systemBar.Items())
        if (item->TypeId() == TypeCode::SystemTextItem)
            Lift(static_cast<SystemTextItem&>(*item), diagram, edit);
}

void LiftOverDiagrams(SystemTextItem& words, const EditContext& edit) {
    const Bar& bar = *words.GetBar();
    Music& music = bar.GetStave().GetMusic();
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        const Stave& stave = music.GetStaveAt(i);
        if (!IsBelowSystemWords(stave, edit)) continue;
        for (const Item* const item : stave.GetBarAt(bar.GetIndex())->Items())
            if (item->TypeId() == TypeCode::GuitarFrame)
                Lift(words, static_cast<const GuitarFrame&>(*item), edit);
    }
}
