/*
 * Binds the openings of hairpins and the rules for lines broken between systems; the base class
 * writes them back on OK.
 */
#include "dialogs/engraving/hs_line_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

HS_LineDialog::HS_LineDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::LinesAndHairpinsPage, 819_dialog) {}

void HS_LineDialog::BuildControls() {
    BindDistance(272, ENGRAVING_RULE(HairpinMiddleSmallH));
    BindDistance(271, ENGRAVING_RULE(HairpinMiddleLargeH));
    BindDistance(270, ENGRAVING_RULE(HairpinLargeH));
    BindDistance(269, ENGRAVING_RULE(HairpinSmallH));
    BindDistance(266, ENGRAVING_RULE(HairpinThresholdW));
    BindDistance(274, ENGRAVING_RULE(BrokenSystemLineRhsSpacing));
    // This box does not enable or disable the distance above; both are bound independently.
    BindCheckBox(422, ENGRAVING_RULE(BrokenSystemLineBeforeKeySig));
}
