/*
 * Sets which names instruments get at the start, later and at new sections, and how systems are
 * separated. The names are options of the score, the rest are engraving rules. Two check boxes
 * enable the distances of the left and right breaks.
 */
#include "dialogs/engraving/hs_instrument_dialog.h"

#include "core/resources/resource_number.h"
#include "score/instruments/name_margins.h"
#include "texts/engraving.h"

namespace {

enum Control {
    kLeft = 552,
    kRight = 553,
};

} // namespace

HS_InstrumentDialog::HS_InstrumentDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::InstrumentNamesPage, 814_dialog) {}

void HS_InstrumentDialog::BuildControls() {
    BindButtons(SCORE_OPTION(NameAtStart), {{454, 0}, {455, 1}, {456, 2}});
    BindButtons(SCORE_OPTION(NameSubsequently), {{457, 0}, {458, 1}, {459, 2}});
    BindButtons(SCORE_OPTION(NameAtNewSection), {{460, 0}, {461, 1}, {462, 2}});
    BindDistance(554, ENGRAVING_RULE(LeftBreakDx));
    BindDistance(555, ENGRAVING_RULE(RightBreakDx));
    const Setting distance = ENGRAVING_RULE(InstrumentNameDx);
    // The distance of names is changed through SetNameDistance with the whole music, not by the
    // rule's own setter, and only if the typed value differs from the rule when OK is pressed.
    BindDistance(557, {distance.get, [this, distance](double typed) {
                           if (typed != distance.get())
                               SetNameDistance(GetMusic(), static_cast<int16_t>(typed), GetEdit());
                       }});
    BindNumber(551, ENGRAVING_RULE(MinStavesForBreak));
    BindCheckBox(kLeft, ENGRAVING_RULE(LeftBreak));
    BindCheckBox(kRight, ENGRAVING_RULE(RightBreak));
    BindStyleButton(463, [] { return StyleIds::TextInstrumentname; });
    EnableDistances();
}

// Each box governs two controls, one of them the distance bound in BuildControls.
void HS_InstrumentDialog::EnableDistances() {
    EnableControls({554, 574}, IsButtonChecked(kLeft));
    EnableControls({555, 575}, IsButtonChecked(kRight));
}

bool HS_InstrumentDialog::OnCommand(int id, int code, HWND control) {
    if (id == kLeft || id == kRight) EnableDistances();
    return HouseStylePage::OnCommand(id, code, control);
}
