/*
 * Ties the measures of stems and beams to engraving rules, and lets one check box,
 * kFollowsIntervals, decide which fields can be edited. BuildControls fills the page and then
 * greys it to match; OnCommand does the same after a click and also writes suggested values into
 * three fields. Slants pass through BindSlant, which rounds what is typed.
 */
#include "dialogs/engraving/hs_note_stems_and_beams_dialog.h"

#include "core/resources/resource_number.h"
#include "texts/engraving.h"

namespace {

enum Control {
    kShortestStem = 158,
    kLeastRise = 222,
    kSteepest = 223,
    kFollowsIntervals = 543,
};

} // namespace

HS_NoteStemsAndBeamsDialog::HS_NoteStemsAndBeamsDialog(HouseStyleSheetContext& context,
                                                       GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::BeamsAndStemsPage, 837_dialog) {}

void HS_NoteStemsAndBeamsDialog::BuildControls() {
    BindDistance(kShortestStem, ENGRAVING_RULE(MinStemLength));
    BindDistance(kLeastRise, ENGRAVING_RULE(AngledBeamThreshold));
    BindSlant(439, ENGRAVING_RULE(BeamSlant2nd));
    BindSlant(442, ENGRAVING_RULE(BeamSlant3rd));
    BindSlant(445, ENGRAVING_RULE(BeamSlant4th));
    BindSlant(447, ENGRAVING_RULE(BeamSlant5th));
    BindSlant(451, ENGRAVING_RULE(BeamSlant6th));
    BindSlant(452, ENGRAVING_RULE(BeamSlant7th));
    BindSlant(453, ENGRAVING_RULE(BeamSlant8ve));
    BindDistance(229, ENGRAVING_RULE(BeamedQuaverStemLength));
    BindDistance(233, ENGRAVING_RULE(BeamedSemiquaverStemLength));
    BindDistance(545, ENGRAVING_RULE(FlagWidth));
    BindReal(kSteepest, ENGRAVING_RULE(BeamMaxGradientFloat));
    BindReal(226, ENGRAVING_RULE(BeamMaxGradientUpTo8veFloat));
    BindNumber(236, ENGRAVING_RULE(BeamSeparation));
    BindPen(155, StyleIds::PenStem);
    BindPen(149, StyleIds::PenBeamFlat);
    BindCheckBox(532, ENGRAVING_RULE(NewStemLengths));
    BindCheckBox(536, ENGRAVING_RULE(AllowBeamsAfterRests));
    BindCheckBox(kFollowsIntervals, ENGRAVING_RULE(NewBeamPositionRule));
    BindCheckBox(846, ENGRAVING_RULE(AvoidWedges));
    BindCheckBox(539, ENGRAVING_RULE(StemsPageFlag));
    // This comes after the bindings because it reads the check box that they have filled in.
    EnableIntervalControls();
}

// Beams rise in quarters of a space.
void HS_NoteStemsAndBeamsDialog::BindSlant(int id, const Setting& slant) {
    BindDistance(id, Converted(
                         slant, [](double stored) { return stored; },
                         [](double typed) {
                             // Eight units are a quarter of a space. Adding half of that before
                             // the whole-number division rounds to the nearest quarter: 11 becomes
                             // 8, 12 becomes 16. Negative slants become 0 first.
                             constexpr int quarter = 8;
                             const int rise = std::max(static_cast<int>(typed), 0);
                             return double((rise + quarter / 2) / quarter * quarter);
                         }));
}

// The state comes from the button and not from the rule, so a click shows at once. The shortest
// stem, least rise and steepest slope are not in the list and stay open to editing either way.
void HS_NoteStemsAndBeamsDialog::EnableIntervalControls() {
    const bool isOn = IsButtonChecked(kFollowsIntervals);
    EnableControls({439, 442, 445, 447, 451, 452, 453, 358, 355, 362, 367, 371, 373, 375, 377, 704,
                    705, 707, 708, 713, 714, 715, 226, 381, 385, 716, 229, 383, 718, 233, 389, 846},
                   isOn);
}

// Only a click that turns the rule on fills in the three values; turning it off leaves them as
// they are. BuildControls does not come through here, so opening the page keeps the stored
// numbers.
bool HS_NoteStemsAndBeamsDialog::OnCommand(int id, int, HWND) {
    if (id != kFollowsIntervals) return true;
    EnableIntervalControls();
    if (!IsButtonChecked(kFollowsIntervals)) return true;
    // What goes well with it.
    SetControlText(kSteepest, u"6");
    // This is 3/32, rounded to four places.
    SetControlText(kLeastRise, u"0.0938");
    SetControlText(kShortestStem, u"2.75");
    return true;
}
