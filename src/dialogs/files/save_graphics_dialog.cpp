/*
 * Asks which pages become pictures, for what purpose and how large. A row of kTargetRows fixes the
 * format, and sizes_ holds the size for the same row. Scale and resolution are two views of one
 * size: FollowResolution and FollowScale each derive the other, through the height of the stave.
 * The combo boxes report edits to ReadCombo, which ignores text that the dialog itself put there.
 * Accept reads both boxes once more, fills options_ and keeps target and sizes for the next
 * dialog.
 */
#include "dialogs/files/save_graphics_dialog.h"

#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "dialogs/controls/zoom_combo_box.h"
#include "graphics/display_surface.h"
#include "gui/dialogs/folder_chooser.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "score/options/music_options.h"
#include "texts/gui.h"
#include "texts/pictures.h"
#include "view/geometry/view_transform.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

enum Control {
    kPageList = 104,
    kName = 109,
    kBrowse = 110,
    kPreview = 111,
    kCrop = 112,
    kRectangles = 114,
    kSmoothed = 116,
    kScale = 200,
    kAllPages = 301,
    kSomePages = 302,
    kRectangle = 303,
    kSelection = 304,
    kEmbedFonts = 1000,
    kUseSubFolder = 1001,
    kSubFolder = 1002,
    kTargets = 1003,
    kFolder = 1004,
    kResolution = 1006,
    kViewOptions = 1007,
    kInColour = 1013,
    kWholeDots = 1014,
    kBlackAndWhite = 1015,
};

constexpr int kPageButtons[] = {kAllPages, kSomePages, kRectangle, kSelection};

struct Switch {
    int control;
    bool SaveGraphicsOptions::*value;
};
// BuildControls and Accept both walk this table, so an option added here is shown and read back
// without further code.
constexpr Switch kSwitches[] = {
    {kPreview, &SaveGraphicsOptions::hasPreview},
    {kCrop, &SaveGraphicsOptions::isCropped},
    {kRectangles, &SaveGraphicsOptions::drawsLinesAsRectangles},
    {kSmoothed, &SaveGraphicsOptions::isSmoothed},
    {kEmbedFonts, &SaveGraphicsOptions::embedsFonts},
    {kUseSubFolder, &SaveGraphicsOptions::usesSubFolder},
    {kViewOptions, &SaveGraphicsOptions::looksLikeScreen},
    {kInColour, &SaveGraphicsOptions::isInColour},
    {kBlackAndWhite, &SaveGraphicsOptions::isBlackAndWhite},
};

enum Format { EPS, BMP, PICT, EMF, TIFF };

// The row's index is also the selection in the list, the index into sizes_ and the value of
// lastTarget. With a resolution other than 0, as in {2, 300}, the size starts from that and the
// scale is derived; with {4, 0} it starts from the scale.
struct Target {
    int name;
    Format format;
    SaveGraphicsDialog::Size size; // at first
    int code;                      // of the program
    int compression;
};

constexpr Target kTargetRows[] = {
    {Texts::ForLongDocument, EPS, {4, 0}, 0x46726135, 0},
    {Texts::ForIllustration, EPS, {4, 0}, 0x41525435, 0},
    {Texts::ForPageLayout, EPS, {4, 0}, 0x696E446E, 0},
    {Texts::ForNewsletter, EPS, {4, 0}, 0x414C4436, 0},
    {Texts::ForVectorDrawing, EPS, {4, 0}, 0x43647277, 0},
    {Texts::ForTextDocument, TIFF, {2, 300}, 0, 2},
    {Texts::ForWordProcessor, TIFF, {2, 300}, 0, 2},
    {Texts::ForNotebook, TIFF, {2, 0}, 0x4D4B4259, 1},
    {Texts::ForPoster, EPS, {4, 0}, 0x41474431, 0},
    {Texts::ForPainting, TIFF, {2, 0}, 0x46483131, 1},
    {Texts::ForPresentation, TIFF, {2, 300}, 0, 2},
    {Texts::EPSInOriginalSize, EPS, {1, 0}, 0, 0},
    {Texts::ForSpreadsheet, TIFF, {2, 300}, 0, 2},
    {Texts::ForMagazine, EPS, {4, 0}, 0x58505233, 0},
    {Texts::ForDatabase, TIFF, {2, 300}, 0, 2},
    {Texts::ForDrawingInText, TIFF, {2, 300}, 0, 2},
    {Texts::AsBMP, BMP, {1, 300}, 0, 0},
    {Texts::AsEMF, EMF, {4, 0}, 0, 0},
    {Texts::AsEPS, EPS, {4, 0}, 0x41525435, 0},
    {Texts::AsTIFF, TIFF, {1, 300}, 0x41525435, 2},
};

