/*
 * Turns the selection, or failing one the layout on show, into a stave or bar at which to go on.
 * FindSelectedStave treats a passage and single objects apart, and falls back on
 * FindFirstShownStave when neither names a stave. Systems are looked up through the view, so the
 * answers hold for the present layout and must be asked for again once it changes. Apart from
 * TakeInMultirests, which widens the passage it is given, the functions change nothing.
 */
#include "view/edit/selected_place.h"

#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"

#include <algorithm>

namespace {

bool IsShown(const ScoreView& view, int stave, int bar) {
    const System* const system = view.FindSystem(bar);
    return system && std::ranges::any_of(system->GetStaves(), [&](const StaveLayout& shown) {
               return shown.index == stave;
           });
}

// The music that is selected is there, even if its staves are hidden.
int FindStaveOfPassage(const ScoreView& view) {
    // Only the system of the start bar decides what is shown. The system stave is taken out first,
    // as it is no stave to go on at. If none of the others is shown there, the first selected one
    // is returned all the same.
    const SelectionRange& range = view.GetMusic().GetSelectionList().GetRange();
    const int bar = range.GetStartBar();
    StaveSet staves = range.FilteredStaves(view.GetMusic(), view.GetPart());
    staves.Remove(Music::kSystemStaveNumber);
    if (staves.IsEmpty()) return FindFirstShownStave(view, bar);
    const auto shown =
        std::ranges::find_if(staves, [&](int stave) { return IsShown(view, stave, bar); });
    return shown == staves.end() ? staves.First() : *shown;
}

} // namespace

std::optional<StaveBar> FindFirstInSight(const ScoreView& view) {
    const ScoreRect& visible = view.GetViewTransform().visible;
    // Keeps the first bar that is partly visible while the search goes on for a whole one, which
    // ends it at once.
    std::optional<StaveBar> inPart;
    for (const VisiblePage& shown : view.GetVisiblePages()) {
        const Page* const page = view.GetPage(shown.index);
        // Starts at bar 1 even if the page begins before it. Without a page the loop does not run.
        for (int bar = page ? std::max(page->GetFirstBar(), 1) : 1; page && page->Contains(bar);
             ++bar) {
            const System* const system = page->FindSystemOfBar(bar);
            if (!system) continue;
            for (const StaveLayout& stave : system->GetStaves()) {
                const ScoreRect area = view.GetGeometry().GetBarRect(stave.index, bar);
                if (visible.Contains(area)) return StaveBar{stave.index, bar};
                if (!inPart && visible.Overlaps(area)) inPart = StaveBar{stave.index, bar};
            }
        }
    }
    return inPart;
}

int FindFirstShownStave(const ScoreView& view, int bar) {
    const System* const system = view.FindSystem(bar);
    // Without a system that shows staves, the first stave of the part is taken, and 0 if the part
    // has none.
    if (system && system->GetStaveCount() > 0) return system->GetStaves().front().index;
    const Music& music = view.GetMusic();
    const MusicParts::StaveList& staves = music.GetParts().GetPartStaves(view.GetPart().part);
    return staves.empty() ? 0 : music.GetStaveNumber(*staves.front());
}

int FindSelectedStave(const ScoreView& view) {
    const Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    if (selection.IsRange()) return FindStaveOfPassage(view);
    const Selection* const first = selection.GetFirst(view.GetPart());
    if (!first) return FindFirstShownStave(view, 1);
    const int stave = first->GetStaveNumber(music);
    // A negative number means that the object names no stave of its own, so the clicked one is
    // tried next.
    if (stave >= 0) return stave;
    const int bar = std::max(first->GetBarNumber(), 1);
    const std::optional<int> clicked = view.GetMouseEditor().FindClickedStave(*first->GetObject());
    // The clicked stave counts only while the system of this bar still shows it, since staves may
    // have been hidden after the click.
    return clicked && IsShown(view, *clicked, bar) ? *clicked : FindFirstShownStave(view, bar);
}

int FindBarBefore(const ScoreView& view, const Selection& selected) {
    const int bar = selected.GetBarNumber();
    // A barline at the start of bar 5 gives 4; one elsewhere in bar 5 gives 5.
    if (selected.GetObject()->TypeId() == TypeCode::SpecialBarline)
        return selected.GetItem()->Position() == kBarStart ? bar - 1 : bar;
    if (selected.GetObject()->TypeId() != TypeCode::BarSpacing) return bar;
    if (selected.GetMask().Test(BarSpacing::Number)) return bar - 1;
    if (!selected.GetMask().Test(BarSpacing::RightIndent)) return bar;
    const System* const system = view.FindSystem(bar);
    // The end bar of a system is the one after its last: a system that holds bars 5 to 8 has end
    // bar 9 and gives 8.
    return system ? system->GetEndBar() - 1 : bar;
}

// If bars 4 to 7 show as one multirest, a passage over 5 and 6 becomes 4 to 7. An end that need
// not grow is not set again, so it keeps its position within the bar.
void TakeInMultirests(SelectionRange& passage, const ScoreView& view) {
    const System* const first = view.FindSystem(passage.GetStartBar());
    const int start = first ? first->StepFirstBar(passage.GetStartBar()) : passage.GetStartBar();
    if (start < passage.GetStartBar()) passage.SetStart(start, kBarStart);
    const System* const last = view.FindSystem(passage.GetEndBar());
    const int end = last ? last->StepLastBar(passage.GetEndBar()) : passage.GetEndBar();
    if (end > passage.GetEndBar()) passage.SetEnd(end, kBarEnd);
}
