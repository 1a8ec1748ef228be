/*
 * Binds the distances, pens and one option of brackets and braces; the base class writes them back
 * on OK.
 */
#include "dialogs/engraving/hs_bracket_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

HS_BracketDialog::HS_BracketDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::BracketsAndBracesPage, 824_dialog) {}

void HS_BracketDialog::BuildControls() {
    BindDistance(300, ENGRAVING_RULE(StaveBracketDx));
    BindDistance(297, ENGRAVING_RULE(StaveSubBracketDx));
    BindDistance(298, ENGRAVING_RULE(BraceDx));
    BindDistance(296, ENGRAVING_RULE(BraceMinWidth));
    BindDistance(295, ENGRAVING_RULE(BraceMaxWidth));
    // The thickness of the two brackets belongs to their pens, while the widths of the brace are
    // rules.
    BindPen(148, StyleIds::PenBracketStave);
    BindPen(147, StyleIds::PenBracketStaveSub);
    BindCheckBox(299, ENGRAVING_RULE(SubAsBrace));
}
