#include "dialogs/engraving/hs_rehearsal_mark_dialog.h"

#include "core/resource_number.h"

namespace {

constexpr int kStyles[] = {1, 0, 2, 3, -1}; // in the order of the list

} // namespace

HS_RehearsalMarkDialog::HS_RehearsalMarkDialog(HouseStyleSheetContext& context,
                                               GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, 475_text, 821_dialog) {}

void HS_RehearsalMarkDialog::BuildControls() {
    const Setting style = ENGRAVING_RULE(RehearsalMarksStyle);
    BindList(317,
             {[style] {
                  const auto* const found =
                      std::ranges::find(kStyles, static_cast<int>(style.get()));
                  return found != std::end(kStyles) ? found - kStyles : 0;
              },
              [style](double place) { style.set(kStyles[static_cast<int>(place)]); }},
             {482_text, 481_text, 485_text, 483_text, 484_text});
    BindStyleButton(318, [] { return StyleIds::TextSystemRehearsalmarks; });
}
