#include "score/bars/title_page_bar.h"

#include "score/bars/bar_spacing.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/staves/stave.h"

bool IsTitlePage(const Music& music, int bar) {
    if (bar < 1 || bar > music.GetNumBars() || music.GetNumStaves() == 0) return false;
    const BarSpacing& shared = music.GetScoreBar(bar);
    if (!shared.IsSectionEnd(kFullScore) || !shared.IsEmptyInAllParts()) return false;
    const StaveType* const type = music.GetStaveAt(0).GetStaveTypeAt(bar, 0, PartSelection());
    return type && type->StaveLines == 0 && !type->BarRests;
}
