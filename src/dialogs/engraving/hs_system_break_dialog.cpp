/*
 * Ties the distances of staves and systems, their justification and the size of small staves to
 * settings. Two distances are shown in another form than they are stored, and the system distance
 * also depends on what stands in the stave distance field, so that field has to be bound first.
 */
#include "dialogs/engraving/hs_system_break_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/space_edit.h"
#include "dialogs/engraving/house_style_sheet_context.h"
#include "document/layout_editor.h"
#include "texts/engraving.h"

namespace {

// Five lines enclose four spaces, and 4 times 32 is 128. A stored stave gap of 320 therefore shows
// as 192.
constexpr int kStaveHeight = 128; // 1/32 spaces

} // namespace

HS_SystemBreakDialog::HS_SystemBreakDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::StavesAndJustificationPage, 827_dialog) {}

void HS_SystemBreakDialog::BuildControls() {
    // Shown as the free room below a stave of five lines, stored from top to top.
    SpaceEdit& staveGap = BindDistance(546, Converted(
                                                SCORE_OPTION(DefaultStaveGap),
                                                [](double stored) { return stored - kStaveHeight; },
                                                [](double typed) { return typed + kStaveHeight; }));
    // What systems have more than staves.
    BindDistance(547, {[this, &staveGap] {
                           // Only the surplus over the stave gap is stored. With 192 in the stave
                           // field and a surplus of 64, this shows 256.
                           return GetOptions().GetDefaultSystemGap(PartNumber(GetEdit())) +
                                  staveGap.GetValue();
                       },
                       [this, &staveGap](double typed) {
                           // The stave field is read as it stands now, not as it is stored. Typing
                           // 160 over a stave gap of 192 would give -32, which becomes 0; the
                           // upper limit keeps the cast to 16 bits in range.
                           const double gap =
                               std::clamp<double>(typed - staveGap.GetValue(), 0, INT16_MAX);
                           LayoutEditor(GetContext().GetScore(), GetEdit())
                               .SetDefaultSystemGap(static_cast<int16_t>(gap));
                       }});
    BindNumber(548, AsPercentage(SCORE_OPTION(MinHeightToJustify)));
    BindNumber(550, AsPercentage(AboveZero(SCORE_OPTION(ContractSystemSpacingsFactor))));
    BindPen(156, StyleIds::PenStave);
    BindNumber(145, AboveZero(ENGRAVING_RULE(SmallStaveScale)));
}
