/*
 * Runs the print dialog on copies: settings_ holds the caller's settings and setup_ the
 * application's printer setup. A change of printer or page format enables or disables controls,
 * then fits the scale, then renews the note about paper, in that order, as each step reads what
 * the earlier ones left. FitScale and TellOfPaper read the controls into a temporary
 * PrintSettings. Accept checks the input first and only then replaces settings_, the application's
 * setup and the remembered options.
 */
#include "dialogs/files/print_dialog.h"

#include "core/resources/resource_number.h"
#include "core/tree/tree_node.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "texts/application.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

enum Control {
    kViewOptions = 1000,
    kColours = 1008,
    kBothSides = 1009,
    kPaperNote = 1010,
    kPrinters = 1139,
    kCopies = 1154,
    kCollate = 8192,
    kLastPageFirst = 8193,
    kOrder = 8194,
    kScale = 8195,
    kAllPages = 8196,
    kSomePages = 8197,
    kRange = 8198,
    kSinglePages = 8214,
    kSpreads = 8215,
    kBooklet = 8216,
    kTwoUp = 8218,
    kFileInformation = 8225,
    kCropMarks = 8230,
    kBorder = 8231,
    kFitToPaper = 8232,
};

constexpr int kMostCopies = 999;
constexpr int kScales[] = {50, 64, 71, 81, 100, 115, 122, 141, 200}; // percent

// Radio buttons in the order of the values that they stand for.
constexpr int kFormats[] = {kSinglePages, kSpreads, kBooklet, kTwoUp};
// An enum value is the index here, and Accept casts the index back, so a new button must keep the
// order of PrintSettings::SubRange.
constexpr int kSubRanges[] = {8217, 8210, 8224};

// As they were chosen last.
struct Remembered {
    // One row ties a check box to its setting and its last state. Rows without a key are skipped
    // by LoadChoices and StoreChoices, so they last only as long as the program runs.
    int control;
    bool PrintSettings::*value;
    bool isChosen = false;
    const WChar* key = nullptr; // in the preferences
};
Remembered remembered[] = {
    {kCropMarks, &PrintSettings::cropMarks},
    {kBorder, &PrintSettings::border},
    {kFileInformation, &PrintSettings::fileInformation},
    {kViewOptions, &PrintSettings::usesViewOptions, false, u"PrintViewMenuOptions"},
    {kColours, &PrintSettings::usesColours, true, u"PrintColouredObjects"},
};

int ToPercent(float scale) {
    constexpr float kRounding = 0.1F; // of papers' sizes
    return static_cast<int>(scale * 100 + kRounding);
}

template <size_t count>
int FindChecked(const GuiWindow& dialog, const int (&buttons)[count]) {
    const auto* const found =
        std::ranges::find_if(buttons, [&](int button) { return dialog.IsButtonChecked(button); });
    // With no button checked the result is 0, the same as for the first button.
    return found == std::end(buttons) ? 0 : static_cast<int>(found - buttons);
}

} // namespace

PrintDialog::PrintDialog(GuiWindow* parent, const PrintSettings& settings,
                         const PrintedPageSize& page)
    : GuiDialog(ResId(900_dialog), parent), settings_(settings), page_(page) {
    GetApplicationPrintSetup(setup_);
    // The settings come with a scale that was reduced for two pages. The larger one is kept, so
    // that FitScale can bring it back: with 70 now and 100 normally, scaleBefore_ becomes 100.
    if (settings.format != PrintSettings::Format::Single &&
        settings.scale < settings.normalSizeScale)
        scaleBefore_ = settings.normalSizeScale;
}

void PrintDialog::LoadChoices(const TreeNode& section) {
    // The present state is passed as the default for a key that the section lacks.
    for (Remembered& option : remembered)
        if (option.key) option.isChosen = section.GetBool(option.key, option.isChosen);
}

void PrintDialog::StoreChoices(TreeNode& section) {
    for (const Remembered& option : remembered)
        if (option.key) section.SetChild(std::make_unique<TreeNode>(option.key, option.isChosen));
}

