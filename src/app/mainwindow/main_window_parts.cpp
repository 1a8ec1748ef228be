/*
 * Brings the full score or a part of the current score to the front, reusing a window where it can
 * and having the main window open one where it cannot. Switching, stepping and the lists from the
 * parts window all end in the two-argument ShowPart, which finds or opens the view, restores it if
 * minimized and gives it the focus. The class keeps nothing but its reference to the main window,
 * so the score and view in front are looked up anew on every call.
 */
#include "app/mainwindow/main_window_parts.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/resources/res_id.h"
#include "gui/dialogs/progress_dialog.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "texts/parts.h"
#include "view/focus/goto_policies.h"
#include "view/score_view.h"

namespace {

// Of the parts that show the first selected stave, the one with the fewest: the player's own.
int32_t PartOfSelection(const Music& music) {
    const Selection* const first = music.GetSelectionList().GetFirst(PartSelection());
    int32_t found = kFullScore;
    // Here kFullScore means that no part was found.
    if (!first || !first->GetStave()) return found;
    const MusicParts& parts = music.GetParts();
    // A stave shown in a part of 1 stave and in one of 4 gives the first of these; of equally
    // small parts the first in the list stays.
    for (const int32_t part : parts.GetPartsOfStave(*first->GetStave()))
        if (part != kFullScore && (found == kFullScore || parts.GetPartStaves(part).size() <
                                                              parts.GetPartStaves(found).size()))
            found = part;
    return found;
}

} // namespace

// True also means that there is a current view: SwitchScoreAndPart and StepPart dereference it on
// the strength of this.
bool MainWindowParts::HasParts() const {
    const ScoreView* const view = window_.GetCurrentView();
    return view && view->GetMusic().GetParts().GetPartIds().Count() > 1; // one is the full score
}

void MainWindowParts::ShowPart(int32_t part) {
    ShowPart(part, window_.GetPreferences().openPartsInNewWindow);
}

// In its own window when it has one; else a window of another part may show it.
void MainWindowParts::ShowPart(int32_t part, bool inNewWindow) {
    OpenScore* const score = GetCurrentScore();
    ScoreView* const current = window_.GetCurrentView();
    if (!score || !current) return;
    const bool isScore = part == kFullScore;
    auto* view = static_cast<ScoreView*>(isScore ? score->GetLastScoreView()
                                                 : score->FindViewOfPart(part));
    if (!view && !isScore && !inNewWindow) {
        const bool isInPart = current->GetPart().part != kFullScore;
        // With a part in front, that view changes its part; with the full score in front, the
        // score's window stays as it is and the last part view is used.
        view = isInPart ? current : static_cast<ScoreView*>(score->GetLastPartView());
        if (view) view->ShowPart(PartSelection(part));
    }
    // Reached by a full score without a view, too, and by a part when there is no part window to
    // reuse.
    if (!view) view = &window_.OpenView(*score, part);
    if (view->IsMinimized()) view->Restore();
    view->SetFocus();
    if (!view->GetMusic().GetSelectionList().IsEmpty())
        view->ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

void MainWindowParts::SwitchScoreAndPart() {
    if (!GetCurrentScore() || !HasParts()) return;
    const ScoreView& view = *window_.GetCurrentView();
    if (view.GetPart().part != kFullScore) return ShowPart(kFullScore);
    const OpenScore& score = *GetCurrentScore();
    int32_t part = PartOfSelection(view.GetMusic());
    if (part == kFullScore) part = score.GetLastPartId();
    // An id that the score does not list, or still none, gives way to the part that follows the
    // full score.
    if (!view.GetMusic().GetParts().GetPartIds().Contains(part) || part == kFullScore)
        part = score.NextPart(kFullScore);
    ShowPart(part);
}

// Round and round; the full score stands before the first part.
void MainWindowParts::StepPart(int32_t (OpenScore::*step)(int32_t) const) {
    if (!GetCurrentScore() || !HasParts()) return;
    ShowPart((GetCurrentScore()->*step)(window_.GetCurrentView()->GetPart().part));
}

// --- For the parts window ---

OpenScore* MainWindowParts::GetCurrentScore() const {
    return window_.GetCurrentScore();
}

void MainWindowParts::ShowParts(const std::vector<int32_t>& parts) {
    if (parts.size() == 1) return ShowPart(parts.front());
    ProgressDialog progress(&window_, ResId(Texts::OpeningParts).GetString(),
                            ProgressDialog::Cancelling::AtOnce);
    progress.SetRange(0, static_cast<int>(parts.size()));
    for (const int32_t part : parts) {
        // Cancelling leaves the windows that are open by then.
        if (!progress.Advance(1)) return;
        // Always in new windows: if they shared one, each part would replace the one before.
        ShowPart(part, true);
    }
}

void MainWindowParts::ShowFullScore() {
    const OpenScore* const score = GetCurrentScore();
    // ShowPart would open a window for a full score that has none; this must not.
    if (score && score->FindViewOfPart(kFullScore)) ShowPart(kFullScore);
}

void MainWindowParts::PrintParts(const std::vector<int32_t>& parts) {
    window_.PrintParts(parts);
}

DiskFolder MainWindowParts::GetScoresFolder() const {
    return window_.GetFolders().GetScores();
}

bool MainWindowParts::IsFileOpen(const DiskFile& file) const {
    return window_.GetScores().FindFile(file);
}

bool MainWindowParts::OpenFile(const DiskFile& file) {
    return window_.OpenFile(file);
}
