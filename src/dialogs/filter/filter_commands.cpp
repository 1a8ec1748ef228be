/*
 * Runs the commands that find the next match or filter the selection, each with a variant that
 * repeats it without asking. The last criteria are kept in one Search and one Filter for the whole
 * program, which the dialogs edit in place, so a repeat in another score uses them too. Both kinds
 * of command work within a selection edit of the view and show a message when nothing is found or
 * left.
 */
#include "dialogs/filter/filter_commands.h"

#include "dialogs/filter/filter_dialog.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/selection_range.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/score_view.h"

namespace {

// What is looked for, and where.
struct Search {
    FilterSettings settings;
    SelectionRange place;
    const Music* music = nullptr; // that has the place; others are searched whole
};
// Made on first use and never deleted, so no destructor runs at exit.
Search& GetSearch() {
    static auto* const search = new Search;
    return *search;
}

struct Filter {
    FilterSettings settings;
    bool isReversed = false;
};
Filter& GetFilter() {
    static auto* const filter = new Filter;
    return *filter;
}

void GoToNextMatch(ScoreView& view) {
    Search& search = GetSearch();
    Music& music = view.GetMusic();
    // The place holds only for the music it was taken from. For another score, or when music is
    // null, it becomes everything.
    if (search.music != &music) search.place.SelectAll(music);
    bool isFound = false;
    {
        // The block ends the edit and the busy cursor before a message or a jump to the match.
        const BusyCursor busy;
        const ScopedEdit edit = view.BeginEdit(Texts::Select);
        isFound = FindNext(music, search.settings, search.place, edit);
    }
    // The match is read back from the selection for the part on view; if that has none, the
    // message appears as well.
    const Selection* const match =
        isFound ? music.GetSelectionList().GetFirst(view.GetPart()) : nullptr;
    if (!match) return view.ShowTextMessage(Texts::NothingOfThatKindThere);
    view.GoToItem(match->GetStaveNumber(music), match->GetBarNumber(), *match->GetObject());
}

} // namespace

void FindInScore(ScoreView& view) {
    Search& search = GetSearch();
    PropertySheetPageList pages;
    FilterDialog dialog(&view, FilterDialog::Purpose::Find, view.GetMusic(), pages,
                        search.settings);
    if (!dialog.DoModal()) return;
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    // GetBoundingRange also fills search.place, and is not called for a search of the whole score.
    // Without a range music becomes null, which makes GoToNextMatch take everything.
    const bool isPassage = !search.settings.isForWholeScore &&
                           selection.GetBoundingRange(view.GetPart(), search.place);
    search.music = isPassage ? &view.GetMusic() : nullptr;
    // A passage is searched from its start.
    if (isPassage) view.GetMusic().GetSelectionList().Clear(EditContext(view.GetPart(), nullptr));
    GoToNextMatch(view);
}

void FindAgain(ScoreView& view) {
    GoToNextMatch(view);
}

void FilterScore(ScoreView& view) {
    Filter& filter = GetFilter();
    PropertySheetPageList pages;
    FilterDialog dialog(&view, FilterDialog::Purpose::Filter, view.GetMusic(), pages,
                        filter.settings);
    if (!dialog.DoModal()) return;
    filter.isReversed = dialog.IsReversed();
    FilterAgain(view);
}

void FilterAgain(ScoreView& view) {
    const Filter& filter = GetFilter();
    bool isAnythingLeft = false;
    {
        const BusyCursor busy;
        const ScopedEdit edit = view.BeginEdit(Texts::Select);
        isAnythingLeft = FilterMusic(view.GetMusic(), filter.settings, filter.isReversed, edit);
    }
    if (!isAnythingLeft) view.ShowTextMessage(Texts::NothingOfThatKindSelected);
}
