/*
 * Checks each typed character by the number that it would make, asking the callback first and the
 * mask's range last.
 */
#include "gui/controls/numeric_combo_box.h"

NumericComboBox::NumericComboBox(EventWindow* dialog, NumericComboBoxCallback* callback, int id,
                                 int minimum, int maximum, const EditMask& mask)
    : MaskedComboBox(dialog, callback, id, mask == EditMask() ? EditMask(u"1234567890"_s) : mask),
      callback_(callback) {
    mask_.SetRange(minimum, maximum);
}

bool NumericComboBox::OnChar(WChar character) {
    // Characters such as Backspace pass unchecked, or a value outside the limits could not be
    // corrected.
    if (EditMask::IsControlCharacter(character)) return true;
    const String text = TextAfterKey(character, 1);
    // Not const: the callback may replace it, and the range is then checked with the new value.
    int value = text.ToInt();
    if (callback_ && !callback_->ValidateNumericText(this, text, value)) return false;
    return mask_.AllowsCharInRange(character, value);
}
