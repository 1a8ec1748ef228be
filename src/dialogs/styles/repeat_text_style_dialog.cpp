/*
 * Shows and sets how the texts of a style repeat from page to page. Clicks change the style at
 * once, without waiting for the sheet to be closed. BuildControls sets the checks, while Activate
 * works out again which controls can be used.
 */
#include "dialogs/styles/repeat_text_style_dialog.h"

#include "core/resources/resource_number.h"
#include "score/housestyle/text_style.h"
#include "texts/text_styles.h"

namespace {

// The type is the distance from kRepeats: 1835 stands for type 2.
enum Control { kRepeats = 1833, kNotOnFirstPage = 1874 };
// The buttons of the types come after kRepeats, in their order.
constexpr int kTypes = 3;

} // namespace

RepeatTextStyleDialog::RepeatTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style)
    : PropertySheetPage(ResId(14210_dialog), sheet, ResId(Texts::RepeatPage)), style_(style) {}

// Only texts that are aligned to the page.
bool RepeatTextStyleDialog::CanRepeat() const {
    return !style_.IsStaffText() && style_.HasFlag(TextStyle::PageAligned);
}

void RepeatTextStyleDialog::BuildControls() {
    // Type 0 means no repeat. Where repeating is not possible the boxes are shown clear, but the
    // type in the style is not changed.
    const int type = style_.GetRepeatType();
    CheckButton(kRepeats, CanRepeat() && type > 0);
    for (int i = 1; i <= kTypes; ++i)
        CheckButton(kRepeats + i, CanRepeat() && type == i);
    CheckButton(kNotOnFirstPage, style_.IsNotOnFirstPage());
}

// The page of the alignment may have changed what is possible.
void RepeatTextStyleDialog::Activate() {
    EnableControl(kRepeats, CanRepeat());
    EnableChoices(CanRepeat() && IsButtonChecked(kRepeats));
}

void RepeatTextStyleDialog::EnableChoices(bool isOn) {
    for (int i = 1; i <= kTypes; ++i)
        EnableControl(kRepeats + i, isOn);
    EnableControl(kNotOnFirstPage, isOn);
}

bool RepeatTextStyleDialog::OnCommand(int id, int, HWND) {
    const bool isOn = IsButtonChecked(id);
    // Switching it on clears the types and stores nothing until one is picked; switching it off
    // stores 0 at once.
    if (id == kRepeats) {
        for (int i = 1; i <= kTypes; ++i)
            CheckButton(kRepeats + i, false);
        EnableChoices(isOn);
        if (!isOn) style_.SetRepeatType(0);
    }
    if (id > kRepeats && id <= kRepeats + kTypes && isOn)
        style_.SetRepeatType(static_cast<uint8_t>(id - kRepeats));
    if (id == kNotOnFirstPage) style_.SetNotOnFirstPage(isOn);
    return false;
}
