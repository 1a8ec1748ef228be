/*
 * Ties the spacing of lyrics, their hyphens and the centring of syllables to engraving rules, and
 * the border of text boxes to a pen style. BuildControls does all of it, with one rule for each
 * check box and distance and no conversion in between.
 */
#include "dialogs/engraving/hs_text_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

HS_TextDialog::HS_TextDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::TextAndLyricsPage, 818_dialog) {}

void HS_TextDialog::BuildControls() {
    BindDistance(250, ENGRAVING_RULE(SpaceAfterLyric));
    BindDistance(248, ENGRAVING_RULE(SpaceBetweenLyricHyphens));
    BindCheckBox(253, ENGRAVING_RULE(UseTextHyphenInLyrics));
    BindCheckBox(134, ENGRAVING_RULE(OneLyricHyphen));
    BindCheckBox(136, ENGRAVING_RULE(LyricHyphensAtStart));
    BindCheckBox(139, ENGRAVING_RULE(IgnoreHangingPunctuation));
    BindCheckBox(140, ENGRAVING_RULE(CentreSyllablesWithLyricLines));
    BindCheckBox(141, ENGRAVING_RULE(CentreWideSyllables));
    BindCheckBox(142, ENGRAVING_RULE(TieWideSyllables));
    BindPen(146, StyleIds::PenTextborder);
}