void PrintDialog::BuildControls() {
    printers_ = std::make_unique<GuiComboBox>(this, this, kPrinters);
    scale_ = std::make_unique<GuiComboBox>(this, this, kScale);
    order_ = std::make_unique<ImageStaticControl>(this, kOrder);
    ShowPrinters();
    for (const int percent : kScales)
        scale_->AddString(String(percent) + u'%');

    // Buttons and scale are set before FitScale, TellOfPaper and ShowOrder, which read them from
    // the controls.
    CheckButton(settings_.IsAllPages() ? kAllPages : kSomePages, true);
    SetControlText(kRange, settings_.GetRange());
    CheckButton(kSubRanges[static_cast<int>(settings_.normalSubRange)], true);
    CheckButton(kFormats[static_cast<int>(settings_.format)], true);
    SetControlText(kCopies, String(static_cast<int>(settings_.copies)));
    CheckButton(kCollate, settings_.collate || printsParts_);
    CheckButton(kLastPageFirst, settings_.isLastPageFirst);
    CheckButton(kBothSides, settings_.isTwoSided);
    CheckButton(kFitToPaper, settings_.FitsToPaper());
    for (const Remembered& option : remembered)
        CheckButton(option.control, option.isChosen);
    ShowScale(settings_.scale);
    // The paper of a file grows with its pages, so a scale reduced earlier goes back to the normal
    // one.
    if (setup_.IsPdfPrinter()) FitScale();
    TellOfPaper();
    ShowOrder();
    EnableDependentControls();
    CentreOnParent();
}

void PrintDialog::ShowPrinters() {
    const std::vector<String> names = PrintSetup::GetPrinterNames();
    for (const String& name : names)
        printers_->AddString(name);
    const bool isThere = std::ranges::find(names, setup_.GetDeviceName()) != names.end();
    if (!isThere) setup_.LoadDefaultPrinter(); // the last one is gone
    printers_->SelectString(setup_.GetDeviceName());
}

void PrintDialog::ShowScale(int percent) {
    scale_->SelectString(String(percent) + u'%');
}

int PrintDialog::GetScale() const {
    return scale_->GetText().Replace(u"%", u"").ToInt();
}

void PrintDialog::ShowOrder() {
    static constexpr int kPictures[] = {8226_picture, 8227_picture, 8228_picture, 8229_picture};
    // Last page first counts 1 and collating counts 2: collating alone gives 2 and so picture
    // 8228, both give 3 and so 8229.
    const int index = IsButtonChecked(kLastPageFirst) + 2 * IsButtonChecked(kCollate);
    // The dialog owns the bitmap, as the control is handed only a plain pointer.
    orderPicture_ = std::make_unique<GuiBitmap>(ResId(kPictures[index]));
    order_->SetBitmap(orderPicture_.get());
}

void PrintDialog::EnableDependentControls() {
    EnableControl(kScale, !IsButtonChecked(kFitToPaper));
    EnableControl(kCopies, !printsParts_);
    EnableControl(kCollate, !printsParts_);
    // A file has pages, and no sides.
    EnableControl(kBothSides, !setup_.IsPdfPrinter());
    // Sheets of two pages side by side are neither odd nor even.
    const bool hasKinds = IsButtonChecked(kSinglePages) || IsButtonChecked(kBooklet);
    for (const int button : kSubRanges)
        EnableControl(button, hasKinds);
}

// On a printer two pages share the paper of one; that of a file grows with them.
void PrintDialog::FitScale() {
    // The scale from before the last reduction returns first, so that each format is measured from
    // the user's own scale. If 100 was cut to 70 for two pages, single pages get 100 again, and
    // another shared format starts from 100, not 70.
    if (scaleBefore_ > 0) ShowScale(std::exchange(scaleBefore_, 0));
    if (IsButtonChecked(kSinglePages) || setup_.IsPdfPrinter()) return;
    PrintSettings settings = settings_;
    ReadSheet(settings);
    const int most = ToPercent(SheetContent(settings, page_).GetMostSharedScale());
    if (GetScale() <= most) return;
    scaleBefore_ = GetScale();
    ShowScale(most);
}

// What is larger than all paper of the printer is made smaller.
void PrintDialog::TellOfPaper() {
    // A copy takes the state of the controls, so that settings_ stays untouched until Accept.
    PrintSettings settings = settings_;
    ReadSheet(settings);
    const SheetContent content(settings, page_);
    const SheetSize wanted = content.ChoosePaper(setup_);
    SheetSize found = wanted;
    setup_.FindPaper(found.width, found.length);
    // The note is cleared when no paper has a usable width or when the content has room on the
    // paper found.
    if (found.width <= 0 || content.HasRoomOn(found))
        return SetControlText(kPaperNote, String());
    const auto rounded = [](float millimetres) {
        return String(static_cast<int>(millimetres + 0.5F));
    };
    SetControlText(kPaperNote, ResId(Texts::NoPaperOfThatSize)
                                   .GetString()
                                   .Replace(u"%1", rounded(wanted.width))
                                   .Replace(u"%2", rounded(wanted.length))
                                   .Replace(u"%3", String(ToPercent(content.GetMostScale(found)))));
}

