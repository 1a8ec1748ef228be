/*
 * Ties the choices about page numbers to score options, not to engraving rules as on most sister
 * pages, and links one button to the text style of the numbers.
 */
#include "dialogs/engraving/hs_page_number_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

HS_PageNumberDialog::HS_PageNumberDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::PageNumbersPage, 823_dialog) {}

void HS_PageNumberDialog::BuildControls() {
    BindCheckBox(496, SCORE_OPTION(DrawPageNumbers));
    BindNumber(497, SCORE_OPTION(FirstPageNumber));
    BindCheckBox(498, SCORE_OPTION(PageNumbersOnFirstPage));
    BindStyleButton(499, [] { return StyleIds::TextSystemPageAlignedPagenumber; });
}
