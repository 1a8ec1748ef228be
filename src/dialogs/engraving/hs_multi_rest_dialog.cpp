/*
 * Ties the controls for bar rests and multirests to engraving rules, a score option and a text
 * style, all inside BuildControls.
 */
#include "dialogs/engraving/hs_multi_rest_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

HS_MultiRestDialog::HS_MultiRestDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::BarRestsAndMultirestsPage, 825_dialog) {}

void HS_MultiRestDialog::BuildControls() {
    BindDistance(310, ENGRAVING_RULE(MultiRestGap));
    // The row in the list is the number that the rule holds, from 0 for HBar to 3 for ShortHBar,
    // so a new text belongs at the end.
    BindList(311, ENGRAVING_RULE(MultiRestStyle),
             {Texts::HBar, Texts::OldStyleRests, Texts::NumberAlone, Texts::ShortHBar});
    BindCheckBox(315, ENGRAVING_RULE(OneBarMultirests));
    BindCheckBox(314, ENGRAVING_RULE(DrawHBarWithSymbol));
    BindCheckBox(312, ENGRAVING_RULE(ShowBarRests));
    BindDistance(316, SCORE_OPTION(ExtraSpaceForTenBarMultiRest));
    BindStyleButton(313, [] { return StyleIds::TextSystemMultirestnumbers; });
}
