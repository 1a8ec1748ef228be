/*
 * Switches how the score is shown: transposed or not, with or without layout marks, and with a
 * focus on chosen staves. Each command reads the present state for the part in view and sets the
 * opposite within an edit. As the focus on staves can move music to other pages, ShownMusic notes
 * the bar nearest to the middle of the window before that edit, and GoBack returns to it
 * afterwards. Where GoBack declines, the view goes to the start of the selection.
 */
#include "view/commands/display_commands.h"

#include "layout/layout_marks.h"
#include "layout/page.h"
#include "score/edits/transposing_score.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/main_window.h"
#include "texts/score_commands.h"
#include "view/focus/goto_policies.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <vector>

namespace {

// Staves with negative numbers are left out. Single entries can give the same stave twice, which
// makes no difference to the search in ToggleFocusOnStaves.
std::vector<const StaveBase*> SelectedStaves(const ScoreView& view) {
    const Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    std::vector<const StaveBase*> staves;
    if (selection.IsRange()) {
        for (const int number : selection.GetRange().FilteredStaves(music, view.GetPart()))
            if (number >= 0) staves.push_back(&music.GetStaveAt(number));
        return staves;
    }
    MusicSelectionListIterator walk(view.GetPart(), selection);
    while (const Selection* entry = walk.Next())
        if (entry->GetStave() && music.GetStaveNumber(*entry->GetStave()) >= 0)
            staves.push_back(entry->GetStave());
    return staves;
}

// The bar in the middle of the window; 0 without any.
int FindShownBar(const ScoreView& view) {
    const ScoreRect& window = view.GetViewTransform().visible;
    int found = 0;
    int nearest = INT_MAX;
    for (const VisiblePage& visible : view.GetVisiblePages()) {
        const Page* const page = view.GetPage(visible.index);
        for (int bar = page ? page->GetFirstBar() : 0; page && bar < page->GetEndBar(); ++bar) {
            const ScoreRect area = view.GetGeometry().GetShownBarRect(bar);
            if (!area.Overlaps(window)) continue;
            // Twice the distance between the middles, sideways plus up and down; without the
            // halving the order stays the same. A bar from 100 to 300 in a window from 0 to 1000
            // gives |400 - 1000| = 600 sideways.
            const int distance = std::abs(area.left + area.right - window.left - window.right) +
                                 std::abs(area.top + area.bottom - window.top - window.bottom);
            // Has to be tested before nearest is lowered. Of two bars that are equally near, the
            // first one stays.
            if (distance < nearest) found = bar;
            nearest = std::min(nearest, distance);
        }
    }
    return found;
}

// Some of a passage that is larger than the window can be seen wherever the view stands in it.
bool IsWithinSelection(const ScoreView& view) {
    const ScoreRect selected = view.GetGeometry().GetSelectionRect(ScoreGeometry::WholeSelection);
    const ScoreRect& window = view.GetViewTransform().visible;
    const bool isLarger = selected.Width() > window.Width() || selected.Height() > window.Height();
    return isLarger && selected.Overlaps(window);
}

// Other staves move the music to other pages.
template <typename Edit>
void EditShownStaves(ScoreView& view, int nameText, Edit edit) {
    const ShownMusic shown(view);
    // The edit lasts until the end of this statement, so it is closed when GoBack looks at the
    // pages.
    edit(view.BeginEdit(nameText));
    if (shown.GoBack()) return;
    view.ApplyFocusPolicy(
        std::make_unique<GotoSelectionFocusPolicy>(GotoSelectionFocusPolicy::Start));
}

} // namespace

ShownMusic::ShownMusic(ScoreView& view) : view_(view) {
    const int bar = FindShownBar(view);
    // Kept as a time in the music, which doesn't depend on the pages. GoBack takes a negative
    // start_ as no place.
    if (bar > 0) start_ = view.GetMusic().GetBarStartPosition(bar);
}

bool ShownMusic::GoBack() const {
    const Music& music = view_.GetMusic();
    if (start_ < 0 || music.GetNumBars() == 0) return false;
    const bool isSelected = music.GetSelectionList().GetFirst(view_.GetPart()) != nullptr;
    // A selection goes first: false lets the caller go to it, unless the window already stands
    // within a large one.
    if (isSelected && !IsWithinSelection(view_)) return false;
    // Held to the last bar, should the time lie behind it.
    const int bar = std::min(music.PositionToBar(start_).bar, music.GetNumBars());
    const ScoreRect place = view_.GetGeometry().GetShownBarRect(bar);
    // The view moves only if the bar is out of sight; the answer is true either way.
    if (!place.Overlaps(view_.GetViewTransform().visible)) view_.GoToPlace({bar, 0});
    return true;
}

void ToggleTransposingScore(ScoreView& view) {
    Music& music = view.GetMusic();
    const ScopedEdit edit = view.BeginEdit(Texts::TransposingScore);
    SetTransposingScore(music, !music.GetEngravingRules().GetTransposingScore(view.GetPart()),
                        edit);
}

void ToggleLayoutMarks(ScoreView& view) {
    MusicOptions& rules = view.GetMusic().GetEngravingRules();
    const ScopedEdit edit = view.BeginEdit(Texts::LayoutMarks);
    rules.SetShowBreaks(!ShowsLayoutMarks(rules, view.GetPart()), edit);
}

void ToggleFocusOnStaves(ScoreView& view) {
    Music& music = view.GetMusic();
    MusicOptions& rules = music.GetEngravingRules();
    const bool isOn = rules.GetFocusOnStaves(view.GetPart());
    const std::vector<const StaveBase*> selected = SelectedStaves(view);
    if (!isOn && selected.empty()) return view.ShowTextMessage(Texts::SelectStavesToFocus);
    EditShownStaves(view, Texts::FocusOnStaves, [&](const EditContext& edit) {
        for (const auto& stave : music.Staves()) {
            // Turning the focus off leaves the marks of the staves as they are and changes only
            // the option.
            if (isOn) break;
            const bool isSelected =
                std::find(selected.begin(), selected.end(), stave.get()) != selected.end();
            stave->SetShowInFocus(isSelected, edit);
        }
        rules.SetFocusOnStaves(!isOn, edit);
    });
}
