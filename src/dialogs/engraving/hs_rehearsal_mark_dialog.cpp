/*
 * Lets the user choose how rehearsal marks count, and edit their text style. The rule's numbers do
 * not follow the rows of the list, so kStyles translates both ways.
 */
#include "dialogs/engraving/hs_rehearsal_mark_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

namespace {

// The index is the row and the value is what the rule holds: row 0 stores 1, and row 4 stores -1
// for no marks. The texts in BuildControls must keep this order.
constexpr int kStyles[] = {1, 0, 2, 3, -1}; // in the order of the list

} // namespace

HS_RehearsalMarkDialog::HS_RehearsalMarkDialog(HouseStyleSheetContext& context,
                                               GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::RehearsalMarksPage, 821_dialog) {}

void HS_RehearsalMarkDialog::BuildControls() {
    const Setting style = ENGRAVING_RULE(RehearsalMarksStyle);
    BindList(317,
             {[style] {
                  // A stored 0 is found at row 1. A number that is not in the table shows row 0.
                  const auto* const found =
                      std::ranges::find(kStyles, static_cast<int>(style.get()));
                  return found != std::end(kStyles) ? found - kStyles : 0;
              },
              [style](double place) { style.set(kStyles[static_cast<int>(place)]); }},
             {Texts::LettersNumbered, Texts::LettersDoubled, Texts::Numbers,
              Texts::BarNumbersAsMarks, Texts::NoMarks});
    BindStyleButton(318, [] { return StyleIds::TextSystemRehearsalmarks; });
}
