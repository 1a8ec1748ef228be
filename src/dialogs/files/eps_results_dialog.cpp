/*
 * Lists the fonts that could not be embedded, with one row for each error and one column for each
 * of its parts. The dialog only shows what it is given: BuildControls fills the list once, and
 * either closing command ends it.
 */
#include "dialogs/files/eps_results_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"
#include "texts/pictures.h"

namespace {

constexpr int kList = 103;

// The cells built in BuildControls have to follow this order of columns.
const VellomarListViewControl::ColumnSpecs kColumns = {{Texts::ProblemColumn, 150},
                                                       {Texts::FontNameColumn, 150},
                                                       {Texts::ReasonColumn, 200},
                                                       {Texts::CodeColumn, 30}};

} // namespace

EPSResultsDialog::EPSResultsDialog(GuiWindow* parent, const FontEmbeddingErrors& errors)
    : GuiDialog(ResId(1410_dialog), parent), errors_(errors) {}

void EPSResultsDialog::BuildControls() {
    list_ = std::make_unique<VellomarListViewControl>(this, kList, nullptr, kColumns, false);
    for (int row = 0; const FontEmbeddingError& error : errors_) {
        // The row has to exist before its cells can be given text.
        list_->InsertItem(row, row);
        const String cells[] = {error.title, error.fontName, error.detail, String(error.code)};
        for (int column = 0; const String& cell : cells)
            list_->SetItemText(row, column++, cell);
        ++row;
    }
    CentreOnParent();
}

bool EPSResultsDialog::OnCommand(int id, int, HWND) {
    // Both commands end with the same result, as there is nothing to choose or cancel.
    if (id == IDOK || id == IDCANCEL) EndModal(true);
    return false;
}
