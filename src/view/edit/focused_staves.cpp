/*
 * Drops from a range the staves that the part does not show in focus, provided its engraving rules
 * focus on staves; negative stave numbers are left in.
 */
#include "view/edit/focused_staves.h"

#include "score/music.h"
#include "score/options/music_options.h"
#include "score/selection/selection_range.h"
#include "score/staves/stave.h"

void LeaveOutHiddenStaves(SelectionRange& range, const Music& music, const PartSelection& part) {
    if (!music.GetEngravingRules().GetFocusOnStaves(part)) return;
    for (int number : range.FilteredStaves(music, part))
        if (number >= 0 && !music.GetStaveAt(number).ShowInFocus().Get(part))
            range.RemoveStave(number);
}
