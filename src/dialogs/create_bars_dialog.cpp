#include "dialogs/create_bars_dialog.h"

#include "core/resource_number.h"
#include "dialogs/sr_control.h"
#include "platform/dialogs.h"

#include <algorithm>

namespace {

enum Control { kIsWhole = 100, kLength = 101, kCount = 102 };

int rememberedCount = 1; // for the next time

} // namespace

CreateBarsDialog::CreateBarsDialog(GuiWindow* parent, const String& musicFont)
    : GuiDialog(ResId(220_dialog), parent), musicFont_(musicFont), count_(rememberedCount) {}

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
    count_ = rememberedCount = std::max(countField_->GetText().ToInt(), 1);
    length_ = IsButtonChecked(kIsWhole) ? 0 : lengthBox_->GetValue();
    EndModal(true);
}

bool CreateBarsDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) Accept();
    if (id == IDCANCEL) EndModal(false);
    if (id != kIsWhole) return false;
    const bool isWhole = IsButtonChecked(kIsWhole);
    lengthBox_->Enable(!isWhole);
    if (!isWhole) lengthBox_->SetFocus();
    return true;
}