// As it was chosen last.
int lastTarget = 0;
bool hasWholeDots = true;
// Filled from the table at the first call, one size for each row. The constructor copies the list
// and Accept writes it back, so a cancelled dialog changes nothing here.
std::vector<SaveGraphicsDialog::Size>& GetLastSizes() {
    static std::vector<SaveGraphicsDialog::Size> sizes = [] {
        std::vector<SaveGraphicsDialog::Size> first;
        for (const Target& target : kTargetRows)
            first.push_back(target.size);
        return first;
    }();
    return sizes;
}

constexpr int kResolutions[] = {75, 150, 300, 600, 1200};
constexpr double kLeastResolution = 5;
constexpr double kMmPerInch = 25.4;
constexpr double kPixelsPerMm = 32; // of a stave's height in millimetres, at a scale of 1
constexpr int kScreenSize = 4;      // in the options

} // namespace

SaveGraphicsDialog::SaveGraphicsDialog(GuiWindow* parent, const SaveGraphicsOptions& options,
                                       const MusicOptions& rules, const PartSelection& part)
    : GuiDialog(ResId(1399_dialog), parent), options_(options),
      staveHeight_(rules.GetStaveHeightmm(part)), sizes_(GetLastSizes()) {}

// Defined here, where ZoomComboBox is complete, as its unique_ptr needs that to delete it.
SaveGraphicsDialog::~SaveGraphicsDialog() = default;

void SaveGraphicsDialog::BuildControls() {
    targets_ = std::make_unique<GuiListBox>(this, this, kTargets);
    scaleBox_ = std::make_unique<ZoomComboBox>(this, this, kScale, ZoomComboBox::Sizes::Few);
    resolutionBox_ = std::make_unique<MaskedComboBox>(
        this, this, kResolution, EditMask(ResId(Texts::DecimalCharacters).GetString()));
    for (const Target& target : kTargetRows)
        targets_->AddString(ResId(target.name).GetString());
    for (const int resolution : kResolutions)
        resolutionBox_->AddString(String(resolution));

    for (const Switch& option : kSwitches)
        CheckButton(option.control, options_.*option.value);
    SetControlText(kFolder, options_.GetFolder());
    SetControlText(kName, options_.fileName);
    SetControlText(kSubFolder, options_.subFolder); // after the name, which it follows
    CheckButton(kWholeDots, hasWholeDots);
    ShowPages();
    // The selection is followed by a direct call, so that size and enabled controls are set
    // without relying on a message from the list.
    targets_->SetSelection(lastTarget);
    ChooseTarget(lastTarget);
    CentreOnParent();
}

// --- Pages ---

void SaveGraphicsDialog::ShowPages() {
    EnableControl(kSelection, options_.hasSelection);
    EnableControl(kRectangle, options_.hasRectangle);
    // A flag left from an earlier time must not select a button that is now disabled.
    if (!options_.hasSelection) options_.SetSelectedPassage(false);
    if (!options_.hasRectangle) options_.SetRectangle(false);
    const bool isAll = options_.IsAllPages();
    // A list of pages counts as kAllPages here, so that emptying the list later has a button to go
    // back to.
    pagesButton_ = options_.IsSelectedPassage() ? kSelection
                   : options_.IsRectangle()     ? kRectangle
                                                : kAllPages;
    if (pagesButton_ == kAllPages && !isAll) SetControlText(kPageList, options_.GetPageRange());
    ChoosePages(pagesButton_ == kAllPages && !isAll ? kSomePages : pagesButton_);
}

void SaveGraphicsDialog::ChoosePages(int button) {
    for (const int other : kPageButtons)
        CheckButton(other, other == button);
    EnableControl(kCrop, button != kRectangle);
    // Returns before pagesButton_ changes, so it still names the button from before the list was
    // typed.
    if (button == kSomePages) return;
    pagesButton_ = button;
    // Clearing the field can send EN_CHANGE and lead back here through PageListChanged. By then
    // pagesButton_ is the new button and the field is empty, so the second pass ends without
    // another change.
    if (GetControlText(kPageList).IsNotEmpty()) SetControlText(kPageList, String());
}

