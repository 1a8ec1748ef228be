/*
 * Opens the dialogs for text styles and fonts as modal windows over a view, working on the music
 * of that view.
 */
#include "dialogs/styles/style_commands.h"

#include "dialogs/styles/text_style_score_fonts_dialog.h"
#include "dialogs/styles/text_styles_dialog.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

void EditTextStyles(ScoreView& view) {
    TextStylesDialog(&view, view.GetMusic(), &view.GetOwner()).DoModal();
}

void EditFonts(ScoreView& view) {
    TextStyleScoreFontsDialog(&view, view.GetMusic()).DoModal();
}
