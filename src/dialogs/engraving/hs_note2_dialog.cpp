/*
 * Ties the fields for cue and grace note scales, ledger lines, voices and tremolos to their
 * settings. The constructor only picks the title and the dialog resource; BuildControls does the
 * rest through the Bind calls of HouseStylePage, so the class keeps nothing itself.
 */
#include "dialogs/engraving/hs_note2_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

HS_Note2Dialog::HS_Note2Dialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::NotesAndTremolosPage, 829_dialog) {}

void HS_Note2Dialog::BuildControls() {
    BindPen(154, StyleIds::PenLegerline);
    BindNumber(143, AboveZero(ENGRAVING_RULE(CueNoteScale)));
    BindNumber(144, AboveZero(ENGRAVING_RULE(GraceNoteScale)));
    BindNumber(394, ENGRAVING_RULE(LegerLineProtrusion));
    BindButtons(ENGRAVING_RULE(VoiceVersion), {{386, 0}, {390, 1}, {391, 2}});
    // Every number that is none of the outer two means the middle button.
    BindButtons(ENGRAVING_RULE(DoubleTremoloStyle), {{343, 0}, {346, 2}, {345, 1}});
    BindNumber(549, AsPercentage(AboveZero(SCORE_OPTION(ContractNoteSpacingsFactor))));
}
