/*
 * Runs the commands for breaks, multirests, note spacing and the staves that are shown. Each
 * checks what it needs of the selection first, shows a message or returns when that is missing,
 * and then begins one edit and leaves the change to an editor class. Commands on a passage mostly
 * go through EditBars, which supplies the range of bars, while those on a single barline take
 * their bar from GetBarOfSelectedBarline. An edit is held in a local variable and so lasts until
 * its function returns.
 */
#include "view/commands/layout_commands.h"

#include "core/resources/res_id.h"
#include "document/layout_editor.h"
#include "document/score.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/respacer.h"
#include "score/edits/selection_editor.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/placing.h"
#include "texts/score_commands.h"
#include "view/commands/long_work.h"
#include "view/commands/selection_commands.h"
#include "view/edit/selected_place.h"
#include "view/score_view.h"

#include <algorithm>
#include <optional>

namespace {

// One step to undo, over the bars of the selected passage.
template <typename Edit>
void EditBars(ScoreView& view, int nameText, Edit edit) {
    // The passage can reach outside the numbered bars, so both ends are clamped: bars 0 to 6 in a
    // score of 4 become 1 to 4. A passage in bar 0 alone becomes 1 to 0 and is dropped before an
    // edit begins.
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (!selection.IsRange()) return view.ShowNotAPassage();
    const SelectionRange& range = selection.GetRange();
    const int first = std::max(range.GetStartBar(), 1);
    const int last = std::min(range.GetEndBar(), view.GetMusic().GetNumBars());
    if (first > last) return;
    const ScopedEdit context = view.BeginEdit(nameText);
    // The editor is a temporary that works through the context, which outlives it.
    edit(LayoutEditor(view.GetScore(), context), first, last);
}

// The bar that a barline ends, when that is all that is selected.
std::optional<int> GetBarOfSelectedBarline(const ScoreView& view) {
    // Empty for a passage, for several items, and for an item that is not a barline. The single
    // entry may also belong to another part; GetFirst then gives null and the type becomes -1,
    // which matches neither kind.
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (selection.IsRange() || selection.GetNumEntries() != 1) return std::nullopt;
    const Selection* const entry = selection.GetFirst(view.GetPart());
    const int type = entry ? entry->GetObject()->TypeId() : -1;
    if (type != TypeCode::BarSpacing && type != TypeCode::SpecialBarline) return std::nullopt;
    // A barline that stands before bar 1 counts as belonging to bar 1.
    return std::max(FindBarBefore(view, *entry), 1);
}

// The bar is found before the edit begins, so a refusal leaves nothing to undo.
void ToggleBreak(ScoreView& view, BarBreak type, int nameText) {
    const std::optional<int> bar = GetBarOfSelectedBarline(view);
    if (!bar) return view.ShowTextMessage(Texts::SelectOneBarline);
    const ScopedEdit edit = view.BeginEdit(nameText);
    LayoutEditor(view.GetScore(), edit).ToggleBreak(*bar, type);
}

// Hands over the selected range as it is, without the clamping to numbered bars that EditBars
// does.
void ResetSpace(ScoreView& view, LayoutEditor::Side side) {
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (!selection.IsRange()) return view.ShowNotAPassage();
    const ScopedEdit edit = view.BeginEdit(Texts::ResetSpaceBetweenStaves);
    LayoutEditor(view.GetScore(), edit).SetStaveGap(selection.GetRange(), side, 0);
}

} // namespace

// --- Breaks ---

void LockLayout(ScoreView& view) {
    // When this answers no, the command ends without a message of its own.
    if (!EnsureSelectionInPart(view)) return;
    EditBars(view, Texts::LockLayout,
             [](LayoutEditor layout, int first, int last) { layout.LockBreaks(first, last); });
}

void UnlockLayout(ScoreView& view) {
    if (!EnsureSelectionInPart(view)) return;
    EditBars(view, Texts::UnlockLayout, [](LayoutEditor layout, int first, int last) {
        layout.SetBreaks(first, last, BarBreak::None);
    });
}

// The last bar of the passage is given the same break value as the others, so it too is marked as
// lying inside a system.
void KeepBarsTogether(ScoreView& view) {
    EditBars(view, Texts::KeepBarsTogether, [](LayoutEditor layout, int first, int last) {
        layout.SetBreaks(first, last, BarBreak::MiddleOfSystem);
    });
}

void MakeIntoSystem(ScoreView& view) {
    EditBars(view, Texts::MakeIntoSystem,
             [](LayoutEditor layout, int first, int last) { layout.MakeIntoSystem(first, last); });
}

void MakeIntoPage(ScoreView& view) {
    EditBars(view, Texts::MakeIntoPage,
             [](LayoutEditor layout, int first, int last) { layout.MakeIntoPage(first, last); });
}

void ToggleSystemBreak(ScoreView& view) {
    ToggleBreak(view, BarBreak::EndOfSystemOrPage, Texts::SystemBreak);
}

