/*
 * Opens a sheet with two pages that change the live playback of the selection. Both pages work on
 * one editor, which belongs to the single edit begun here.
 */
#include "dialogs/midi/transform_live_playback.h"

#include "dialogs/midi/timing_transform_page.h"
#include "dialogs/midi/velocity_transform_page.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "texts/live_playback.h"
#include "view/commands/selection_commands.h"
#include "view/score_view.h"

#include <algorithm>

void TransformLivePlayback(ScoreView& view) {
    if (!EnsureSelectionInPart(view)) return;
    // Kept between calls, so the sheet opens on the page last used.
    static int lastPage = 0;
    Music& music = view.GetMusic();
    // This is a notice only; the sheet opens all the same.
    if (!music.GetPlaybackData().options.GetLiveMode())
        view.ShowTextMessage(Texts::LivePlaybackIsOff);
    const ScopedEdit edit = view.BeginEdit(Texts::TransformLivePlayback);
    LivePlaybackEditor editor(music, edit);
    if (editor.IsEmpty()) return view.ShowTextMessage(Texts::SelectWhatToChange);
    PropertySheetPageList pages;
    TabbedPropertySheet sheet(&view, ResId(Texts::TransformLivePlayback), pages, lastPage);
    VelocityTransformPage velocities(&sheet, editor);
    TimingTransformPage timing(&sheet, editor, velocities);
    // The velocities come first because the timing page asks whether they were refused.
    pages = {&velocities, &timing};
    sheet.DoModal();
    // A negative index, for no page, becomes the first.
    lastPage = std::max(sheet.GetCurrentPageIndex(), 0);
}
