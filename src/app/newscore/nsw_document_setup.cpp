/*
 * Changes the wizard's score at once, since the later pages depend on its paper and staves.
 * Selecting a paper loads another score through ChoosePaper, and ShowPageSize then sets the
 * controls to the page of that score. Size and orientation go the other way, from the controls
 * through ApplyPageSize to SetPage. Going on, or finishing while this page is current, leads
 * through CheckInstruments, which asks if there are none.
 */
#include "app/newscore/nsw_document_setup.h"

#include "core/system/user_locale.h"
#include "dialogs/controls/component_lists.h"
#include "dialogs/instruments/create_instrument_dialog.h"
#include "document/manuscript_paper.h"
#include "document/paper_sizes.h"
#include "document/score.h"
#include "score/edit_context.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "texts/files.h"

namespace {

enum Control {
    kPapers = 100,
    kSizes = 413,
    kLandscape = 424,
    kPortrait = 425,
    kInstruments = 1010
};

PageGeometry GetPaper(int row, bool isLandscape) {
    const PaperSizeTable::Page paper = PaperSizeTable::Get(row, isLandscape);
    const auto& [left, right, top, bottom] = paper.margins;
    // Left and right stand here twice: the second pair is for right-hand pages, which get the same
    // margins.
    return {paper.width, paper.height, left, right, left, right, top, bottom};
}

// The same paper turned by a quarter, with its margins.
PageGeometry Turn(const PageGeometry& page) {
    PageGeometry turned = page;
    std::swap(turned.width, turned.height);
    // To landscape the sheet turns anticlockwise, to portrait clockwise, so two turns restore the
    // margins. Left 10, right 15, top 20, bottom 25 in portrait become left 20, right 25, top 15,
    // bottom 10 in landscape, and then 10, 15, 20, 25 again.
    const bool toLandscape = page.width < page.height;
    turned.left = toLandscape ? page.top : page.bottom;
    turned.right = toLandscape ? page.bottom : page.top;
    turned.top = toLandscape ? page.right : page.left;
    turned.bottom = toLandscape ? page.left : page.right;
    turned.rightPageLeft = turned.left;
    turned.rightPageRight = turned.right;
    return turned;
}

// The row of the paper that printers of the user's country have for A4, A3, Letter or Tabloid,
// which may be the same one; -1 for other papers.
int FindLocalPaper(int row) {
    constexpr struct {
        int european, american; // codes
    } kPairs[] = {{9, 1}, {8, 3}};
    // Either size of a pair leads to the local one: in a Letter country both A4 and Letter give
    // the row of Letter.
    for (const auto& [european, american] : kPairs) {
        const int europeanRow = PaperSizeTable::FindCode(european);
        const int americanRow = PaperSizeTable::FindCode(american);
        if (row == europeanRow || row == americanRow)
            return IsLetterPaperCountry() ? americanRow : europeanRow;
    }
    return -1;
}

} // namespace

NSWDocumentSetup::NSWDocumentSetup(NewScoreWizard& wizard)
    : NewScoreWizardPage(wizard, ResId(111_dialog), ResId(Texts::PaperAndInstrumentsPage)) {}

NSWDocumentSetup::~NSWDocumentSetup() = default;

void NSWDocumentSetup::BuildControls() {
    papers_ = std::make_unique<TemplatesListBox>(this, this, kPapers, GetWizard().GetPaper(),
                                                 GetWizard().GetPapers());
    sizes_ = std::make_unique<GuiComboBox>(this, this, kSizes);
    // The row of the paper that is loaded, to which the list returns when another can't be read.
    paperRow_ = papers_->GetSelection();
    ShowPageSize();
}

// Typing finds a paper.
bool NSWDocumentSetup::AfterMove() {
    papers_->SetFocus();
    return true;
}

// --- The page ---

