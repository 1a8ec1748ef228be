/*
 * Ties the distances of slurs from notes, stems, ties and articulations to engraving rules, along
 * with their outline pen and clipping. Most values go straight through; the distance from the head
 * and the shoulder are converted on the way in and out.
 */
#include "dialogs/engraving/hs_slurs_and_ties_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/engraving/shoulder_setting.h"
#include "score/staves/stave_units.h"
#include "texts/engraving.h"

namespace {} // namespace

HS_SlursAndTiesDialog::HS_SlursAndTiesDialog(HouseStyleSheetContext& context,
                                             GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::SlursPage, 816_dialog) {}

void HS_SlursAndTiesDialog::BuildControls() {
    BindDistance(276, ENGRAVING_RULE(SlurDxFromNoteCenter));
    BindDistance(281, ENGRAVING_RULE(SlurDxFromStem));
    BindDistance(292, ENGRAVING_RULE(SlurDyMinFromStaveLine));
    BindDistance(280, ENGRAVING_RULE(SlurDyOutsideTie));
    BindDistance(284, ENGRAVING_RULE(SlurDyOutsideQuaverStem));
    BindDistance(282, ENGRAVING_RULE(SlurDyOutsideCrotchetStem));
    BindDistance(287, ENGRAVING_RULE(SlurDyOutsideArticulation));
    BindDistance(286, ENGRAVING_RULE(ArticulationDyOutsideSlur));
    // Shown from the edge of the head, stored from its middle.
    BindDistance(289, Converted(
                          ENGRAVING_RULE(SlurDyOutsideHead),
                          [](double stored) { return stored - kHalfSpace; },
                          [](double typed) { return typed + kHalfSpace; }));
    // The rule counts in 1/8192 and the field in percent, so a stored 4096 shows as 50. Typing 50
    // stores 4095, since the factor is a little below 81.92 and the result is cut, but that rounds
    // to 50 again when shown.
    BindNumber(283, AsShoulder(ENGRAVING_RULE(SlurShoulder)));
    BindPen(285, StyleIds::PenSlurOutline);
    BindCheckBox(278, ENGRAVING_RULE(ClipSlurs));
}