void SaveGraphicsDialog::PageListChanged() {
    ChoosePages(GetControlText(kPageList).IsEmpty() ? pagesButton_ : kSomePages);
}

// --- What the pictures are for ---

void SaveGraphicsDialog::ChooseTarget(int row) {
    // A negative row means that nothing is selected in the list; the former target stays.
    if (row < 0) return;
    // Set before the calls below, which look up the format and size by target_.
    target_ = row;
    EnableControls();
    const Size size = sizes_[target_];
    isScreenSize_ = size.scale == 0;
    // A stored scale of 0 marks screen size. The 1 merely keeps scale_ usable, while isScreenSize_
    // decides.
    scale_ = isScreenSize_ ? 1 : size.scale;
    if (size.resolution != 0) return FollowResolution(size.resolution);
    ShowScale();
    FollowScale();
}

void SaveGraphicsDialog::EnableControls() {
    const Format format = kTargetRows[target_].format;
    const bool isBitmap = format == BMP || format == TIFF;
    EnableControl(kPreview, format == EPS);
    EnableControl(kEmbedFonts, format == EPS);
    EnableControl(kScale, format == EMF);
    EnableControl(kResolution, isBitmap || format == PICT);
    EnableControl(kBlackAndWhite, isBitmap);
    // Vector formats can always have colour; bitmaps only while black and white is off.
    EnableControl(kInColour, !isBitmap || !IsButtonChecked(kBlackAndWhite));
    EnableControl(kWholeDots, format != EPS);
    EnableControl(kSubFolder, IsButtonChecked(kUseSubFolder));
    EnableControl(IDOK, GetControlText(kName).Trimmed().IsNotEmpty());
}

void SaveGraphicsDialog::OnListSelectionChanged(GuiListBox* list) {
    ChooseTarget(list->GetSelection());
}

// --- Size ---

double SaveGraphicsDialog::Fitted(double dotsPerMm) const {
    constexpr int spaces = 4;
    constexpr double rounding = 1e-6; // or what fits already would shrink each time
    if (!IsButtonChecked(kWholeDots)) return dotsPerMm;
    // Cuts the space between two lines to whole dots, at least one. A stave of 7 mm at 300 dots
    // per inch has 11.811 dots per mm, so 20.67 for each space; 20 remain, which gives 80 / 7 =
    // 11.43 dots per mm or about 290.29 per inch. Fitting that again yields 20 once more.
    const double dots = std::trunc(staveHeight_ * dotsPerMm / spaces + rounding);
    return std::max(dots, 1.0) * spaces / staveHeight_;
}

void SaveGraphicsDialog::FollowResolution(double dotsPerInch) {
    // The lower limit also keeps zero and negative input out of the calculation.
    const double dotsPerMm = Fitted(std::max(dotsPerInch, kLeastResolution) / kMmPerInch);
    // For a stave of 7 mm with 80 dots, the scale is 80 / 32 = 2.5.
    scale_ = staveHeight_ * dotsPerMm / kPixelsPerMm;
    isScreenSize_ = false;
    // The fitted resolution is stored, not the typed one. As it isn't 0, ChooseTarget will start
    // from it next time.
    sizes_[target_].resolution = dotsPerMm * kMmPerInch;
    ShowScale();
    ShowResolution(dotsPerMm * kMmPerInch);
}

void SaveGraphicsDialog::FollowScale() {
    // Screen size takes its density from the display. Otherwise scale 4 with a stave of 7 mm gives
    // 128 / 7 = 18.29 dots per mm.
    double dotsPerMm =
        isScreenSize_ ? DisplaySurface().GetPixelsPerMm() : scale_ * kPixelsPerMm / staveHeight_;
    // For EPS the box for whole dots is disabled but may still be checked, so Fitted must not be
    // asked.
    if (kTargetRows[target_].format != EPS) dotsPerMm = Fitted(dotsPerMm);
    // Fitting may have lowered the density, so the scale is derived from it again to keep both in
    // agreement.
    if (!isScreenSize_) scale_ = staveHeight_ * dotsPerMm / kPixelsPerMm;
    sizes_[target_].scale = isScreenSize_ ? 0 : scale_;
    ShowResolution(dotsPerMm * kMmPerInch);
}

void SaveGraphicsDialog::ShowScale() {
    ZoomSetting zoom;
    zoom.mode = isScreenSize_ ? ZoomSetting::ActualSize : ZoomSetting::Free;
    zoom.requested = zoom.factor = static_cast<float>(scale_);
    scaleBox_->SetZoom(zoom);
    // Read back from the box rather than built here, so that ReadCombo compares with exactly what
    // the box returns.
    shownScale_ = scaleBox_->GetText();
}

