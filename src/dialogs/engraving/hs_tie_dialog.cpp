/*
 * Ties the shape of ties and their distance from heads to engraving rules, and holds the buttons
 * that choose the tie version. That version decides which fields can be edited here and on the
 * second tie page, which is reached through the shared context. BuildControls binds everything and
 * then greys the page; OnCommand repeats only the part that the clicked control affects.
 */
#include "dialogs/engraving/hs_tie_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/engraving/house_style_sheet_context.h"
#include "dialogs/engraving/hs_tie2_dialog.h"
#include "dialogs/engraving/shoulder_setting.h"
#include "texts/engraving.h"

namespace {

enum Control {
    kScalesShoulder = 133,
    kByChord = 404,
    kOverSingleNotes = 429,
    kOverChords = 432,
};

// Stored in 1/64 spaces.
HouseStyleSetting Halved(const HouseStyleSetting& setting) {
    // Fields count in 1/32 spaces, so a stored 32 shows as 16 and is doubled again on the way
    // back. An odd 33 also shows as 16, because the half is cut off.
    return Converted(
        setting, [](double stored) { return std::trunc(stored / 2); },
        [](double typed) { return typed * 2; });
}

} // namespace

HS_TieDialog::HS_TieDialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::TieShapesPage, 831_dialog) {
    // Lets HS_Tie2Dialog ask for the version that is chosen here, stored or not.
    context.tiePage = this;
}

void HS_TieDialog::BuildControls() {
    BindButtons(ENGRAVING_RULE(TieVersion), {{400, 0}, {402, 1}, {kByChord, 2}});
    BindNumber(435, AsShoulder(ENGRAVING_RULE(TieShoulder)));
    BindCheckBox(kScalesShoulder, ENGRAVING_RULE(ScaleTieShoulderByLength));
    BindDistance(438, ENGRAVING_RULE(TieShoulderScaleFrom));
    BindDistance(441, ENGRAVING_RULE(TieShoulderScaleTo));
    BindNumber(444, AsShoulder(ENGRAVING_RULE(TieMaxShoulder)));
    BindCheckBox(132, ENGRAVING_RULE(ClipTies));
    BindCheckBox(kOverSingleNotes, ENGRAVING_RULE(TiesHeadsideOffsetOnSingleNotes));
    BindCheckBox(kOverChords, ENGRAVING_RULE(TiesHeadsideOffsetOnChords));
    BindDistance(225, ENGRAVING_RULE(TieAboveVertGap));
    BindDistance(228, Halved(ENGRAVING_RULE(TieAboveFirstGap)));
    BindDistance(231, Halved(ENGRAVING_RULE(TieAboveSecondGap)));
    BindDistance(237, ENGRAVING_RULE(TieBelowVertGap));
    BindDistance(235, Halved(ENGRAVING_RULE(TieBelowFirstGap)));
    BindDistance(240, Halved(ENGRAVING_RULE(TieBelowSecondGap)));
    // Reads the buttons and boxes, so it has to follow all the bindings.
    EnableByVersion();
}

bool HS_TieDialog::IsArrangedByChord() const {
    return IsButtonChecked(kByChord);
}

// Carries a change of version through both pages. The fields for scaling the shoulder need the
// version as well as their box.
void HS_TieDialog::EnableByVersion() {
    const bool isByChord = IsArrangedByChord();
    EnableControls({kScalesShoulder, kOverChords}, isByChord);
    EnableControls({438, 444, 441}, isByChord && IsButtonChecked(kScalesShoulder));
    EnableGaps();
    // The second page may not have been created yet. It then asks for the version itself when it
    // builds its controls.
    if (HS_Tie2Dialog* const other = GetContext().tie2Page; other && other->IsCreated())
        other->EnableByVersion(isByChord);
}

// The box for chords counts only if ties are arranged by chord, while the one for single notes
// counts in every version. With version 1 and single notes ticked, 225 and 228 are open and the
// other four gaps stay grey.
void HS_TieDialog::EnableGaps() {
    const bool isByChord = IsArrangedByChord();
    const bool isOverHeads =
        IsButtonChecked(kOverSingleNotes) || (isByChord && IsButtonChecked(kOverChords));
    EnableControls({225, 228}, isOverHeads);
    EnableControls({231, 237, 235, 240}, isOverHeads && isByChord);
}

bool HS_TieDialog::OnCommand(int id, int, HWND) {
    if (id == 400 || id == 402 || id == kByChord) EnableByVersion();
    // The box can be clicked only when ties are arranged by chord, so its own state is enough.
    if (id == kScalesShoulder) EnableControls({438, 444, 441}, IsButtonChecked(kScalesShoulder));
    if (id == kOverSingleNotes || id == kOverChords) EnableGaps();
    return true;
}
