/*
 * Asks for a bar number, which may be negative, and keeps it only when the field can be read.
 */
#include "dialogs/signatures/bar_number_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/read_number.h"
#include "platform/dialogs.h"

namespace {

enum Control { kArrows = 100, kNumber = 101 };

constexpr int kHighestNumber = 32767;

} // namespace

BarNumberDialog::BarNumberDialog(GuiWindow* parent) : GuiDialog(ResId(160_dialog), parent) {}

void BarNumberDialog::BuildControls() {
    SetControlText(kNumber, u"1"_s);
    arrows_ = std::make_unique<SpinHelper>(
        this, kArrows, kNumber,
        SpinHelper::Steps{.minimum = -kHighestNumber, .maximum = kHighestNumber});
}

void BarNumberDialog::Accept() {
    int number = 0;
    // On failure the dialog stays open and number_ keeps its value. The limits also make sure that
    // the cast to int16_t loses nothing.
    if (!ReadNumber(*this, kNumber, -kHighestNumber, kHighestNumber, number)) return;
    number_ = static_cast<int16_t>(number);
    EndModal(true);
}
