/*
 * Edits the height of a text style: either over chosen staves of a system or at a distance on the
 * page. The snap type of the style decides which half of the controls is enabled. Clicks write
 * into the style at once and show the controls again, while typed numbers are read in Apply, which
 * also runs when one of the two distance fields loses the focus. Distances are shown in whole
 * millimetres but kept in finer units.
 */
#include "dialogs/styles/vertical_text_style_dialog.h"

#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "dialogs/styles/text_sizes.h"
#include "gui/controls/masked_edit_control.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "texts/gui.h"
#include "texts/text_styles.h"

#include <algorithm>
#include <cmath>

namespace {

using Snap = TextStyle::Snap;

enum Control {
    kEveryStave = 1831,
    // The five places take the ids 1847 to 1851, in the order of their flags: id minus kFirstPlace
    // is the number of the bit.
    kFirstPlace = 1847, // the top stave; then the other sections, and below the system
    kLeading = 1870,
    kOnPage = 1880,
    kFromTop = 1883,
    kFromBottom = 1884,
    kScoreY = 1887,
    kPartsY = 1988,
};

constexpr int kPlaces = 5;
constexpr uint32_t kAllPlaces = (1 << kPlaces) - 1; // flags of the style; none: over all staves
constexpr uint32_t kTopStave = 1;
constexpr int kMostLeading = 255; // percent

} // namespace

VerticalTextStyleDialog::VerticalTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style,
                                                 const Music& music)
    : PropertySheetPage(ResId(14200_dialog), sheet, ResId(Texts::VerticalPositionPage)),
      style_(style), staveHeight_(music.GetEngravingRules().GetStaveHeightmm(PartSelection())) {}

VerticalTextStyleDialog::~VerticalTextStyleDialog() = default;

bool VerticalTextStyleDialog::IsOnPage() const {
    return style_.GetSnapType() == Snap::PageTop || style_.GetSnapType() == Snap::PageBottom;
}

void VerticalTextStyleDialog::BuildControls() {
    SetControlText(kLeading, String(int{style_.GetLeading()}));
    // Has no callback, unlike the two distances, so leaving this field does not itself call Apply.
    leading_ = std::make_unique<MaskedEditControl>(this, nullptr, kLeading,
                                                   EditMask(ResId(Texts::Digits).GetString()));
    const EditMask distance(ResId(Texts::SignedDecimalCharacters).GetString());
    scoreY_ = std::make_unique<MaskedEditControl>(this, this, kScoreY, distance);
    partsY_ = std::make_unique<MaskedEditControl>(this, this, kPartsY, distance);
    CheckButton(kOnPage, IsOnPage());
    ShowPlaces();
    ShowPagePosition();
}

// --- Over the staves of a system ---

void VerticalTextStyleDialog::ChoosePlaces(uint32_t places) {
    // Replaces the five low bits alone; the other flags of the style stay.
    style_.SetFlags((style_.GetFlags() & ~kAllPlaces) | places);
    ShowPlaces();
}

void VerticalTextStyleDialog::ShowPlaces() {
    const bool isOffered = !style_.IsStaffText() && !IsOnPage();
    // Where places are not offered the boxes are shown empty, but the flags stay in the style and
    // are seen again once it leaves the page.
    const uint32_t places = isOffered ? style_.GetFlags() & kAllPlaces : 0;
    EnableControl(kEveryStave, isOffered);
    CheckButton(kEveryStave, isOffered && places == 0);
    for (int i = 0; i < kPlaces; ++i) {
        EnableControl(kFirstPlace + i, isOffered && places != 0);
        // Places of 5, binary 101, tick the first and the third box.
        CheckButton(kFirstPlace + i, places >> i & 1);
    }
}

// --- On the page ---

void VerticalTextStyleDialog::ShowPagePosition() {
    for (const int control : {kFromTop, kFromBottom, kScoreY, kPartsY})
        EnableControl(control, IsOnPage());
    CheckButton(kFromTop, style_.GetSnapType() == Snap::PageTop);
    CheckButton(kFromBottom, style_.GetSnapType() == Snap::PageBottom);
    const auto text = [&](int y) {
        // On a 7 mm stave 200 units are 10.94 mm and show as 11. Off the page the fields show 0,
        // whatever the style holds.
        const float mm = IsOnPage() ? UnitsToMillimetres(y, staveHeight_) : 0;
        return String(static_cast<int>(std::lround(mm)));
    };
    shownScoreY_ = text(style_.GetDefaultPosition().DefaultDy);
    shownPartsY_ = text(style_.GetDefaultPosition().DefaultDyInParts);
    scoreY_->SetText(shownScoreY_);
    partsY_->SetText(shownPartsY_);
}

// Only whole millimetres are shown: what nobody typed stays as exact as it is.
void VerticalTextStyleDialog::ReadPagePosition() {
    // The zeros shown off the page are no positions and must not be read as such.
    if (!IsOnPage()) return;
    EditableTypeOptions position = style_.GetDefaultPosition();
    const String scoreY = scoreY_->GetText();
    const String partsY = partsY_->GetText();
    // Converting an untouched 11 would turn 200 units into 201, so only a text that differs from
    // the shown one is converted.
    if (scoreY != shownScoreY_)
        position.DefaultDy =
            MillimetresToUnits(static_cast<float>(TypedNumber(scoreY)), staveHeight_);
    if (partsY != shownPartsY_)
        position.DefaultDyInParts =
            MillimetresToUnits(static_cast<float>(TypedNumber(partsY)), staveHeight_);
    // What was read now counts as shown. Otherwise, after 11 was changed to 12 and stored, typing
    // 11 again would look like no change and 12 would stay.
    shownScoreY_ = scoreY;
    shownPartsY_ = partsY;
    style_.SetDefaultPosition(position);
}

// --- Events ---

bool VerticalTextStyleDialog::OnCommand(int id, int, HWND) {
    const bool isOn = IsButtonChecked(id);
    const int place = id - kFirstPlace;
    // No flag at all means every stave, so unticking that box has to set some place: the top
    // stave.
    if (id == kEveryStave) ChoosePlaces(isOn ? 0 : kTopStave);
    if (place >= 0 && place < kPlaces) {
        const uint32_t bit = uint32_t{1} << place;
        const uint32_t places = style_.GetFlags() & kAllPlaces;
        // Unticking the last place leaves no flag, and ShowPlaces then ticks the box for every
        // stave.
        ChoosePlaces(isOn ? places | bit : places & ~bit);
    }
    if (id == kOnPage) {
        // Going onto the page starts at its top; the distances are kept, and the place flags too.
        style_.SetSnapType(isOn ? Snap::PageTop : Snap::AboveStave);
        // A title remains one, over the top stave.
        const bool hasPlaces = (style_.GetFlags() & kAllPlaces) != 0;
        if (!isOn && !style_.IsStaffText() && !hasPlaces) ChoosePlaces(kTopStave);
        ShowPlaces();
        ShowPagePosition();
    }
    if (id == kFromTop && isOn) style_.SetSnapType(Snap::PageTop);
    if (id == kFromBottom && isOn) style_.SetSnapType(Snap::PageBottom);
    return false;
}

bool VerticalTextStyleDialog::Apply() {
    // The limits make the number fit its byte: 300 becomes 255, where a bare cast would give 44.
    style_.SetLeading(
        static_cast<uint8_t>(std::clamp(leading_->GetText().ToInt(), 0, kMostLeading)));
    ReadPagePosition();
    return true;
}
