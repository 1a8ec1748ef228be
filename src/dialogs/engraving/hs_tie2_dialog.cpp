/*
 * Ties the placement of ties to engraving rules and greys what does not apply. Most of the page
 * works only when ties are arranged by chord, a choice made on the other tie page, so the two
 * pages find each other through pointers in the shared context. The other page calls
 * EnableByVersion when the choice changes; OnCommand handles the boxes on this page.
 */
#include "dialogs/engraving/hs_tie2_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/engraving/house_style_sheet_context.h"
#include "dialogs/engraving/hs_tie_dialog.h"
#include "texts/engraving.h"

namespace {

enum Control {
    kSingleNotes = 426,
    kChords = 428,
    kOneInASpace = 434,
};

} // namespace

HS_Tie2Dialog::HS_Tie2Dialog(HouseStyleSheetContext& context, GuiPropertySheet* sheet)
    : HouseStylePage(context, sheet, Texts::TiePlacementPage, 833_dialog) {
    // Lets HS_TieDialog reach this page when its version buttons change.
    context.tie2Page = this;
}

void HS_Tie2Dialog::BuildControls() {
    BindCheckBox(kSingleNotes, ENGRAVING_RULE(TiesStemsideOffsetOnSingleNotes));
    BindCheckBox(kChords, ENGRAVING_RULE(TiesStemsideOffsetOnChords));
    BindDistance(842, ENGRAVING_RULE(TiesStemsideOffsetValue));
    BindDistance(844, ENGRAVING_RULE(TiesStemsideOffsetDy));
    BindButtons(ENGRAVING_RULE(TiesArrangeByChord), {{839, 1}, {840, 0}});
    CheckButton(437, GetRules().GetTiesArrangeByChord());
    BindCheckBox(418, ENGRAVING_RULE(TiesInChordsAlignLeft));
    BindCheckBox(423, ENGRAVING_RULE(TiesInChordsAlignRight));
    BindCheckBox(430, ENGRAVING_RULE(TiesBetweenNotesAfterDots));
    BindDistance(230, ENGRAVING_RULE(DotTieGap));
    BindDistance(234, ENGRAVING_RULE(NoteTieGap));
    BindDistance(416, ENGRAVING_RULE(TieOnLineDy));
    BindDistance(421, ENGRAVING_RULE(TieOnSpaceDy));
    BindCheckBox(kOneInASpace, ENGRAVING_RULE(TiesSpacePerLine));
    BindNumber(238, ENGRAVING_RULE(TiesMaxShiftHead));
    BindNumber(241, ENGRAVING_RULE(TiesMaxShiftStem));

    constexpr int byChord = 2;
    // If the other page has been created, its buttons count, as they may hold a choice that is not
    // stored yet. Otherwise the rule decides. The buttons can be read only once that page has its
    // controls, hence IsCreated.
    const HS_TieDialog* const other = GetContext().tiePage;
    EnableByVersion(other && other->IsCreated() ? other->IsArrangedByChord()
                                                : GetRules().GetTieVersion() == byChord);
}

// The boxes follow the version alone, while the fields below also need their own box to be ticked:
// the two limits need kOneInASpace, the two offsets either of the stem side boxes.
void HS_Tie2Dialog::EnableByVersion(bool isByChord) {
    EnableControls({kSingleNotes, kChords, 839, 840, 418, 423, 430, kOneInASpace}, isByChord);
    EnableControls({238, 241}, isByChord && IsButtonChecked(kOneInASpace));
    EnableControls({842, 844}, isByChord && HasStemSideShift());
}

bool HS_Tie2Dialog::HasStemSideShift() const {
    return IsButtonChecked(kSingleNotes) || IsButtonChecked(kChords);
}

// The version need not be checked again here, because these boxes are greyed unless ties are
// arranged by chord and so cannot be clicked.
bool HS_Tie2Dialog::OnCommand(int id, int, HWND) {
    if (id == kSingleNotes || id == kChords) EnableControls({842, 844}, HasStemSideShift());
    if (id == kOneInASpace) EnableControls({238, 241}, IsButtonChecked(kOneInASpace));
    return true;
}
