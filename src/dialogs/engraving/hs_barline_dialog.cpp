/*
 * Binds the distances, pens and options of barlines and the type that bars get by default.
 * BuildControls does all the work; the base class writes the values back on OK.
 */
#include "dialogs/engraving/hs_barline_dialog.h"

#include "core/resources/resource_number.h"
#include "score/signatures/special_barline.h"
#include "texts/engraving.h"

HS_BarlineDialog::HS_BarlineDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::BarlinesPage, 817_dialog) {}

void HS_BarlineDialog::BuildControls() {
    BindDistance(303, ENGRAVING_RULE(DoubleBarlineDx));
    BindDistance(304, ENGRAVING_RULE(FinalBarlineDx));
    // These four are thicknesses kept in pen styles, not in the rules like the distances above.
    BindPen(153, StyleIds::PenBarline);
    BindPen(152, StyleIds::PenBarlineDouble);
    BindPen(151, StyleIds::PenBarlineThick);
    BindPen(150, StyleIds::PenBarlineDashed);
    BindCheckBox(382, ENGRAVING_RULE(WingedRepeats));
    BindCheckBox(388, ENGRAVING_RULE(InitialBarlineOnSingleStaves));
    const auto value = [](BarlineType type) { return static_cast<int>(type); };
    // Normal has to stay last: BindButtons checks the last button for a type that has none here.
    BindButtons(ENGRAVING_RULE(DefaultBarlineType), {{384, value(BarlineType::Dotted)},
                                                     {403, value(BarlineType::Double)},
                                                     {393, value(BarlineType::Invisible)},
                                                     {397, value(BarlineType::BetweenStaves)},
                                                     {399, value(BarlineType::Ticks)},
                                                     {407, value(BarlineType::Short)},
                                                     {830, value(BarlineType::Normal)}});
}
