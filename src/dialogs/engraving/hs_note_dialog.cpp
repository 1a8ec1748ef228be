/*
 * Ties the gaps around dots and accidentals, and the two choices about the topmost accidental, to
 * engraving rules. Each line of BuildControls pairs one control id of the dialog resource with one
 * rule, without any conversion here.
 */
#include "dialogs/engraving/hs_note_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

HS_NoteDialog::HS_NoteDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::AccidentalsAndDotsPage, 822_dialog) {}

void HS_NoteDialog::BuildControls() {
    BindDistance(246, ENGRAVING_RULE(NoteDotGap));
    BindDistance(221, ENGRAVING_RULE(RestDotGap));
    BindDistance(243, ENGRAVING_RULE(AccidentalHGap));
    BindDistance(242, ENGRAVING_RULE(AccidentalVGap));
    BindCheckBox(531, ENGRAVING_RULE(TopAccidentalAtRight));
    BindCheckBox(533, ENGRAVING_RULE(TopVoiceAccidentalsAtRight));
    BindDistance(245, ENGRAVING_RULE(DotDotGap));
    BindDistance(239, ENGRAVING_RULE(AccidentalFirstHGap));
}
