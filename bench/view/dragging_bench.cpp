// From a movement of the mouse to the window that shows what is dragged, in the big score.
#include "gui/application/gui_timer.h"
#include "platform/window.h"
#include "score/lines/slur.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/big_score.h"
#include "view/plain_view_owner.h"
#include "view/tools/arrow_tool.h"
#include "view/view_frame.h"
#include "view/visible_page.h"

#include <benchmark/benchmark.h>

namespace {

// The first slurs of the score, as many as asked for. Answers the first of them.
const Item* SelectSlurs(Music& music, int64_t count) {
    const ScopedEdit edit(music, u"Select");
    MusicSelectionList& selection = music.GetSelectionList();
    // Entries left from before would count towards the number asked for.
    selection.Clear(edit);
    const Item* first = nullptr;
    // Goes bar by bar and through all staves of a bar, so the slurs that are taken come from the
    // earliest bars.
    for (int bar = 1; bar <= music.GetNumBars(); ++bar) {
        for (const auto& stave : music.Staves()) {
            for (Item* item : stave->GetBarAt(bar)->Items()) {
                if (item->TypeId() != TypeCode::Slur) continue;
                // Asked before a slur is added: with a count of 1 the first slur goes in and the
                // second ends the search. A count of 0 answers null. When the score has fewer
                // slurs than that, all are selected and the loops run to their end.
                if (selection.GetNumEntries() == count) return first;
                selection.AddItem(*stave, *stave->GetBarAt(bar), *item, Line::WholeHandle, edit);
                if (!first) first = item;
            }
        }
    }
    return first;
}

// The argument is the number of objects.
void DragSlurs(benchmark::State& state) {
    PlainViewOwner owner{big_score::Make()};
    owner.SetTool(std::make_unique<ArrowTool>(PartSelection(), owner), EditContext());
    ViewFrame frame;
    ScoreView::Settings settings;
    settings.isMaximized = true;
    auto* const view = new ScoreView(&frame, owner, owner, settings);
    owner.SetCurrentView(*view);
    const Item* const slur = SelectSlurs(owner.GetMusic(), state.range(0));
    // Paints at once, before the regions of the page are searched for the slur.
    UpdateWindow(view->GetHandle());
    const VisiblePage& page = view->GetVisiblePages().front();
    // The mouse needs a place to press. Without a region for the first slur there is none, and the
    // benchmark is skipped.
    const DrawnRegion* const region = page.regions.FindRegionOf(slur, Line::WholeHandle);
    if (!region) return state.SkipWithError("no slur is to be seen");
    // The middle of the slur's region. Regions count from the left edge of their page, so page.x
    // is added: a region from 100 to 300 on a page at 50 gives 250.
    POINT at = view->GetViewTransform().ScoreToPixel(
        {page.x + (region->left + region->right) / 2, (region->top + region->bottom) / 2});
    view->OnMouseDown(kLeftButton, KeyCode(), at.x, at.y);
    SleepMs(200);
    // The first movement and its painting stay outside the loop, so what the start of a drag costs
    // is not in the time.
    view->OnMouseMove(kLeftButton, KeyCode(), at.x, at.y - 20);
    UpdateWindow(view->GetHandle());
    int way = 0;
    for (auto _ : state) {
        // Changes between 20 and 24, so from the second pass on each movement goes 4 pixels from
        // the last place.
        way = way == 20 ? 24 : 20;
        view->OnMouseMove(kLeftButton, KeyCode(), at.x, at.y - way);
        UpdateWindow(view->GetHandle());
    }
    // Lets go where the last movement ended, after the timing.
    view->OnMouseUp(kLeftButton, KeyCode(), at.x, at.y - way);
}
BENCHMARK(DragSlurs)->Arg(1)->Arg(10000)->Unit(benchmark::kMillisecond);

} // namespace
