/*
 * Runs the modal layout dialogs for a score view. Each command commits a text edit in progress
 * before its dialog opens. Page setup and automatic layout apply a focus policy once they are
 * confirmed, while default positions are written here, in an edit of their own.
 */
#include "dialogs/layout/layout_commands.h"

#include "dialogs/layout/auto_layout_dialog.h"
#include "dialogs/layout/default_positions_dialog.h"
#include "dialogs/layout/page_properties.h"
#include "dialogs/layout/spacing_table_dialog.h"
#include "document/score.h"
#include "score/music.h"
#include "texts/layout.h"
#include "view/commands/display_commands.h"
#include "view/focus/goto_policies.h"
#include "view/score_view.h"

// The view goes on showing what is selected, or else the bar that it showed: that may be on another
// page now.
void SetUpDocument(ScoreView& view) {
    view.CommitTextEdit();
    // Made before the dialog opens, because changes there reach the score at once and may move the
    // music to other pages.
    const ShownMusic shown(view);
    if (!PageProperties(&view, view.GetScore(), view.GetPart()).DoModal()) return;
    view.ApplyFocusPolicy(std::make_unique<PageOrLayoutChangedPolicy>());
    shown.GoBack();
}

void EditAutomaticLayout(ScoreView& view) {
    view.CommitTextEdit();
    AutoLayoutDialog dialog(&view, view.GetScore().GetScoreOptions(), view.GetMusic(),
                            {view.GetPart().part});
    if (dialog.DoModal()) view.ApplyFocusPolicy(std::make_unique<PageOrLayoutChangedPolicy>());
}

void EditNoteSpacing(ScoreView& view) {
    view.CommitTextEdit();
    SpacingTableDialog(&view, view.GetMusic(), view.GetPart()).DoModal();
}

void EditDefaultPositions(ScoreView& view) {
    view.CommitTextEdit();
    DefaultPositionsDialog dialog(&view, view.GetMusic());
    if (!dialog.DoModal()) return;
    // Begun after OK, so that cancelling starts no edit.
    const ScopedEdit edit = view.BeginEdit(Texts::ChangeDefaultPositions);
    dialog.ApplyAll(edit);
}