void PrintDialog::ChooseRange() {
    // Typing a range selects some pages, and emptying the field goes back to all pages.
    const bool isEmpty = GetControlText(kRange).IsEmpty();
    CheckButton(kSomePages, !isEmpty);
    CheckButton(kAllPages, isEmpty);
}

bool PrintDialog::OnCommand(int id, int code, HWND control) {
    if (id == kFitToPaper) EnableDependentControls();
    if (id == kFitToPaper || id == kCropMarks) TellOfPaper();
    if (id == kCollate || id == kLastPageFirst) ShowOrder();
    if (id == kRange && code == EN_CHANGE) ChooseRange();
    if (std::ranges::find(kFormats, id) != std::end(kFormats)) {
        // FitScale may change the scale on which the note depends, so TellOfPaper comes last.
        EnableDependentControls();
        FitScale();
        TellOfPaper();
    }
    return GuiDialog::OnCommand(id, code, control);
}

void PrintDialog::OnComboLostFocus(GuiComboBox* combo) {
    if (combo == scale_.get()) TellOfPaper(); // it may have been typed
}

void PrintDialog::OnComboSelectionChanged(GuiComboBox* combo) {
    if (combo == scale_.get()) return TellOfPaper();
    // Only the list of printers is left here. The printer is chosen first, because the calls below
    // ask setup_ about it.
    setup_.ChoosePrinter(printers_->GetText());
    EnableDependentControls();
    FitScale();
    TellOfPaper();
}

// What cannot be printed is said, and the dialog stays.
void PrintDialog::Accept() {
    // Both checks work on this copy, so a refusal leaves settings_ and the remembered options as
    // they were.
    PrintSettings settings = settings_;
    if (!ReadPages(settings)) {
        ShowMessage(ResId(Texts::WritePagesLikeThis).GetString());
        ::SetFocus(GetControl(kRange));
        return;
    }
    ReadSheet(settings);
    const int scale = GetScale();
    // ReadSheet ignores a scale below 1 and keeps the old one, so the text has to be tested here.
    // When pages are fitted to the paper, the scale doesn't matter.
    if (!settings.FitsToPaper() && scale < 1) {
        ShowMessage(ResId(Texts::PrintedSizeTooSmall).GetString());
        ::SetFocus(GetControl(kScale));
        return;
    }
    // Keeps the scale from before a reduction: 100 cut to 70 is stored as scale 70 and
    // normalSizeScale 100, from which the constructor restores it next time.
    settings.normalSizeScale = scaleBefore_ > 0 ? scaleBefore_ : settings.scale;

    settings.normalSubRange = settings.bookletSubRange =
        static_cast<PrintSettings::SubRange>(FindChecked(*this, kSubRanges));
    // Clamped before the cast, so the number always fits int16_t: 0 becomes 1, and 5000 becomes
    // 999.
    settings.copies =
        static_cast<int16_t>(std::clamp(GetControlText(kCopies).ToInt(), 1, kMostCopies));
    // For parts the box is checked and disabled, which is no choice of the user's, so the old
    // value stays.
    if (!printsParts_) settings.collate = IsButtonChecked(kCollate);
    settings.isLastPageFirst = IsButtonChecked(kLastPageFirst);
    settings.isTwoSided = IsButtonChecked(kBothSides);
    for (Remembered& option : remembered)
        settings.*option.value = option.isChosen = IsButtonChecked(option.control);
    settings_ = settings;
    SetApplicationPrintSetup(setup_);
    EndModal(true);
}

bool PrintDialog::ReadPages(PrintSettings& settings) {
    const bool isAll = IsButtonChecked(kAllPages);
    settings.SetAllPages(isAll);
    // The text is not looked at when all pages are chosen; otherwise false from SetRange makes
    // Accept show how to write pages.
    return isAll || settings.SetRange(GetControlText(kRange));
}

// How pages lie on the paper.
void PrintDialog::ReadSheet(PrintSettings& settings) const {
    settings.SetFitsToPaper(IsButtonChecked(kFitToPaper));
    if (const int scale = GetScale(); scale >= 1) settings.scale = scale;
    settings.format = static_cast<PrintSettings::Format>(FindChecked(*this, kFormats));
    settings.cropMarks = IsButtonChecked(kCropMarks);
}
