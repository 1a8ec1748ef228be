/*
 * Runs editing commands that begin with a dialog. The beam, stave and alignment commands first
 * make sure that a passage is selected, then show their dialog, and open an edit only once the
 * user has confirmed, so a cancelled dialog leaves the music alone. The two history commands share
 * one template and open no edit of their own. The dialog object stays alive through the edit,
 * since its answers are read while the music changes.
 */
#include "dialogs/commands/editing_commands.h"

#include "dialogs/layout/align_staves_dialog.h"
#include "dialogs/layout/show_staves_dialog.h"
#include "dialogs/signatures/beam_groups_dialog.h"
#include "dialogs/transaction_stack_dialog.h"
#include "document/layout_editor.h"
#include "document/page_layouts.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/score_options.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/placing.h"
#include "texts/score_commands.h"
#include "view/commands/display_commands.h"
#include "view/commands/selection_commands.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/focus/goto_policies.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>

namespace {

// Dialog can be any type that is built from a view and its music and whose DoModal answers false
// on cancel.
template <typename Dialog>
void ShowHistory(ScoreView& view) {
    view.GetMouseEditor().EndGesture();
    // Taken before the dialog, while the view still shows the place where the user was. Going back
    // there is tried first; the selection is brought into focus only if that fails.
    const ShownMusic shown(view);
    if (!Dialog(&view, view.GetMusic()).DoModal()) return;
    view.GetOwner().UndoRedoDone();
    if (!shown.GoBack()) view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

// What is selected of rhythm, bar rests too, by their bars.
std::vector<std::pair<Editable*, Bar*>> GetSelectedRhythm(const ScoreView& view) {
    std::vector<std::pair<Editable*, Bar*>> rhythm;
    MusicSelectionListIterator walk(view.GetPart(), view.GetMusic().GetSelectionList());
    // Entries without a bar are left out, so callers may use the second of each pair without a
    // test.
    while (const Selection* entry = walk.Next())
        if (entry->GetObject()->IsRhythmic() && entry->GetBar())
            rhythm.emplace_back(entry->GetObject(), entry->GetBar());
    return rhythm;
}

} // namespace

void ShowUndoHistory(ScoreView& view) {
    ShowHistory<UndoDialog>(view);
}

void ShowRedoHistory(ScoreView& view) {
    ShowHistory<RedoDialog>(view);
}

void EditBeamGroups(ScoreView& view) {
    if (!EnsureSelectionInPart(view)) return;
    Music& music = view.GetMusic();
    if (!music.GetSelectionList().IsRange())
        return view.ShowTextMessage(Texts::SelectPassageToBeam);
    const auto rhythm = GetSelectedRhythm(view);
    const auto meterOf = [&](const Bar* bar) -> const BeamGroups& {
        return music.GetMeter(bar->GetIndex());
    };
    // Top and bottom are compared with those of the first bar, so 3/4 beside 6/8 counts as
    // different although both are equally long. An empty list gives false, which also keeps
    // front() below from being called on nothing.
    const bool isOneTime = !rhythm.empty() && std::ranges::all_of(rhythm, [&](const auto& each) {
        const BeamGroups& first = meterOf(rhythm.front().second);
        const BeamGroups& meter = meterOf(each.second);
        return meter.Top() == first.Top() && meter.Bottom() == first.Bottom();
    });
    if (!isOneTime) return view.ShowTextMessage(Texts::NotesUnderDifferentTimes);

    // Only top and bottom were compared, so later bars may be grouped differently from the first
    // one, whose groups the dialog starts with.
    BeamGroupsDialog dialog(&view, meterOf(rhythm.front().second));
    if (!dialog.DoModal()) return;
    const ScopedEdit edit = view.BeginEdit(Texts::BeamNotes);
    // Bar rests took part in the comparison of meters but are no NoteRest, so they are passed over
    // here.
    for (const auto& [item, bar] : rhythm)
        if (auto* const noteRest = As<NoteRest>(item))
            BarEditor(*bar, dialog.GetBeamGroups(), edit).UpdateBeams(*noteRest);
}

void ShowEmptyStaves(ScoreView& view) {
    Music& music = view.GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    if (!selection.IsRange()) return view.ShowNotAPassage();
    ShowStavesDialog dialog(&view, music, view.GetPart());
    if (!dialog.DoModal() || dialog.GetStaves().empty()) return;
    // The range is cut to the bars that the loop may ask for: 0 to 12 in a score of 10 bars
    // becomes 1 to 10.
    const int first = std::max(selection.GetRange().GetStartBar(), 1);
    const int last = std::min(selection.GetRange().GetEndBar(), music.GetNumBars());
    const ScopedEdit edit = view.BeginEdit(Texts::ShowEmptyStaves);
    for (const int stave : dialog.GetStaves())
        for (int bar = first; bar <= last; ++bar)
            music.GetStaveAt(stave).GetBarAt(bar)->ChangeMakesStaveVisible(true, edit);
    // Clearing takes the same edit, so it belongs to the same step as the change to the bars.
    selection.Clear(edit);
}

void AlignStaves(ScoreView& view) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    if (!selection.IsRange()) return view.ShowNotAPassage();
    const SelectionRange& range = selection.GetRange();
    PageLayouts& pages = view.GetScore().GetPages();
    const PartSelection& part = view.GetPart();
    const int first = pages.GetPageIndexForBar(part, std::max(range.GetStartBar(), 1));
    const int last =
        pages.GetPageIndexForBar(part, std::min(range.GetEndBar(), music.GetNumBars()));
    // Pages are handled by index, but the user reads page numbers: index 2 in a part whose first
    // page is number 5 shows as 7.
    const int number = view.GetScore().GetScoreOptions().GetFirstPageNumber(part);
    AlignStavesDialog dialog(&view, first + number, last + number);
    if (!dialog.DoModal()) return;

    // The bars are those of the whole pages, not of the selection alone. The end bar lies one
    // behind the last, so a page that ends at 21 is locked up to bar 20.
    const int firstBar = pages.GetPage(part, first)->GetFirstBar();
    const int lastBar = pages.GetPage(part, last)->GetEndBar() - 1;
    const ScopedEdit edit(music, ResId(Texts::ResetSpaceBetweenStaves).GetString(), part.part);
    // Locking comes before aligning, so that the new distances meet breaks that are already fixed.
    if (dialog.KeepsBars()) LayoutEditor(view.GetScore(), edit).LockBreaks(firstBar, lastBar);
    PageAligner(view.GetScore(), edit).Align(first, last, dialog.GetWishes());
}
