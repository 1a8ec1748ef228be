/*
 * Asks for a number of bars and their length, which is either that of a whole bar or a sum of
 * notes. The check box and the length field depend on each other: the field is enabled only while
 * the box is unchecked. Accept stores the results only after both inputs have passed their checks.
 */
#include "dialogs/create_bars_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/read_number.h"
#include "dialogs/controls/sr_control.h"
#include "platform/dialogs.h"
#include "score/bars/longest_bar.h"
#include "texts/dialogs.h"

#include <algorithm>

namespace {

enum Control { kIsWhole = 100, kLength = 101, kCount = 102 };

// Outlives the dialog; its constructor reads it and Accept sets it.
int rememberedCount = 1; // for the next time

} // namespace

CreateBarsDialog::CreateBarsDialog(GuiWindow* parent, const String& musicFont, int highestCount)
    : GuiDialog(ResId(220_dialog), parent), musicFont_(musicFont), highestCount_(highestCount),
      count_(rememberedCount) {}

// Defined here, where SrControl is a complete type, as its unique_ptr needs.
CreateBarsDialog::~CreateBarsDialog() = default;

void CreateBarsDialog::BuildControls() {
    lengthBox_ =
        std::make_unique<SrControl>(this, nullptr, kLength, 0, musicFont_, RhythmTextForm::Sum);
    lengthBox_->Enable(false);
    CheckButton(kIsWhole, true);
    countField_ =
        std::make_unique<MaskedEditControl>(this, nullptr, kCount, EditMask(u"0123456789"_s));
    countField_->SetText(String(count_));
}

void CreateBarsDialog::Accept() {
    const int length = IsButtonChecked(kIsWhole) ? 0 : lengthBox_->GetValue();
    // The dialog stays open after the message.
    if (length > kLongestBar) return ShowMessage(ResId(Texts::BarTooLong).GetString());
    int count = 0;
    if (!ReadNumber(*this, kCount, 0, highestCount_, count)) return;
    // Zero passes the range check but counts as one bar.
    count_ = rememberedCount = std::max(count, 1);
    length_ = length;
    EndModal(true);
}

bool CreateBarsDialog::OnCommand(int id, int code, HWND control) {
    if (id != kIsWhole) return GuiDialog::OnCommand(id, code, control);
    const bool isWhole = IsButtonChecked(kIsWhole);
    // Comes before the focus, because a disabled window cannot take it.
    lengthBox_->Enable(!isWhole);
    if (!isWhole) lengthBox_->SetFocus();
    return true;
}