void TogglePageBreak(ScoreView& view) {
    ToggleBreak(view, BarBreak::EndOfPage, Texts::PageBreak);
}

// The same test that ToggleBreak makes, so it is true just when a break could be switched at the
// selection.
bool IsBarlineSelected(const ScoreView& view) {
    return GetBarOfSelectedBarline(view).has_value();
}

void SplitSystem(ScoreView& view) {
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    const Selection* const entry = selection.GetFirst(view.GetPart());
    const bool isOne = entry && !selection.IsRange() && selection.GetNumEntries() == 1;
    // The split comes after the bar, so another must follow it: in a score of 10 bars, 1 to 9 are
    // accepted. The entry is tested first because isOne is false when it is null.
    if (!isOne || entry->GetBarNumber() < 1 ||
        entry->GetBarNumber() >= view.GetMusic().GetNumBars())
        return view.ShowTextMessage(Texts::SelectOneBarline);
    // Copied before the edit, so that the entry is not needed once the layout is being changed.
    const int bar = entry->GetBarNumber();
    const ScopedEdit edit = view.BeginEdit(Texts::SplitSystem);
    LayoutEditor(view.GetScore(), edit).SplitSystem(bar);
}

// --- Bars ---

bool IsMultirestSplit(const ScoreView& view) {
    // Answers for the part in view, as bars can end a multirest in one part and not in another.
    const std::optional<int> bar = GetBarOfSelectedBarline(view);
    return bar && view.GetMusic().GetScoreBar(*bar).EndsMultirest(view.GetPart().part);
}

// Needs no selection. The current setting is the one of the part in view, and its opposite is
// stored through the edit.
void ToggleMultirests(ScoreView& view) {
    ScoreOptions& options = view.GetScore().GetScoreOptions();
    const ScopedEdit edit = view.BeginEdit(Texts::SwitchMultirests);
    options.SetShowMultiRests(!options.GetShowMultiRests(view.GetPart()), edit);
}

void SplitMultirest(ScoreView& view) {
    // The passage has to be tested first, because GetBarOfSelectedBarline gives nothing for one
    // and the user would be asked to select what is selected already.
    if (view.GetMusic().GetSelectionList().IsRange())
        return EditBars(
            view, Texts::SplitMultirestAtPassage,
            [](LayoutEditor layout, int first, int last) { layout.ToggleMultirest(first, last); });
    const std::optional<int> bar = GetBarOfSelectedBarline(view);
    if (!bar) return view.ShowTextMessage(Texts::SelectPassageOrBarline);
    const ScopedEdit edit = view.BeginEdit(Texts::SplitMultirestAtBarline);
    LayoutEditor(view.GetScore(), edit).ToggleMultirestEnd(*bar);
}

void ResetNoteSpacing(ScoreView& view) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    if (!selection.IsRange()) return view.ShowNotAPassage();
    const SelectionRange& range = selection.GetRange();
    const int first = std::max(range.GetStartBar(), 1);
    const int last = std::min(range.GetEndBar(), music.GetNumBars());
    constexpr int fewBars = 31;
    // Declared before the edit, so it is destroyed after it and still stands while the edit is
    // closed. The total counts both ends: bars 5 to 8 make 4.
    LongWork work(view, ResId(Texts::ResettingNoteSpacing).GetString(), last + 1 - first, fewBars);
    const ScopedEdit edit = view.BeginEdit(Texts::ResetNoteSpacing);
    Respacer respacer(music, edit);
    for (int bar = first; bar <= last; ++bar) {
        // The first and last bars are respaced just as far as the passage reaches. From bar 3 at
        // position 100 to bar 5 at 200, bar 3 runs from 100 to its end, bar 4 is done whole and
        // bar 5 runs up to 200. The comparison is with the unclamped range: if it starts in bar 0,
        // bar 1 is rightly taken from its start.
        respacer.ResetRange({bar, bar == range.GetStartBar() ? range.GetStartSr() : kBarStart},
                            {bar, bar == range.GetEndBar() ? range.GetEndSr() : kPastBarEnd});
        // Once for each bar, to match the total given above.
        work.Advance();
    }
}

// --- Staves ---

void HideEmptyStaves(ScoreView& view) {
    // No bars are passed on, since SelectionEditor works from the selection of the music itself.
    if (!view.GetMusic().GetSelectionList().IsRange()) return view.ShowNotAPassage();
    const ScopedEdit edit = view.BeginEdit(Texts::HideEmptyStaves);
    SelectionEditor(view.GetMusic(), edit).ClearVisibility();
}

void ResetSpaceAboveStaves(ScoreView& view) {
    ResetSpace(view, LayoutEditor::Side::Above);
}

void ResetSpaceBelowStaves(ScoreView& view) {
    ResetSpace(view, LayoutEditor::Side::Below);
}
