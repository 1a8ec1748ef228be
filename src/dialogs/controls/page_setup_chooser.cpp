/*
 * Connects the paper and house style controls of a dialog with a page setup. The constructor finds
 * the entries that match the setup and selects them; Apply writes the choice back. The setup and
 * the dialog are held by reference and have to outlive the chooser. The paper and orientation
 * found at the start are kept, since Apply compares with them.
 */
#include "dialogs/controls/page_setup_chooser.h"

#include "components/vellomar_component_manager.h"
#include "core/resources/res_id.h"
#include "document/import/page_setup.h"
#include "document/paper_sizes.h"
#include "gui/controls/gui_combo_box.h"
#include "texts/importing.h"

PageSetupChooser::PageSetupChooser(EventWindow& dialog, PageSetup& setup, const Controls& controls)
    : dialog_(dialog), setup_(setup), controls_(controls),
      row_(PaperSizeTable::FindRow(setup.page.width, setup.page.height, false)),
      papers_(std::make_unique<GuiComboBox>(&dialog, nullptr, controls.paper)),
      houseStyles_(std::make_unique<GuiComboBox>(&dialog, nullptr, controls.houseStyle)) {
    // The size was first looked up upright; now it is tried turned. If neither fits, the page
    // counts as landscape when it is wider than high, and it gets the custom row.
    if (row_ < 0) {
        row_ = PaperSizeTable::FindRow(setup.page.width, setup.page.height, true);
        isLandscape_ = row_ >= 0 || setup.page.width > setup.page.height;
    }
    if (row_ < 0) row_ = PaperSizeTable::kCustomRow;
    dialog_.CheckButton(isLandscape_ ? controls_.landscape : controls_.portrait, true);
    ListPapers();
    ListHouseStyles();
}

PageSetupChooser::~PageSetupChooser() = default;

// A size of its own is there only while the page has one.
void PageSetupChooser::ListPapers() {
    // Rows of the list are used as rows of the table, here and in Apply. That holds only while the
    // custom row is the last, since leaving it out would otherwise shift those behind it.
    for (int row = 0; row < PaperSizeTable::kCount; ++row)
        if (row != PaperSizeTable::kCustomRow || row == row_)
            papers_->AddString(ResId(PaperSizeTable::NameOf(row)));
    papers_->SetSelection(row_);
}

void PageSetupChooser::ListHouseStyles() {
    VellomarComponentManager manager(ComponentKind::HouseStyles);
    manager.Rescan();
    // The entry for no house style always takes row 0, which is why Apply looks for a selection
    // above 0.
    houseStyles_->AddString(ResId(Texts::None));
    houseStyles_->SetSelection(0);
    for (const ComponentName& style : manager.ListComponents()) {
        const int row = houseStyles_->AddString(style.name);
        // The file is compared rather than the name, as the setup knows its style by file.
        if (setup_.houseStyle.IsSet() && manager.GetFile(style) == setup_.houseStyle)
            houseStyles_->SetSelection(row);
    }
}

void PageSetupChooser::Apply() {
    const int row = papers_->GetSelection();
    const bool isLandscape = dialog_.IsButtonChecked(controls_.landscape);
    // A page that stays as it was keeps its margins, which may come from the file.
    const bool isChanged = row != row_ || isLandscape != isLandscape_;
    // The custom row stands for the page's own size, so there are no measures to fetch for it and
    // the page stays.
    if (isChanged && row >= 0 && row != PaperSizeTable::kCustomRow) {
        const PaperSizeTable::Page paper = PaperSizeTable::Get(row, isLandscape);
        const auto& [left, right, top, bottom] = paper.margins;
        // The paper has one pair of side margins, which fills both pairs of the page.
        setup_.page = {paper.width, paper.height, left, right, left, right, top, bottom};
    }
    VellomarComponentManager manager(ComponentKind::HouseStyles);
    manager.Rescan();
    const bool isStyled = houseStyles_->GetSelection() > 0;
    // The style is found again by the name that is shown; without one an unset file clears the
    // earlier choice.
    setup_.houseStyle = isStyled ? manager.GetFile(houseStyles_->GetText()) : DiskFile();
}
