/*
 * Binds three options and seven widths and gaps of clefs and key signatures. The base class fills
 * the controls and writes them back on OK.
 */
#include "dialogs/engraving/hs_key_signature_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

HS_KeySignatureDialog::HS_KeySignatureDialog(HouseStyleSheetContext& context,
                                             GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::ClefsAndKeySignaturesPage, 820_dialog) {}

// No control here depends on another, so the order of the bindings sets only the order of writing.
void HS_KeySignatureDialog::BuildControls() {
    BindCheckBox(265, ENGRAVING_RULE(CautionaryNaturals));
    BindCheckBox(838, ENGRAVING_RULE(AdjustTranspositionIfKeySigWraps));
    BindCheckBox(268, ENGRAVING_RULE(RespellRemoteKeysInTransposingScore));
    BindDistance(263, ENGRAVING_RULE(InitClefW));
    BindDistance(261, ENGRAVING_RULE(KeySigFlatW));
    BindDistance(260, ENGRAVING_RULE(KeySigNaturalW));
    BindDistance(259, ENGRAVING_RULE(KeySigSharpW));
    BindDistance(262, ENGRAVING_RULE(PreInitKeyW));
    BindDistance(251, ENGRAVING_RULE(PostInitsW));
    BindDistance(264, ENGRAVING_RULE(PreInitClefW));
}
