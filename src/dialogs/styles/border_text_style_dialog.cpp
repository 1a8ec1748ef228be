/*
 * Edits the border of a text style and the margins around the text. The switches change the style
 * as soon as they are clicked and decide whether the margins can be edited. The margins stay in
 * their fields until Apply reads them all, limits them to a byte and sets them together.
 */
#include "dialogs/styles/border_text_style_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/masked_edit_control.h"
#include "score/housestyle/text_style.h"
#include "texts/gui.h"
#include "texts/text_styles.h"

#include <algorithm>

namespace {

struct Switch {
    int control;
    TextStyle::Flag flag;
};
constexpr Switch kSwitches[] = {
    {1805, TextStyle::Circle}, {1806, TextStyle::Box}, {1872, TextStyle::ErasesBackground}};

// Names a side by a pointer to its member, so that showing and reading the margins can share one
// table.
struct Margin {
    int control;
    uint8_t TextStyle::Margins::*side;
};
constexpr Margin kMargins[] = {{1810, &TextStyle::Margins::left},
                               {1811, &TextStyle::Margins::right},
                               {1708, &TextStyle::Margins::top},
                               {1809, &TextStyle::Margins::bottom}};
constexpr int kLabels[] = {1821, 1822, 1823, 1824};
constexpr int kMostMargin = 255;

} // namespace

BorderTextStyleDialog::BorderTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style)
    : PropertySheetPage(ResId(14180_dialog), sheet, ResId(Texts::BorderPage)), style_(style) {}

BorderTextStyleDialog::~BorderTextStyleDialog() = default;

void BorderTextStyleDialog::BuildControls() {
    for (const Switch& each : kSwitches)
        CheckButton(each.control, style_.HasFlag(each.flag));
    // The braces widen the byte to an int, so that it is converted as a number and not as a
    // character.
    for (const Margin& margin : kMargins)
        SetControlText(margin.control, String(int{style_.GetMargins().*margin.side}));
    const EditMask digits(ResId(Texts::Digits).GetString());
    // The fields are paired with kMargins by index, so margins_ must not have more entries than
    // that table.
    for (size_t i = 0; i < margins_.size(); ++i)
        margins_[i] = std::make_unique<MaskedEditControl>(this, this, kMargins[i].control, digits);
    UpdateEnabling();
}

void BorderTextStyleDialog::UpdateEnabling() {
    // Asks the buttons and not the style, so they must be set before this runs. One checked switch
    // is enough, be it a shape or the erased background.
    const bool hasBorder =
        std::any_of(std::begin(kSwitches), std::end(kSwitches),
                    [&](const Switch& each) { return IsButtonChecked(each.control); });
    for (const Margin& margin : kMargins)
        EnableControl(margin.control, hasBorder);
    for (const int label : kLabels)
        EnableControl(label, hasBorder);
}

bool BorderTextStyleDialog::OnCommand(int id, int, HWND) {
    for (const Switch& each : kSwitches) {
        if (each.control != id) continue;
        style_.SetFlag(each.flag, IsButtonChecked(id));
        UpdateEnabling();
    }
    return false;
}

void BorderTextStyleDialog::ReadMargins() {
    // The last field is made last, so if it is there, all are. Before BuildControls has run there
    // is nothing to read, and the style keeps its margins.
    if (!margins_.back()) return;
    TextStyle::Margins margins;
    for (const Margin& margin : kMargins)
        margins.*margin.side = static_cast<uint8_t>(
            std::clamp(GetControlText(margin.control).ToInt(), 0, kMostMargin));
    style_.SetMargins(margins);
}

bool BorderTextStyleDialog::Apply() {
    ReadMargins();
    return true;
}
