/*
 * Lengthens and shortens the music at its end and takes the final barline along. The barline is an
 * item of the system stave, so it is moved by itself: after bars were added, but before bars are
 * deleted.
 */
#include "score/edits/append_bars.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/item_placer.h"
#include "score/music.h"
#include "score/signatures/special_barline.h"
#include "score/staves/system_stave.h"

#include <algorithm>

// Null if the bar has none; a final barline elsewhere than at the bar's end does not count.
static Item* FindFinalBarline(const Bar& bar) {
    const auto found = std::ranges::find_if(bar.Items(), [](const Item* item) {
        const auto* const barline = As<SpecialBarline>(item);
        return barline && barline->IsAtBarEnd() && barline->GetBarlineType() == BarlineType::Final;
    });
    return found == bar.Items().end() ? nullptr : *found;
}

bool AppendBars(Music& music, int count, int length, const EditContext& edit) {
    const int last = music.GetNumBars();
    if (!music.AddBars(last + 1, count, length, edit)) return false;
    // There, one movement ends and the next begins.
    if (last > 0 && music.GetScoreBar(last).IsSectionEnd(kFullScore)) return true;
    // The number of bars is asked again for the move, as it has grown: with 4 bars added to 8, the
    // barline goes from bar 8 to bar 12.
    SystemStave& system = music.GetSystemStave();
    if (Item* const barline = last > 0 ? FindFinalBarline(*system.GetBarAt(last)) : nullptr)
        ItemPlacer(music, edit).Move(*barline, system, music.GetNumBars(), kBarEnd);
    return true;
}

void RemoveAppendedBars(Music& music, int count, const EditContext& edit) {
    const int end = music.GetNumBars() - count;
    SystemStave& system = music.GetSystemStave();
    // When all bars go, no bar is left to take the barline, and it is not looked for.
    Item* const barline =
        end > 0 ? FindFinalBarline(*system.GetBarAt(music.GetNumBars())) : nullptr;
    // Has to happen before the deletion, which would take the barline along: with 4 of 12 bars
    // going, it moves to bar 8, and then bars 9 to 12 are deleted.
    if (barline) ItemPlacer(music, edit).Move(*barline, system, end, kBarEnd);
    music.DeleteBars(end + 1, count, edit);
}
