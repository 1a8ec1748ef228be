/*
 * Keeps the buttons for the horizontal position in step with the style, which is changed with each
 * click. The flag PageAligned decides which group of alignments is offered, and ShowMode renews
 * all buttons when it changes. UpdateMargins then narrows the choice further, and runs again
 * whenever the page is activated, since the vertical position is changed elsewhere.
 */
#include "dialogs/styles/alignment_text_style_dialog.h"

#include "core/resources/resource_number.h"
#include "score/housestyle/text_style.h"
#include "texts/text_styles.h"

namespace {

using Align = TextStyle::Align;

enum Control {
    kInMusic = 1860,
    kOnPage = 1864,
    kInside = 1868,
    kOutside = 1869,
    kStandsStill = 1859, // texts can't be moved sideways
    kWithIndent = 1788,
};

// Left, Right and Centre occur twice, once for each mode, so only the alignment together with
// `isOnPage` tells which button is meant.
struct Choice {
    int control;
    Align alignment;
    bool isOnPage;
};
constexpr Choice kChoices[] = {
    {1861, Align::Left, false},       {1862, Align::Right, false},    {1863, Align::Centre, false},
    {1865, Align::Left, true},        {1866, Align::Right, true},     {1867, Align::Centre, true},
    {kOutside, Align::Outside, true}, {kInside, Align::Inside, true},
};

} // namespace

AlignmentTextStyleDialog::AlignmentTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style)
    : PropertySheetPage(ResId(14190_dialog), sheet, ResId(Texts::HorizontalPositionPage)),
      style_(style) {}

void AlignmentTextStyleDialog::BuildControls() {
    EnableControl(kOnPage, !style_.IsStaffText());
    ShowMode();
}

void AlignmentTextStyleDialog::ShowMode() {
    const bool isOnPage = style_.HasFlag(TextStyle::PageAligned);
    // Relies on the order of Align: the values after Centre are those that exist only for the
    // page.
    const bool isForPages = style_.GetAlignment() > Align::Centre;
    // Has to come before the loop, which would otherwise find no offered button for the alignment
    // and leave the group without a check.
    if (!isOnPage && isForPages) style_.SetAlignment(Align::Left);
    CheckButton(kOnPage, isOnPage);
    CheckButton(kInMusic, !isOnPage);
    for (const Choice& choice : kChoices) {
        const bool isOffered = choice.isOnPage == isOnPage;
        EnableControl(choice.control, isOffered);
        CheckButton(choice.control, isOffered && choice.alignment == style_.GetAlignment());
    }
    EnableControl(kStandsStill, isOnPage);
    EnableControl(kWithIndent, isOnPage);
    // The button says the opposite of the flag: it is checked when the offset of the item isn't
    // added.
    CheckButton(kStandsStill, isOnPage && !style_.HasFlag(TextStyle::AddsItemDx));
    CheckButton(kWithIndent, isOnPage && style_.HasFlag(TextStyle::AddsSystemIndent));
    // Must come last, as the loop has just enabled Inside and Outside for every style aligned to
    // the page.
    UpdateMargins();
}

// Only what stands at the edge of the page can change sides. The page of the height says that.
void AlignmentTextStyleDialog::UpdateMargins() {
    const bool isAtEdge = style_.GetSnapType() == TextStyle::Snap::PageTop ||
                          style_.GetSnapType() == TextStyle::Snap::PageBottom;
    const bool isOffered = isAtEdge && style_.HasFlag(TextStyle::PageAligned);
    EnableControl(kInside, isOffered);
    EnableControl(kOutside, isOffered);
}

bool AlignmentTextStyleDialog::OnCommand(int id, int, HWND) {
    const bool isOn = IsButtonChecked(id);
    if (id == kInMusic || id == kOnPage) {
        // Two buttons write one flag: kOnPage checked sets it, kInMusic checked clears it.
        style_.SetFlag(TextStyle::PageAligned, id == kOnPage ? isOn : !isOn);
        ShowMode();
    }
    if (id == kStandsStill) style_.SetFlag(TextStyle::AddsItemDx, !isOn);
    if (id == kWithIndent) style_.SetFlag(TextStyle::AddsSystemIndent, isOn);
    for (const Choice& choice : kChoices)
        if (choice.control == id && isOn) style_.SetAlignment(choice.alignment);
    return false;
}