void NSWDocumentSetup::ShowPageSize() {
    const PageGeometry page =
        GetWizard().GetMusic().GetEngravingRules().GetPageGeometry(kFullScore);
    const bool isLandscape = page.width > page.height;
    CheckButton(kLandscape, isLandscape);
    CheckButton(kPortrait, !isLandscape);
    // Three cases follow. A size without a name is remembered in custom_. A local size keeps its
    // page and margins, and only the printer paper is set. The counterpart from abroad is
    // exchanged: A4 landscape becomes Letter landscape with the margins of the table. Other named
    // sizes are just shown.
    int row = PaperSizeTable::FindRow(page.width, page.height, isLandscape);
    const bool isCustom = row < 0 || row == PaperSizeTable::kCustomRow;
    if (isCustom) {
        row = PaperSizeTable::kCustomRow;
        custom_ = page;
    } else if (const int local = FindLocalPaper(row); local == row) {
        GetWizard().SetPrinterPaper(page);
    } else if (local >= 0) {
        row = local;
        GetWizard().SetPage(GetPaper(row, isLandscape));
    }
    sizes_->Clear();
    // The place in the list serves as the row in the table, here and in ApplyPageSize. As the
    // custom row may be left out, it has to be the last one.
    for (int i = 0; i < PaperSizeTable::kCount; ++i)
        if (i != PaperSizeTable::kCustomRow || isCustom)
            sizes_->AddString(ResId(PaperSizeTable::NameOf(i)));
    sizes_->SetSelection(row);
}

void NSWDocumentSetup::ApplyPageSize() {
    const int row = sizes_->GetSelection();
    const bool isLandscape = IsButtonChecked(kLandscape);
    if (row < 0) return;
    // custom_ itself is never turned, only what is handed on: 200 x 300 gives 300 x 200 for
    // landscape, and portrait brings back the original.
    if (row != PaperSizeTable::kCustomRow)
        GetWizard().SetPage(GetPaper(row, isLandscape));
    else
        GetWizard().SetPage(isLandscape == (custom_.width > custom_.height) ? custom_
                                                                            : Turn(custom_));
}

void NSWDocumentSetup::OnComboSelectionChanged(GuiComboBox*) {
    ApplyPageSize();
}

void NSWDocumentSetup::OnListSelectionChanged(GuiListBox*) {
    const int row = papers_->GetSelection();
    // Reading the loaded paper again would drop the instruments chosen since.
    if (row < 0 || row == paperRow_) return;
    if (GetWizard().ChoosePaper(papers_->GetSelectedText())) {
        paperRow_ = row;
        ShowPageSize();
    } else {
        // The wizard still has its old score, so the list goes back to the row of that one.
        papers_->SetSelection(paperRow_);
    }
}

// --- Instruments ---

bool NSWDocumentSetup::ChooseInstruments() {
    CreateInstrumentDialog dialog(GetSheet(), GetWizard().GetMusic());
    if (!dialog.DoModal()) return false;
    // The same edit goes to the dialog and to ScoreChanged, which reports what it gathered.
    const EditContext edit;
    dialog.ApplyTo(GetWizard().GetMusic(), edit);
    FitStaves(GetWizard().GetScore());
    GetWizard().ScoreChanged(edit);
    return true;
}

bool NSWDocumentSetup::CheckInstruments() {
    if (GetWizard().GetMusic().GetInstruments().GetInstruments().Count() > 0) return true;
    switch (AskYesNoCancel(ResId(Texts::ChooseInstrumentsNow))) {
    case kYes:
        // If the user cancels the dialog, this is false too, and the wizard stays on the page.
        return ChooseInstruments();
    case kNo:
        return true;
    default:
        return false;
    }
}

bool NSWDocumentSetup::Apply() {
    // On a later page there is nothing to ask: CanGoNext did so when the user left this one.
    return !GetWizard().IsCurrentPage(this) || CheckInstruments();
}

bool NSWDocumentSetup::OnCommand(int id, int, HWND) {
    if (id == kLandscape || id == kPortrait) ApplyPageSize();
    if (id == kInstruments) ChooseInstruments();
    return false;
}
