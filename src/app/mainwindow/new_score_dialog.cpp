/*
 * Lets the user choose a paper, title and composer and makes a new score from them. BuildControls
 * fills the list, Accept loads the chosen paper and enters the texts, and TakeScore hands the
 * result to the caller.
 */
#include "app/mainwindow/new_score_dialog.h"

#include "core/resource_number.h"
#include "document/import/score_texts.h"
#include "document/score.h"
#include "gui/controls/gui_list_box.h"
#include "gui/window_procedure.h"
#include "platform/dialogs.h"
#include "score/music.h"

namespace {

enum Control { kPapers = 100, kTitle = 101, kComposer = 102 };

} // namespace

NewScoreDialog::NewScoreDialog(GuiWindow* parent, const String& paper)
    : GuiDialog(ResId(360_dialog), parent), paper_(paper) {}

NewScoreDialog::~NewScoreDialog() = default;

std::unique_ptr<Score> NewScoreDialog::TakeScore() {
    // Gives up ownership: a second call returns null, as does a call after cancelling or a failed
    // load.
    return std::move(score_);
}

void NewScoreDialog::BuildControls() {
    papers_.Rescan();
    list_ = std::make_unique<GuiListBox>(this, this, kPapers);
    for (const ComponentName& paper : papers_.ListComponents())
        list_->AddString(paper.name);
    // Falls back to the first paper when the one asked for is not in the list.
    if (list_->SelectString(paper_) < 0) list_->SetSelection(0);
    CentreOnParent();
}

void NewScoreDialog::Accept() {
    // The controls are read before EndModal closes the dialog.
    paper_ = list_->GetSelectedText();
    const String title = GetControlText(kTitle);
    const String composer = GetControlText(kComposer);
    EndModal(true);
    try {
        score_ = papers_.LoadScore(paper_);
    } catch (...) {
        // The dialog has already ended with true by now, so callers must check for a null score,
        // too.
        ShowCaughtException();
    }
    if (!score_) return;
    Music& music = score_->GetMusic();
    AddSummaryText(music, MusicSummary::Title, StyleIds::TextSystemPageAlignedTitle, title);
    AddSummaryText(music, MusicSummary::Composer, StyleIds::TextSystemPageAlignedComposer,
                   composer);
}

bool NewScoreDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) Accept();
    if (id == IDCANCEL) EndModal(false);
    return false;
}
