#include "dialogs/layout/layout_commands.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "dialogs/layout/auto_layout_dialog.h"
#include "dialogs/layout/default_positions_dialog.h"
#include "dialogs/layout/page_properties.h"
#include "dialogs/layout/spacing_table_dialog.h"
#include "document/score.h"
#include "score/music.h"
#include "view/score_view.h"

void SetUpDocument(ScoreView& view) {
    view.CommitTextEdit();
    const VisiblePageList& pages = view.GetVisiblePages();
    const int shown = pages.empty() ? 0 : pages.front().index;
    const MusicOptions& rules = view.GetMusic().GetEngravingRules();
    const float height = rules.GetPageHmm(view.GetPart());
    PageProperties(&view, view.GetScore(), view.GetPart()).DoModal();
    // Places count from the lower edge of pages.
    if (rules.GetPageHmm(view.GetPart()) != height) view.GoToPage(shown);
}

void EditAutomaticLayout(ScoreView& view) {
    view.CommitTextEdit();
    AutoLayoutDialog(&view, view.GetScore().GetScoreOptions(), view.GetMusic(),
                     {view.GetPart().part})
        .DoModal();
}

void EditNoteSpacing(ScoreView& view) {
    view.CommitTextEdit();
    SpacingTableDialog(&view, view.GetMusic(), view.GetPart()).DoModal();
}

void EditDefaultPositions(ScoreView& view) {
    view.CommitTextEdit();
    DefaultPositionsDialog dialog(&view, view.GetMusic());
    if (!dialog.DoModal()) return;
    const ScopedEdit edit(view.GetMusic(), ResId(5124_text).GetString(), view.GetPart().part);
    dialog.ApplyAll(edit);
}
