/*
 * Lets the user place tuplets separately with and without a bracket, and ties their distances and
 * number rotation to engraving rules. Each placement is a row of four buttons whose index is the
 * stored position; CheckPosition turns a position into a button, GetPosition a button into a
 * position.
 */
#include "dialogs/engraving/hs_tuplet_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

namespace {

// Above, below, at the heads, at the stems.
constexpr int kWithBracket[] = {324, 326, 328, 329};
// In the same order as the row above, so that 332 means position 1 just as 326 does.
constexpr int kWithoutBracket[] = {331, 332, 334, 335};

} // namespace

HS_TupletDialog::HS_TupletDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::TupletsPage, 828_dialog) {}

void HS_TupletDialog::BuildControls() {
    BindCheckBox(256, ENGRAVING_RULE(RotateTupletNumbers));
    BindCheckBox(392, ENGRAVING_RULE(TupletAvoidStaff));
    CheckPosition(kWithBracket, GetRules().GetTupletPosWithBracket());
    CheckPosition(kWithoutBracket, GetRules().GetTupletPosWithoutBracket());
    BindWriter([this] {
        // With no button pressed in the first row, position 0 is stored. The second row falls back
        // on the first: if only 326 is pressed, both get 1.
        const int withBracket = GetPosition(kWithBracket, 0);
        GetRules().SetTupletPos(true, withBracket, GetEdit());
        GetRules().SetTupletPos(false, GetPosition(kWithoutBracket, withBracket), GetEdit());
    });
    BindDistance(341, ENGRAVING_RULE(TupletDistanceFromHead));
    BindDistance(338, ENGRAVING_RULE(TupletDistanceFromStem));
    BindDistance(395, ENGRAVING_RULE(TupletHorizontalDistanceFromNote));
}

void HS_TupletDialog::CheckPosition(std::span<const int> buttons, int position) {
    // A position outside the row, such as -1 or 4, leaves all its buttons unpressed.
    if (position >= 0 && position < std::ssize(buttons))
        CheckButton(buttons[static_cast<size_t>(position)], true);
}

int HS_TupletDialog::GetPosition(std::span<const int> buttons, int otherwise) const {
    for (size_t i = 0; i < buttons.size(); ++i)
        if (IsButtonChecked(buttons[i])) return static_cast<int>(i);
    return otherwise;
}
