/*
 * Sets how often bar numbers appear, how they are aligned and how multirests carry them. Choosing
 * another frequency also moves the numbers, by changing the default height of their text style
 * when OK writes the list back. While the page is open, the frequency and two of the check boxes
 * decide which other controls can be used.
 */
#include "dialogs/engraving/hs_bar_number_dialog.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "texts/engraving.h"

namespace {

enum Control {
    kAtSections = 320,
    kCentred = 327,
    kBelowMultirests = 329,
    kOnMultirests = 848,
};

// Places in the list of frequencies. The places 0 to 2 before them count in bars.
enum Frequency { EverySystem = 3, None };

} // namespace

HS_BarNumberDialog::HS_BarNumberDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::BarNumbersPage, 815_dialog) {}

void HS_BarNumberDialog::BuildControls() {
    BindCheckBox(kAtSections, ENGRAVING_RULE(BarNumbersAtSectionStart));
    BindCheckBox(kCentred, ENGRAVING_RULE(CentreBarNumbers));
    BindButtons(ENGRAVING_RULE(AlignmentOfBarNumbersAtStartOfSystem),
                {{446, 1}, {449, 2}, {443, 0}});
    // The box is checked for style 1 only; a style of 2, say, shows as unchecked.
    const Setting style = ENGRAVING_RULE(MultiRestBarNumberStyle);
    BindCheckBox(kOnMultirests, {[style] { return style.get() == 1; }, style.set});
    BindCheckBox(kBelowMultirests, ENGRAVING_RULE(CentredMultiRestBarNumbers));
    const Setting frequency = ENGRAVING_RULE(BarNumberFreq);
    const int initial = static_cast<int>(frequency.get());
    frequency_ = &BindList(319,
                           {frequency.get,
                            [this, frequency, initial](double chosen) {
                                // Without this, OK would put the numbers back to a standard height
                                // although the user had left the frequency alone.
                                if (chosen == initial) return;
                                frequency.set(chosen);
                                PlaceNumbers(static_cast<int>(chosen));
                            }},
                           {Texts::OnEveryBar, Texts::EveryFiveBars, Texts::EveryTenBars,
                            Texts::AtSystemStarts, Texts::NoBarNumbers},
                           this);
    BindStyleButton(325, [this] { return GetRules().GetBarNumberTextStyleId(GetEdit()); });
    // Needs frequency_, so it comes after BindList. EnableByCentring goes last because it narrows
    // the state of kBelowMultirests, which EnableByFrequency has just set from the frequency
    // alone.
    EnableByFrequency();
    EnableByCentring();
}

// At the start of systems they keep clear of the clef.
void HS_BarNumberDialog::PlaceNumbers(int frequency) {
    if (frequency == None) return;
    constexpr int16_t overClef = 80, overStave = 48; // 1/32 spaces
    StyleTable<TextStyle>& styles = GetHouseStyle().TextStyles();
    TextStyle* const style = styles.Find(GetRules().GetBarNumberTextStyleId(GetEdit()));
    if (!style) return;
    constexpr int16_t topLine = 64; // these heights count from the middle of the stave
    // At system starts the height is 64 + 80 = 144 if the style counts from the middle of the
    // stave and 80 if not; for the other frequencies it is 112 or 48. Only the height for the full
    // score or the one for parts changes, depending on the edit.
    const bool fromMiddle = style->GetSnapType() == TextStyle::Snap::AboveStave;
    EditableTypeOptions position = style->GetDefaultPosition();
    (GetEdit().part == kFullScore ? position.DefaultDy : position.DefaultDyInParts) =
        (fromMiddle ? topLine : 0) + (frequency == EverySystem ? overClef : overStave);
    if (position == style->GetDefaultPosition()) return;
    // ChangeStyle takes both the old and the new style, so the change is made on a copy.
    TextStyle changed(*style);
    changed.SetDefaultPosition(position);
    ChangeStyle(styles, *style, changed, GetEdit());
}

// Alignment applies only to numbers that are not centred. The box below multirests needs numbers
// on multirests, no centring and a frequency other than None.
void HS_BarNumberDialog::EnableByCentring() {
    const bool isCentred = IsButtonChecked(kCentred);
    const bool isOnMultirests = IsButtonChecked(kOnMultirests);
    EnableControls({443, 446, 449}, !isCentred);
    if (isOnMultirests && isCentred) CheckButton(kBelowMultirests, false);
    EnableControl(kBelowMultirests,
                  isOnMultirests && !isCentred && frequency_->GetSelection() != None);
}

// Centring is for frequencies in bars. Otherwise its box is unchecked before it is disabled, so
// that OK does not store a choice the user can no longer reach, and EnableByCentring frees the
// alignment buttons again.
void HS_BarNumberDialog::EnableByFrequency() {
    const int frequency = frequency_->GetSelection();
    const bool isInBars = frequency != EverySystem && frequency != None;
    if (!isInBars) {
        CheckButton(kCentred, false);
        EnableByCentring();
    }
    EnableControl(kCentred, isInBars);
    EnableControls({kAtSections, kOnMultirests, kBelowMultirests}, frequency != None);
}

void HS_BarNumberDialog::OnListSelectionChanged(GuiListBox*) {
    EnableByFrequency();
}

bool HS_BarNumberDialog::OnCommand(int id, int code, HWND control) {
    if (id == kCentred || id == kOnMultirests) EnableByCentring();
    return HouseStylePage::OnCommand(id, code, control);
}
