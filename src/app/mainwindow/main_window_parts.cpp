// Going from the full score to its parts and back.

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
    if (!first || !first->GetStave()) return found;
    const MusicParts& parts = music.GetParts();
    for (const int32_t part : parts.GetPartsOfStave(*first->GetStave()))
        if (part != kFullScore && (found == kFullScore || parts.GetPartStaves(part).size() <
                                                              parts.GetPartStaves(found).size()))
            found = part;
    return found;
}

} // namespace

void VellomarMainWindow::ShowPart(int32_t part) {
    ShowPart(part, preferences_.openPartsInNewWindow);
}

// In its own window when it has one; else a window of another part may show it.
void VellomarMainWindow::ShowPart(int32_t part, bool inNewWindow) {
    if (!currentScore_ || !currentView_) return;
    const bool isScore = part == kFullScore;
    ScoreLayoutView* shown = isScore ? currentScore_->GetLastScoreView() : nullptr;
    if (!shown) shown = currentScore_->FindViewOfPart(part);
    auto* view = static_cast<ScoreView*>(shown);
    if (!view && !isScore && !inNewWindow) {
        const bool isInPart = currentView_->GetPart().part != kFullScore;
        view = isInPart ? currentView_ : static_cast<ScoreView*>(currentScore_->GetLastPartView());
        if (view) view->ShowPart(PartSelection(part));
    }
    if (!view) view = &OpenView(*currentScore_, part);
    if (view->IsMinimized()) view->Restore();
    view->SetFocus();
    if (!view->GetMusic().GetSelectionList().IsEmpty())
        view->ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

void VellomarMainWindow::ShowParts(const std::vector<int32_t>& parts) {
    if (parts.size() == 1) return ShowPart(parts.front());
    ProgressDialog progress(this, ResId(Texts::OpeningParts).GetString(),
                            ProgressDialog::Cancelling::AtOnce);
    progress.SetRange(0, static_cast<int>(parts.size()));
    for (const int32_t part : parts) {
        if (!progress.Advance(1)) return;
        ShowPart(part, true);
    }
}

void VellomarMainWindow::ShowFullScore() {
    if (currentScore_ && currentScore_->FindViewOfPart(kFullScore)) ShowPart(kFullScore);
}

void VellomarMainWindow::SwitchScoreAndPart() {
    if (!currentScore_ || !HasParts()) return;
    if (currentView_->GetPart().part != kFullScore) return ShowPart(kFullScore);
    int32_t part = PartOfSelection(currentView_->GetMusic());
    if (part == kFullScore) part = currentScore_->GetLastPartId();
    if (!currentView_->GetMusic().GetParts().GetPartIds().Contains(part) || part == kFullScore)
        part = currentScore_->NextPart(kFullScore);
    ShowPart(part);
}

void VellomarMainWindow::ShowNextPart() {
    StepPart(&OpenScore::NextPart);
}

void VellomarMainWindow::ShowPreviousPart() {
    StepPart(&OpenScore::PreviousPart);
}

// Round and round, past the full score.
void VellomarMainWindow::StepPart(int32_t (OpenScore::*step)(int32_t) const) {
    if (!currentScore_ || !HasParts()) return;
    int32_t part = (currentScore_->*step)(currentView_->GetPart().part);
    if (part == kFullScore) part = (currentScore_->*step)(part);
    ShowPart(part);
}

bool VellomarMainWindow::HasParts() const {
    return currentView_ &&
           currentView_->GetMusic().GetParts().GetPartIds().Count() > 1; // one is the full score
}
