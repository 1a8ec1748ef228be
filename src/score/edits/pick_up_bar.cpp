/*
 * Inserts a short bar before a given one and hands it the time signature, then fills it with rests
 * and takes it out of the count. The steps build on the bar that AddBars makes, so they are left
 * out when it fails.
 */
#include "score/edits/pick_up_bar.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_position.h"
#include "score/bars/songs.h"
#include "score/bars/uncounted_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/whole_bars.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

void FillSilentUpbeats(const Music& music, int first, int count, const EditContext& edit) {
    for (const auto& stave : music.Staves())
        for (int bar = first; bar < first + count; ++bar)
            BarEditor(*stave->GetBarAt(bar), music.GetMeter(bar), edit).FillSilentUpbeat();
}

bool InsertPickUpBar(Music& music, int bar, Item& timeSignature, int length,
                     const EditContext& edit) {
    // Asked before the insertion: afterwards this index names the new bar, and the old one is at
    // bar + 1.
    const bool beginsSong = IsFirstBar(music, bar);
    if (!music.AddBars(bar, 1, length, edit)) return false;
    if (beginsSong) MoveHeadToStart(music, bar, bar + 1, edit);
    ItemPlacer(music, edit).Move(timeSignature, music.GetSystemStave(), bar, kBarStart);
    FillSilentUpbeats(music, bar, 1, edit);
    LeaveUncounted(music, bar, edit); // "0" tells the players nothing
    return true;
}