void SaveGraphicsDialog::ShowResolution(double dotsPerInch) {
    constexpr int decimals = 4;
    resolutionBox_->SelectString(String(dotsPerInch, decimals, true));
    shownResolution_ = resolutionBox_->GetText();
}

// What the box shows already was perhaps rounded.
void SaveGraphicsDialog::ReadCombo(const GuiComboBox* combo) {
    // Selection, Enter, loss of focus and Accept all come here, often with the same text.
    // Resolution is shown with four decimals, so reading back an unchanged 290.2857 would replace
    // the exact value with a rounded one.
    const String text = combo->GetText();
    if (combo == resolutionBox_.get() && text != shownResolution_)
        return FollowResolution(TypedNumber(text));
    if (combo != scaleBox_.get() || text == shownScale_) return;
    const ZoomSetting zoom = scaleBox_->GetZoom();
    isScreenSize_ = zoom.mode == ZoomSetting::ActualSize;
    scale_ = isScreenSize_ ? 1 : zoom.factor;
    // FollowScale renews only the resolution box, so the new text of the scale box is noted here.
    shownScale_ = text;
    FollowScale();
}

void SaveGraphicsDialog::OnComboSelectionChanged(GuiComboBox* combo) {
    ReadCombo(combo);
}

void SaveGraphicsDialog::OnComboLostFocus(GuiComboBox* combo) {
    ReadCombo(combo);
}

void SaveGraphicsDialog::OnComboEnter(GuiComboBox* combo) {
    ReadCombo(combo);
}

// --- The rest ---

void SaveGraphicsDialog::ChooseFolder() {
    FolderChooser chooser(*this, ResId(Texts::ChoosePictureFolder));
    chooser.SetPath(GetControlText(kFolder));
    if (chooser.Run()) SetControlText(kFolder, chooser.GetPath());
}

bool SaveGraphicsDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kAllPages:
    case kRectangle:
    case kSelection:
        ChoosePages(id);
        break;
    case kSomePages:
        ChoosePages(id);
        ::SetFocus(GetControl(kPageList));
        break;
    case kPageList:
        if (code == EN_CHANGE) PageListChanged();
        break;
    case kName:
        if (code != EN_CHANGE) break;
        // The subfolder takes the new name at each change, replacing whatever was typed there.
        SetControlText(kSubFolder, GetControlText(kName));
        EnableControls();
        break;
    case kUseSubFolder:
    case kBlackAndWhite:
        EnableControls();
        break;
    case kWholeDots:
        // Choosing the same target again computes its size anew with the changed state of the box.
        ChooseTarget(target_);
        break;
    case kBrowse:
        ChooseFolder();
        break;
    }
    return GuiDialog::OnCommand(id, code, control);
}

void SaveGraphicsDialog::Accept() {
    // Enter can confirm the dialog while a box still has the focus, so text typed last is read
    // here. The resolution comes first, as following it may renew the scale box, which then counts
    // as unchanged.
    ReadCombo(resolutionBox_.get());
    ReadCombo(scaleBox_.get());
    if (!options_.SetPageRange(GetControlText(kPageList))) {
        ShowMessage(ResId(Texts::TypePagesLikeThis).GetString());
        ::SetFocus(GetControl(kPageList));
        return;
    }
    options_.SetSelectedPassage(IsButtonChecked(kSelection));
    options_.SetRectangle(IsButtonChecked(kRectangle));
    for (const Switch& option : kSwitches)
        options_.*option.value = IsButtonChecked(option.control);
    options_.SetFolder(GetControlText(kFolder).Trimmed());
    options_.subFolder = GetControlText(kSubFolder).Trimmed();
    options_.fileName = GetControlText(kName).Trimmed();
    const Target& target = kTargetRows[target_];
    options_.format = target.format;
    options_.tiffCompression = target.compression;
    options_.targetCode = target.code;
    options_.sizeMode = isScreenSize_ ? kScreenSize : 0;
    options_.scale = static_cast<float>(scale_);
    // Reached only after the page list was accepted, so a refused list leaves the remembered
    // target and sizes alone.
    GetLastSizes() = sizes_;
    lastTarget = target_;
    hasWholeDots = IsButtonChecked(kWholeDots);
    EndModal(true);
}
