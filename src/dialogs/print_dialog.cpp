/*
 * Shows print settings in controls and reads them back when the user accepts. BuildControls fills
 * the controls from settings_. Accept changes a copy and puts it back only after the pages and the
 * scale have passed, so GetSettings gives the old values after a cancelled or refused attempt.
 */
#include "dialogs/print_dialog.h"

#include "core/resource_number.h"
#include "platform/dialogs.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kCopies = 1000,
    kCropMarks = 1001,
    kBorder = 1002,
    kCollate = 1009,
    kScale = 8195,
    kAllPages = 8196,
    kSomePages = 8197,
    kRange = 8198,
    kFitToPaper = 8232,
};

constexpr int kMostCopies = 999;

// Radio buttons in the order of the values that they stand for.
constexpr int kFormats[] = {8214, 8215, 8216, 8218};
// The index in such a table is cast to the enum and back, so the order must follow the enum: 8210,
// at index 1, stands for the value 1.
constexpr int kSubRanges[] = {8217, 8210, 8224};

template <size_t count>
int FindChecked(const GuiWindow& dialog, const int (&buttons)[count]) {
    const auto* const found =
        std::ranges::find_if(buttons, [&](int button) { return dialog.IsButtonChecked(button); });
    // With no button checked the result is 0, the first value, so that the cast of the caller does
    // not get an index past the table.
    return found == std::end(buttons) ? 0 : static_cast<int>(found - buttons);
}

} // namespace

PrintDialog::PrintDialog(GuiWindow* parent, const PrintSettings& settings)
    : GuiDialog(ResId(900_dialog), parent), settings_(settings) {}

void PrintDialog::BuildControls() {
    CheckButton(settings_.IsAllPages() ? kAllPages : kSomePages, true);
    SetControlText(kRange, settings_.GetRange());
    CheckButton(kSubRanges[static_cast<int>(settings_.normalSubRange)], true);
    CheckButton(kFormats[static_cast<int>(settings_.format)], true);
    SetControlText(kCopies, String(static_cast<int>(settings_.copies)));
    CheckButton(kCollate, settings_.collate);
    CheckButton(kFitToPaper, settings_.FitsToPaper());
    SetControlText(kScale, String(static_cast<int>(settings_.scale)));
    CheckButton(kCropMarks, settings_.cropMarks);
    CheckButton(kBorder, settings_.border);
    // Has to follow the CheckButton calls above, because it reads the state of those buttons.
    EnableDependentControls();
    CentreOnParent();
}

void PrintDialog::EnableDependentControls() {
    EnableControl(kRange, IsButtonChecked(kSomePages));
    EnableControl(kScale, !IsButtonChecked(kFitToPaper));
}

bool PrintDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) Accept();
    if (id == IDCANCEL) EndModal(false);
    if (id == kAllPages || id == kSomePages || id == kFitToPaper) EnableDependentControls();
    return false;
}

// What cannot be printed is said, and the dialog stays.
void PrintDialog::Accept() {
    PrintSettings settings = settings_;
    if (!ReadPages(settings)) return ShowMessage(ResId(1671_text).GetString());
    settings.SetFitsToPaper(IsButtonChecked(kFitToPaper));
    const int scale = GetControlText(kScale).ToInt();
    // The scale matters only when the pages are not fitted to the paper. When they are, a scale
    // below 1 is passed over and the former one kept, while a usable one such as 80 is still
    // stored for later.
    if (!settings.FitsToPaper() && scale < 1) return ShowMessage(ResId(1670_text).GetString());
    if (scale >= 1) settings.scale = scale;

    settings.format = static_cast<PrintSettings::Format>(FindChecked(*this, kFormats));
    // One group of buttons sets both subranges, though BuildControls shows only the normal one.
    settings.normalSubRange = settings.bookletSubRange =
        static_cast<PrintSettings::SubRange>(FindChecked(*this, kSubRanges));
    // Out of range numbers are corrected without a message: 0 becomes 1 and 5000 becomes 999,
    // which fits into 16 bits.
    settings.copies =
        static_cast<int16_t>(std::clamp(GetControlText(kCopies).ToInt(), 1, kMostCopies));
    settings.collate = IsButtonChecked(kCollate);
    settings.cropMarks = IsButtonChecked(kCropMarks);
    settings.border = IsButtonChecked(kBorder);
    settings_ = settings;
    EndModal(true);
}

bool PrintDialog::ReadPages(PrintSettings& settings) {
    const bool isAll = IsButtonChecked(kAllPages);
    settings.SetAllPages(isAll);
    // With all pages chosen the range is not read at all, so whatever its disabled control holds
    // cannot make Accept refuse.
    return isAll || settings.SetRange(GetControlText(kRange));
}
