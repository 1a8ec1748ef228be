/*
 * Recognises bars that are pages for a title and gives a new stave the same empty look in them.
 * Such a bar ends a section, is empty in all parts and has no lines or bar rests at the top stave,
 * which speaks for the others. LeaveTitlePages marks them with stave type changes.
 */
#include "score/bars/title_page_bar.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave.h"

bool IsTitlePage(const Music& music, int bar) {
    if (bar < 1 || bar > music.GetNumBars() || music.GetNumStaves() == 0) return false;
    const BarSpacing& shared = music.GetScoreBar(bar);
    if (!shared.IsSectionEnd(kFullScore) || !shared.IsEmptyInAllParts()) return false;
    const StaveType* const type = music.GetStaveAt(0).GetStaveTypeAt(bar, 0, PartSelection());
    return type && type->StaveLines == 0 && !type->BarRests;
}

void LeaveTitlePages(const Music& music, Stave& added) {
    StaveType* const own = added.GetInitialStaveType();
    if (own && own->StaveLines == 0 && !own->BarRests) return; // it shows nothing there
    for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
        if (!IsTitlePage(music, bar)) continue;
        // IsTitlePage has just found a type here, so this is not null.
        const StaveType& empty = *music.GetStaveAt(0).GetStaveTypeAt(bar, 0, PartSelection());
        StaveType* const type = music.GetHouseStyle().StaveTypes().Find(empty.GetId());
        added.GetBarAt(bar)->AddItem(std::make_shared<StaveTypeChange>(type, kBarStart));
        // For a title page in bar 3, the empty type starts there and the stave's own returns in
        // bar 4. After the last bar there is nothing to return to.
        if (bar < music.GetNumBars())
            added.GetBarAt(bar + 1)->AddItem(std::make_shared<StaveTypeChange>(own, kBarStart));
    }
}
